#pragma once

#include <algorithm>
#include <glm/common.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

namespace kv {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;

// Distances inwards or outwards on the four sides.
struct Sides {
    float left = 0, top = 0, right = 0, bottom = 0;

    Sides() = default;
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
        return at.x < o.end().x && o.at.x < end().x && at.y < o.end().y && o.at.y < end().y;
    }
    Rect moved(Vec2 by) const { return {at + by, size}; }
    Rect grown(const Sides& s) const { return {at - s.start(), size + s.sum()}; }
    Rect shrunk(const Sides& s) const {
        return {at + s.start(), glm::max(size - s.sum(), Vec2(0))};
    }
    Rect united(const Rect& o) const {
        const Vec2 start = glm::min(at, o.at);
        return {start, glm::max(end(), o.end()) - start};
    }
    Rect common(const Rect& o) const {
        const Vec2 start = glm::max(at, o.at);
        return {start, glm::max(glm::min(end(), o.end()) - start, Vec2(0))};
    }
    // Moved as little as possible to lie in the area; what is larger starts at the area's start.
    Rect clamped_into(const Rect& area) const {
        return {glm::max(area.at, glm::min(at, area.end() - size)), size};
    }
    Vec2 nearest(Vec2 p) const { return glm::clamp(p, at, end()); }

    friend bool operator==(const Rect&, const Rect&) = default;
};

}  // namespace kv
