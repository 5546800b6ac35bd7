#pragma once

#include "engine/ui/control.h"
#include "hud/map_model.h"

namespace kv {

// The player's surroundings on a square: the land, who and what matters there, and where he looks.
class MinimapView : public Control {
public:
    static constexpr float EDGE = 164;

    MinimapView();

    float radius = 3000;  // server units from the middle to the edge; the whole world shows more

    void draw(Canvas& canvas) override;

private:
    struct Dot {
        Vec2 pos;
        Colour colour;
        float radius;
    };
    std::vector<Dot> dots() const;
    void find_zone(Vec3 me);
    void draw_land(Canvas& canvas, const MapSheet& sheet, const TexturePtr& picture, Vec2 me,
                   float reach);
    void draw_heading(Canvas& canvas);

    const MapZone* zone_ = nullptr;
    std::int64_t look_again_ms_ = 0;  // for the zone
};

}  // namespace kv
