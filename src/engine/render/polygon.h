#pragma once

#include <span>
#include <vector>

#include "engine/base/geometry.h"

namespace kv {

// For every point the way to a parallel line at distance 1, to the left in the direction of the
// points as seen on the screen. Sharp corners are cut off at distance 2.
std::vector<Vec2> mitres(std::span<const Vec2> points, bool closed);

// Positive when the points go clockwise on the screen.
float signed_area(std::span<const Vec2> points);

// Cuts a polygon that doesn't cross itself into triangles: three places in `points` each.
std::vector<int> triangulate(std::span<const Vec2> points);

}  // namespace kv
