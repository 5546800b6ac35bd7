/*
 * Builds a view from two points and derives from it the matrix to the picture and the six planes
 * around what is visible, against which boxes are culled. Matrix and planes both start from
 * `at()`, so the offset moves them alike.
 */
#include "engine/render/eye.h"

#include <cmath>
#include <glm/ext/matrix_clip_space.hpp>

namespace kv {

Eye Eye::looking(Vec3 from, Vec3 to) {
    const Vec3 back = glm::normalize(from - to);
    // Looking almost straight up or down, y would be parallel to `back` and the cross product
    // would vanish, so z serves instead.
    const Vec3 up = std::abs(back.y) > 0.9999f ? Vec3(0, 0, 1) : Vec3(0, 1, 0);
    const Vec3 right = glm::normalize(glm::cross(up, back));
    Eye eye;
    eye.place = {Mat3(right, glm::cross(back, right), back), from};
    return eye;
}

glm::mat4 Eye::projection(float aspect) const {
    const Transform3 view = Transform3{place.basis, at()}.inverse();
    const glm::mat4 to_eye(Vec4(view.basis[0], 0), Vec4(view.basis[1], 0), Vec4(view.basis[2], 0),
                           Vec4(view.origin, 1));
    return glm::perspective(field, aspect, near, far) * to_eye;
}

std::array<Plane, 6> Eye::planes(float aspect) const {
    const float height = std::tan(field / 2), width = height * aspect;
    const auto plane = [&](Vec3 normal, float along = 0) {
        const Vec3 out = glm::normalize(place.direction(normal));
        return Plane{out, glm::dot(out, at()) + along};
    };
    return {plane({-1, 0, width}), plane({1, 0, width}),    plane({0, -1, height}),
            plane({0, 1, height}), plane({0, 0, 1}, -near), plane({0, 0, -1}, far)};
}

bool is_outside(const Box3& box, std::span<const Plane> planes) {
    const Vec3 centre = box.centre(), half = box.half();
    // The dot product is how far the box reaches from its centre along the normal.
    for (const Plane& plane : planes)
        if (plane.distance(centre) > glm::dot(glm::abs(plane.normal), half)) return true;
    return false;
}

}  // namespace kv
