/*
 * Float value types for flat layout: side distances, upright rectangles and affine transforms. A
 * rectangle keeps its start and size and derives its end when asked. Its point and overlap tests
 * leave the far edge out, so neighbours that share an edge neither share a point nor overlap.
 * Sides push a rectangle's edges out or in, and a transform carries points, or through bounds() a
 * whole rectangle, into another space. The methods return new values and leave their object
 * unchanged.
 */
#pragma once

#include <cmath>
#include <glm/common.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

namespace kv {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Vec3i = glm::ivec3;

// Distances inwards or outwards on the four sides.
struct Sides {
    float left = 0, top = 0, right = 0, bottom = 0;

    Sides() = default;
    // Not explicit, so a plain number can be passed where equal distances on the four sides are
    // meant.
    Sides(float all) : left(all), top(all), right(all), bottom(all) {}
    Sides(float l, float t, float r, float b) : left(l), top(t), right(r), bottom(b) {}
    Vec2 start() const { return {left, top}; }
    Vec2 sum() const { return {left + right, top + bottom}; }
    friend bool operator==(const Sides&, const Sides&) = default;
};

// y grows downwards.
struct Rect {
    Vec2 at{0, 0};
    Vec2 size{0, 0};

    Vec2 end() const { return at + size; }
    Vec2 centre() const { return at + size * 0.5f; }
    bool empty() const { return size.x <= 0 || size.y <= 0; }
    bool contains(Vec2 p) const {
        return p.x >= at.x && p.y >= at.y && p.x < end().x && p.y < end().y;
    }
    bool overlaps(const Rect& o) const {
        // An empty rectangle strictly inside another still passes: on one axis, 5 to 5 against 0
        // to 10 gives 5 < 10 and 0 < 5.
        return at.x < o.end().x && o.at.x < end().x && at.y < o.end().y && o.at.y < end().y;
    }
    Rect moved(Vec2 by) const { return {at + by, size}; }
    Rect grown(const Sides& s) const { return {at - s.start(), size + s.sum()}; }
    Rect shrunk(const Sides& s) const {
        // The size stops at 0, but the start still moves by the full left and top.
        return {at + s.start(), glm::max(size - s.sum(), Vec2(0))};
    }
    Rect united(const Rect& o) const {
        // Empty rectangles count with their position, so uniting with a default Rect stretches the
        // result to the origin.
        const Vec2 start = glm::min(at, o.at);
        return {start, glm::max(end(), o.end()) - start};
    }
    Rect common(const Rect& o) const {
        const Vec2 start = glm::max(at, o.at);
        // Without the outer max a gap would give a negative size: 0 to 10 and 20 to 30 start at 20
        // and end at 10, and the -10 becomes 0.
        return {start, glm::max(glm::min(end(), o.end()) - start, Vec2(0))};
    }
    // Moved as little as possible to lie in the area; what is larger starts at the area's start.
    Rect clamped_into(const Rect& area) const {
        // The max comes last so that the area's start wins: size 30 at 5 in an area from 0 to 20
        // gives min(5, -10) = -10, then 0.
        return {glm::max(area.at, glm::min(at, area.end() - size)), size};
    }
    // The result can lie on the far edge, which contains() counts as outside.
    Vec2 nearest(Vec2 p) const { return glm::clamp(p, at, end()); }

    friend bool operator==(const Rect&, const Rect&) = default;
};

// Moves, turns and scales points: p -> x * p.x + y * p.y + origin.
struct Transform2 {
    Vec2 x{1, 0}, y{0, 1}, origin{0, 0};

    static Transform2 moved(Vec2 by) { return {{1, 0}, {0, 1}, by}; }
    // Scale and turn (radians, clockwise on the screen) around a pivot, then move.
    static Transform2 around(Vec2 pivot, Vec2 scale, float angle, Vec2 move) {
        const float c = std::cos(angle), s = std::sin(angle);
        Transform2 t{{c * scale.x, s * scale.x}, {-s * scale.y, c * scale.y}, {0, 0}};
        // Makes the pivot land on pivot + move. With pivot (10, 0), scale 2, no turn and no move,
        // direction gives (20, 0), so the origin is (-10, 0) and the pivot stays at 10.
        t.origin = pivot + move - t.direction(pivot);
        return t;
    }

    Vec2 direction(Vec2 v) const { return x * v.x + y * v.y; }
    Vec2 operator*(Vec2 p) const { return direction(p) + origin; }
    // The inner transform applies first. Its axes are directions and must not pick up this origin;
    // its origin is a point and must.
    Transform2 operator*(const Transform2& inner) const {
        return {direction(inner.x), direction(inner.y), *this * inner.origin};
    }
    Transform2 inverse() const {
        const float det = x.x * y.y - x.y * y.x;
        // A scale of 0 on one axis cannot be undone; the result then maps every point to (0, 0)
        // instead of dividing by zero.
        if (det == 0) return {{0, 0}, {0, 0}, {0, 0}};
        Transform2 t{Vec2(y.y, -x.y) / det, Vec2(-y.x, x.x) / det, {0, 0}};
        t.origin = -t.direction(origin);
        return t;
    }
    // The upright rectangle around the transformed one.
    Rect bounds(const Rect& r) const {
        // After a turn, any of the four corners can be the outermost one, so two are not enough.
        const Vec2 a = *this * r.at, b = *this * r.end();
        const Vec2 c = *this * Vec2(r.at.x, r.end().y), d = *this * Vec2(r.end().x, r.at.y);
        const Vec2 start = glm::min(glm::min(a, b), glm::min(c, d));
        return {start, glm::max(glm::max(a, b), glm::max(c, d)) - start};
    }

    friend bool operator==(const Transform2&, const Transform2&) = default;
};

}  // namespace kv
