#pragma once

#include <map>

#include "engine/ui/control.h"
#include "hud/hud_draft.h"
#include "hud/snapping.h"

namespace kv {

class HudEditorBar;

// Covers the screen while the player arranges the HUD: shows a frame around each element, which he
// moves with a finger and scales with two or by a corner.
class HudEditor : public Control {
public:
    HudEditor(HudLayout& layout, Files& files);

    Signal<> closed;
    void cancel();  // twice when something would be lost

    void select(const std::string& id);             // once it is placed, the bar leaves it free
    Rect handle_of(const HudPlaced& placed) const;  // the corner that scales it

    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;
    void ready() override;
    void update(double dt) override;

private:
    void press(Vec2 point);
    void begin_pinch();
    void drag(Vec2 point);
    void release();
    Vec2 snapped(Vec2 way);

    std::string element_at(Vec2 point) const;
    float strength_of(const HudPlaced& placed) const;  // of its lines
    void draw_frame(Canvas& canvas, const HudPlaced& placed);
    void draw_title(Canvas& canvas, const HudPlaced& placed, std::vector<Rect>& titles);
    void draw_handle(Canvas& canvas, const Rect& handle);

    HudDraft draft_;
    HudEditorBar& bar_;

    std::map<int, Vec2> fingers_;  // two at most
    struct Gesture {
        enum Kind : std::uint8_t { move, corner, pinch } kind;
        Vec2 start;
        HudPlace place;
        Rect rect;
        Vec2 pivot;       // stays where it is
        float apart = 0;  // the fingers
        bool changes = false;
    };
    std::optional<Gesture> gesture_;
    SnapLines guides_;
};

}  // namespace kv
