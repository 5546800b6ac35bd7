/*
 * Tries the start, middle and end of the moved rectangle against the lines of each axis and
 * corrects the way to the nearest one less than ten units off.
 */
#include "hud/snapping.h"

namespace kv {

Snapped snap(const Rect& rect, Vec2 way, const SnapLines& lines) {
    constexpr float REACH = 10;
    Snapped result{way, {}};
    const Rect moved = rect.moved(way);
    for (int axis = 0; axis < 2; ++axis) {
        float nearest = REACH;
        for (const Vec2 point : {moved.at, moved.centre(), moved.end()})
            for (const float line : lines[static_cast<std::size_t>(axis)]) {
                const float off = line - point[axis];
                if (std::abs(off) >= nearest) continue;
                nearest = std::abs(off);
                // Starts from the way asked for, so a nearer line replaces an earlier correction:
                // way 50 with off -3 gives 47.
                result.way[axis] = way[axis] + off;
                result.lines[static_cast<std::size_t>(axis)] = {line};
            }
    }
    return result;
}

}  // namespace kv
