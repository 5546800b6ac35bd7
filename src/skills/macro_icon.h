#pragma once

#include "engine/ui/control.h"

namespace kv {

// The player's choice for a macro, by their numbers from 0; beyond them the nearest one.
inline constexpr int MACRO_ICONS = 140;
TexturePtr macro_picture(const Node& from, int icon);  // null: the content has none

// A few letters over it, smaller where there are too many.
void draw_acronym(Canvas& canvas, std::string_view acronym, const Rect& area, float size);

class MacroIcon : public Control {
public:
    explicit MacroIcon(float edge = 56);

    void show(int icon, std::string acronym);
    void draw(Canvas& canvas) override;

private:
    int icon_ = 0;
    std::string acronym_;
};

}  // namespace kv
