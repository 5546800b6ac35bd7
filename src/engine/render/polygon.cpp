/*
 * Widens lines and cuts polygons into triangles, in coordinates where y points down the screen.
 * There a positive `cross` means a clockwise turn, and `signed_area`, `in_triangle` and
 * `triangulate` all rest on that sign.
 */
#include "engine/render/polygon.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <numeric>

namespace kv {
namespace {

float cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// To the right, (1, 0), gives (0, -1), which is up on the screen. Points that coincide give zero
// instead of a division by zero.
Vec2 left_of(Vec2 from, Vec2 to) {
    const Vec2 way = to - from;
    const float length = glm::length(way);
    return length > 0 ? Vec2(way.y, -way.x) / length : Vec2(0);
}

// The corners must go clockwise. Points on an edge count as inside.
bool in_triangle(Vec2 p, Vec2 a, Vec2 b, Vec2 c) {
    return cross(b - a, p - a) >= 0 && cross(c - b, p - b) >= 0 && cross(a - c, p - c) >= 0;
}

}  // namespace

std::vector<Vec2> mitres(std::span<const Vec2> points, bool closed) {
    const auto count = points.size();
    std::vector<Vec2> ways(count);
    for (std::size_t i = 0; i < count; ++i) {
        // The ends of an open line have a side only on one hand.
        const bool first = i == 0 && !closed, last = i + 1 == count && !closed;
        const Vec2 before = first ? Vec2(0) : left_of(points[(i + count - 1) % count], points[i]);
        const Vec2 after = last ? Vec2(0) : left_of(points[i], points[(i + 1) % count]);
        const Vec2 sum = before + after;
        const float length = glm::length(sum);
        // The line turns straight back here, so the two sides cancel out.
        if (length == 0) {
            ways[i] = before;
            continue;
        }
        // The mitre is as much longer than 1 as the middle way is off the sides' own.
        const float along = glm::dot(sum / length, first ? after : before);
        // At a right angle `along` is 0.707 and the mitre 1.414 long. The limit of 2 is reached
        // when the line turns by 120 degrees.
        ways[i] = sum / length * std::min(1 / std::max(along, 0.01f), 2.0f);
    }
    return ways;
}

float signed_area(std::span<const Vec2> points) {
    float sum = 0;
    for (std::size_t i = 0; i < points.size(); ++i)
        sum += cross(points[i], points[(i + 1) % points.size()]);
    return sum / 2;
}

// Cuts off corners that hold no other point. When none is left of a broken outline, it takes any.
std::vector<int> triangulate(std::span<const Vec2> points) {
    std::vector<int> left(points.size());
    std::iota(left.begin(), left.end(), 0);
    // Brought into clockwise order, which the tests below expect.
    if (signed_area(points) < 0) std::reverse(left.begin(), left.end());

    std::vector<int> triangles;
    std::size_t at = 0, tried = 0;
    while (left.size() >= 3) {
        const std::size_t count = left.size();
        const int ia = left[at % count], ib = left[(at + 1) % count], ic = left[(at + 2) % count];
        const Vec2 a = points[ia], b = points[ib], c = points[ic];
        // Straight corners pass as well, so points along an edge are used up in flat triangles.
        const bool free =
            cross(b - a, c - b) >= 0 && std::ranges::none_of(left, [&](int i) {
                return i != ia && i != ib && i != ic && in_triangle(points[i], a, b, c);
            });
        // After a full round without a free corner this one is cut anyway, so the loop ends: n
        // points give n - 2 triangles, and fewer than three give none.
        if (free || tried == count) {
            triangles.insert(triangles.end(), {ia, ib, ic});
            left.erase(left.begin() + static_cast<std::ptrdiff_t>((at + 1) % count));
            tried = 0;
        } else {
            ++at;
            ++tried;
        }
    }
    return triangles;
}

}  // namespace kv
