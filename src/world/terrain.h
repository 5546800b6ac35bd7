#pragma once

#include <optional>

#include "engine/scene/rays.h"
#include "engine/scene/world3d.h"

namespace kv {

class Gfx;

// What bodies in the world stand on, swim in and run into. Points are where feet are, heights those
// of the whole body. Right for what has been loaded so far.
class Terrain {
public:
    Terrain(World3D& world, const Gfx& gfx) : rays_(world.rays()), gfx_(gfx) {}

    std::optional<RayHit> cast(Vec3 from, Vec3 way) const;           // on walls and floors
    bool is_clear(Vec3 from, Vec3 to, float near_end = 0.3f) const;  // but for what is close to it

    // The height of the floor at a point, or the point's own when there is none. The server's
    // points may lie below the floor that they mean.
    enum class By { client, server };
    float floor_at(Vec3 point, By by = By::client, float reach = 0) const;

    // --- water ---

    // Its surface, where it is deep enough to swim in. The point may be that far above it.
    static constexpr float USUAL_FALL = 1;
    std::optional<float> swim_top(Vec3 point, float height, float fall = USUAL_FALL) const;
    static float swim_feet_y(float top, float height);  // of one who swims there
    Vec3 on_water(Vec3 point) const;  // what floats there; the server's points may lie beside it
    static float float_feet_y(float top, float height);  // of one who only floats

    // The first ground below a surface that is no higher than the point allows; `else_above`: or
    // the last one above that.
    std::optional<float> water_bottom(Vec3 point, float top, float allowance = 0.6f,
                                      bool else_above = false) const;

    // --- walls; directions are level and of length 1 ---

    static constexpr float CLEARANCE = 0.14f;  // that bodies keep, along the wall's normal
    struct Wall {
        float free;   // the way to it
        Vec3 normal;  // level
    };
    std::optional<Wall> wall_probe(Vec3 feet, float height, Vec3 way, float distance) const;
    float wall_free(Vec3 feet, float height, Vec3 way, float distance) const;  // as far as one gets

private:
    RaySpace& rays_;
    const Gfx& gfx_;
};

}  // namespace kv
