#pragma once

#include <array>
#include <vector>

#include "engine/base/geometry.h"

namespace kv {

// Lines to which things stick that are moved close to them: those across x, then those across y.
using SnapLines = std::array<std::vector<float>, 2>;

struct Snapped {
    Vec2 way;         // that leads to the lines
    SnapLines lines;  // that it has found, one an axis at most
};
Snapped snap(const Rect& rect, Vec2 way, const SnapLines& lines);

}  // namespace kv
