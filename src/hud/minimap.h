#pragma once

#include "kit/module.h"

namespace kv {

class Label;
class MinimapView;
struct CompassZone;

// A small map in the corner, which opens the large one. Below it stands whom
// the player has beaten. All maps share its `MapModel`.
class Minimap : public Module {
public:
    static constexpr std::string_view MODULE = "17_minimap";

    Minimap();

    void ready() override;

private:
    void set_zoom(std::int64_t step);
    void save_zoom();
    void refresh();
    void place();
    void show_fights();
    void take_zone(const CompassZone& zone);

    Control& box_;
    MinimapView& view_;
    Label *zone_, *fights_;
    Control* room_;  // of the line below; at the map's usual place others know of it
    int zoom_ = 1;   // a step of the list
};

}  // namespace kv
