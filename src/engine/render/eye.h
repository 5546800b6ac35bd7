#pragma once

#include <array>
#include <glm/mat4x4.hpp>
#include <span>

#include "engine/base/space.h"

namespace kv {

// From where, whereto and how wide a view looks. A value.
struct Eye {
    Transform3 place;    // looks along -z, without scale
    Vec2 offset{0, 0};   // metres to the right and upwards: moves the picture, not the place
    float field = 1.2f;  // from the bottom to the top of the picture, in radians
    float near = 0.03f, far = 600;

    // What lies far away is drawn softly.
    struct {
        float amount = 0;  // 0: off
        float begin = 5, transition = 14;
    } far_blur;

    static Eye looking(Vec3 from, Vec3 to);

    Vec3 at() const { return place * Vec3(offset, 0); }
    Vec3 ahead() const { return -place.basis[2]; }
    // From the world to the picture; `aspect` is width / height.
    glm::mat4 projection(float aspect) const;

    // Normals point out of the visible space.
    enum Side { LEFT, RIGHT, BOTTOM, TOP, NEAR, FAR };
    std::array<Plane, 6> planes(float aspect) const;
};

// Cheap test of a box against planes with normals that point outwards.
bool is_outside(const Box3& box, std::span<const Plane> planes);

}  // namespace kv
