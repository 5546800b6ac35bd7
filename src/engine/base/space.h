#pragma once

#include <array>
#include <glm/mat3x3.hpp>
#include <glm/matrix.hpp>
#include <limits>

#include "engine/base/geometry.h"

namespace kv {

using Mat3 = glm::mat3;

// Turns, scales and moves points of space: p -> basis * p + origin. Right-handed, y upwards.
struct Transform3 {
    Mat3 basis{1};
    Vec3 origin{0};

    static Transform3 moved(Vec3 by) { return {Mat3(1), by}; }

    Vec3 direction(Vec3 v) const { return basis * v; }
    Vec3 operator*(Vec3 p) const { return basis * p + origin; }
    Transform3 operator*(const Transform3& inner) const {
        return {basis * inner.basis, *this * inner.origin};
    }
    Transform3 inverse() const {
        const Mat3 back = glm::inverse(basis);
        return {back, -(back * origin)};
    }

    friend bool operator==(const Transform3&, const Transform3&) = default;
};

// Upright in its space. Empty until a point is added.
struct Box3 {
    Vec3 least{std::numeric_limits<float>::max()}, most{-std::numeric_limits<float>::max()};

    bool empty() const { return least.x > most.x; }
    Vec3 centre() const { return (least + most) * 0.5f; }
    Vec3 half() const { return (most - least) * 0.5f; }

    void add(Vec3 p) {
        least = glm::min(least, p);
        most = glm::max(most, p);
    }
    Box3 united(const Box3& o) const { return {glm::min(least, o.least), glm::max(most, o.most)}; }
    // The upright box around the transformed one.
    Box3 transformed(const Transform3& t) const {
        if (empty()) return *this;
        const Vec3 middle = t * centre(), h = half();
        const Vec3 reach =
            glm::abs(t.basis[0]) * h.x + glm::abs(t.basis[1]) * h.y + glm::abs(t.basis[2]) * h.z;
        return {middle - reach, middle + reach};
    }

    friend bool operator==(const Box3&, const Box3&) = default;
};

// Points with a positive distance lie on the side that the normal points to.
struct Plane {
    Vec3 normal{0, 1, 0};
    float offset = 0;

    float distance(Vec3 p) const { return glm::dot(normal, p) - offset; }
};

}  // namespace kv
