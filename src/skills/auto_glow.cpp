/*
 * Draws a beating frame with two sparks half a lap apart, around a rectangle or a circle.
 * Everything follows from the seconds passed in and no state is kept, so it moves only if the
 * caller redraws with a running clock.
 */
#include "skills/auto_glow.h"

#include <cmath>
#include <numbers>

namespace kv {
namespace {

constexpr float WIDTH = 3;

Colour beating(double seconds) {
    constexpr double SPEED = 6;
    // The pulse runs from 0.3 to 1, so alpha stays between 0.27 and 0.9 and the frame does not
    // vanish.
    const double pulse = 0.65 + 0.35 * std::sin(SPEED * seconds);
    return Colour::hex(0xffbf40).with_alpha(static_cast<float>(0.9 * pulse));
}

void draw_spark(Canvas& canvas, Vec2 at) {
    canvas.disc(at, 5, Colour::hex(0xfff299).with_alpha(0.95f));
    canvas.disc(at, 9, Colour::hex(0xffcc4c).with_alpha(0.35f));
}

// As far along the edge, clockwise from the top left corner.
Vec2 on_edge(const Rect& area, float way) {
    const auto [width, height] = std::pair(area.size.x, area.size.y);
    // Each side passed is taken off way. On 40 by 20, a way of 70 leaves 10 for the bottom edge,
    // 10 left of its right corner.
    if (way < width) return area.at + Vec2(way, 0);
    way -= width;
    if (way < height) return area.at + Vec2(width, way);
    way -= height;
    if (way < width) return area.end() - Vec2(way, 0);
    return area.at + Vec2(0, height - (way - width));
}

}  // namespace

void draw_auto_glow(Canvas& canvas, const Rect& area, double seconds) {
    constexpr double LAPS = 0.8;  // a second
    canvas.frame(area.shrunk(1), beating(seconds), WIDTH);
    const Rect path = area.shrunk(2);
    const double whole = 2.0 * (path.size.x + path.size.y);
    // At 1 second the sparks are at 0.8 and 0.3 of the lap; fmod keeps both below 1.
    for (const double start : {0.0, 0.5})
        draw_spark(canvas, on_edge(path, static_cast<float>(std::fmod(LAPS * seconds + start, 1.0) *
                                                            whole)));
}

void draw_round_auto_glow(Canvas& canvas, Vec2 centre, float radius, double seconds) {
    constexpr double SPEED = 3.2;  // radians a second
    radius -= 2;
    canvas.ring(centre, radius, beating(seconds), WIDTH);
    for (const double start : {0.0, std::numbers::pi}) {
        const double angle = std::fmod(SPEED * seconds, 2 * std::numbers::pi) + start;
        draw_spark(canvas, centre + radius * Vec2(std::cos(angle), std::sin(angle)));
    }
}

}  // namespace kv
