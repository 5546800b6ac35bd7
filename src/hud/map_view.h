#pragma once

#include <functional>
#include <map>

#include "engine/ui/control.h"
#include "hud/map_layers.h"

namespace kv {

// A map that the player drags and zooms: the whole world, or a zone in it. Each keeps its zoom.
class MapView : public Control {
public:
    MapView();

    void show_world();
    bool show_zone(const MapZone& zone);  // false: its picture is not there yet

    void centre_on(Vec2 point);  // of the land
    void centre_on_player();
    void zoom_at(Vec2 place, float factor);  // which stays where it is
    void zoom(float factor) { zoom_at(size() / 2.0f, factor); }
    MapPlace place() const { return {sheet_, view_.offset, view_.zoom}; }

    const MapPoints& points() const { return layers_->points; }
    std::function<std::vector<QuestMark>()> quest_marks;

    void ready() override;
    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;

protected:
    void on_language() override { redraw(); }

private:
    class People;

    struct View {
        float zoom = 1;
        Vec2 offset{0, 0};
    };
    void show(const MapSheet& sheet, TexturePtr picture, bool whole_world);
    void keep_inside();
    void drag(const PointerEvent& event);

    MapSheet sheet_;
    bool whole_world_ = true;
    TexturePtr picture_;  // null while it is on its way
    TexturePtr around_;   // of the world, when a zone is shown
    View view_;
    std::map<std::string, View> left_;  // by the pictures that were shown before
    bool fit_ = false;                  // the picture has not been seen yet
    std::map<int, Vec2> fingers_;

    std::optional<MapLayers> layers_;
    Control& people_;
};

}  // namespace kv
