#pragma once

#include "faces/map.h"
#include "kit/window_module.h"

namespace kv {

class List;
class MapModel;
class MapView;
struct MapZone;
struct RadarControl;

// The whole world or the zone where the player is, with whom and what he looks
// for.
class MapWindow : public WindowModule, public MapFace {
public:
    MapWindow();

    void open() override;
    void show_mark(Vec2 place, const std::string& text) override;

    const MapView& map() const { return *view_; }

    void ready() override;

private:
    void build_head();
    void build_layer_bar();
    void build_map();
    void fill_list();
    struct Entry;
    void add_entry(const Entry& entry);

    void choose_zone(bool zone);
    void refresh_view();
    void take_radar(const RadarControl& radar);

    MapModel* maps_ = nullptr;
    MapView* view_ = nullptr;
    const MapZone* zone_ = nullptr;  // where the player is
    bool prefers_zone_ = true;       // to the whole world

    Label* place_ = nullptr;
    Button *by_zone_ = nullptr, *by_world_ = nullptr, *clear_ = nullptr, *list_button_ = nullptr;
    Panel* list_panel_ = nullptr;
    List* list_ = nullptr;
};

}  // namespace kv
