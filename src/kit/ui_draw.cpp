/*
 * Paints shapes with smooth edges into an image. Each shape hands `paint` a function that tells
 * how much of a pixel it covers, from 0 to 1, and `paint` visits the pixels around the shape and
 * blends the colour in by that share. Callers give units; the shapes multiply by `density_` before
 * they build the function, which works in pixels alone.
 */
#include "kit/ui_draw.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <vector>

namespace kv {
namespace {

// How much of the pixel around `centre` lies between two lines.
float overlap(float centre, float from, float to) {
    // A pixel centred at 3.5 reaches from 3 to 4; against an area from 3.25 to 10 it is covered by
    // 0.75.
    return std::clamp(std::min(centre + 0.5f, to) - std::max(centre - 0.5f, from), 0.0f, 1.0f);
}

// How far a point lies outside of a rectangle with round corners; negative inside.
float outside(Vec2 point, const Rect& area, float radius) {
    // Folds the four corners into one and measures from the centre of its circle. In a square of
    // 18 with radius 6, the middle of a side gives 0 and the sharp corner about 2.5.
    const Vec2 q = glm::abs(point - area.centre()) - area.size * 0.5f + radius;
    return glm::length(glm::max(q, Vec2(0))) + std::min(std::max(q.x, q.y), 0.0f) - radius;
}

float cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

bool inside(Vec2 point, const std::vector<Vec2>& corners) {
    bool left = false, right = false;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vec2 from = corners[i], to = corners[(i + 1) % corners.size()];
        const float side = cross(to - from, point - from);
        left |= side<0, right |= side> 0;
    }
    // Being on one side of all edges is enough, so the corners may go round either way; a point on
    // an edge counts as inside.
    return !(left && right);
}

}  // namespace

UiDraw::UiDraw(Vec2 size, float density)
    : image(static_cast<int>(size.x * density), static_cast<int>(size.y * density)),
      density_(density) {}

template <class Cover>
void UiDraw::paint(const Rect& area, float around, const Shade& shade, Cover cover) {
    const Rect pixels{area.at * density_, area.size * density_};
    // `around` is in pixels already, unlike `area`. What lies beyond the image is cut off here, so
    // shapes may stick out of it.
    const Rect reached = pixels.grown(around).common({{0, 0}, {image.width(), image.height()}});
    const glm::ivec2 start = glm::floor(reached.at), end = glm::ceil(reached.end());
    for (int y = start.y; y < end.y; ++y) {
        const float centre = static_cast<float>(y) + 0.5f;
        // The shade follows the full height of the shape, not the part that is visible. One less
        // than a pixel high counts as one, which also keeps zero out of the division.
        const float way = (centre - pixels.at.y) / std::max(1.0f, pixels.size.y);
        const Colour colour = shade.top.mixed(shade.bottom, std::clamp(way, 0.0f, 1.0f));
        for (int x = start.x; x < end.x; ++x) {
            const float covered = cover(Vec2(static_cast<float>(x) + 0.5f, centre));
            if (covered > 0) image.blend(x, y, colour.with_alpha(colour.a * covered));
        }
    }
}

void UiDraw::fill_rect_aa(const Rect& area, const Shade& shade) {
    const Vec2 from = area.at * density_, to = area.end() * density_;
    paint(area, 0, shade,
          [=](Vec2 p) { return overlap(p.x, from.x, to.x) * overlap(p.y, from.y, to.y); });
}

void UiDraw::fill_round_rect(const Rect& area, float radius, const Shade& shade) {
    const Rect pixels{area.at * density_, area.size * density_};
    radius *= density_;
    // The edge is one pixel wide: a centre 0.25 inside of it is covered by 0.75, one right on it
    // by half.
    paint(area, 0, shade,
          [=](Vec2 p) { return std::clamp(0.5f - outside(p, pixels, radius), 0.0f, 1.0f); });
}

void UiDraw::fill_polygon(std::initializer_list<Vec2> points, Colour colour) {
    std::vector<Vec2> corners;
    // Starts from the first point, so there must be at least one. `area` stays in units, as
    // `paint` scales it, while `corners` are in pixels.
    Rect area{*points.begin(), {0, 0}};
    for (const Vec2 point : points) {
        corners.push_back(point * density_);
        area = area.united({point, {0, 0}});
    }
    paint(area, 0, colour, [&](Vec2 p) {
        int hits = 0;  // of 4 x 4 points in the pixel
        for (int i = 0; i < 16; ++i)
            hits += inside(p + Vec2(i % 4, i / 4) / 4.0f - 0.375f, corners);
        return static_cast<float>(hits) / 16;
    });
}

void UiDraw::make_line(Vec2 from, Vec2 to, float width, Colour colour) {
    const Rect area = Rect{from, {0, 0}}.united({to, {0, 0}});
    from *= density_, to *= density_, width *= density_;
    const Vec2 way = to - from;
    // The square of the length, kept above zero so that a line between two equal points becomes a
    // dot.
    const float length = std::max(glm::dot(way, way), 1e-6f);
    // The area of an upright or level line has no thickness, so the margin must hold half its
    // width and the soft edge.
    paint(area, width / 2 + 1, colour, [=](Vec2 p) {
        // Held between the ends, which makes them round.
        const float along = std::clamp(glm::dot(p - from, way) / length, 0.0f, 1.0f);
        return std::clamp(width / 2 + 0.5f - glm::distance(p, from + way * along), 0.0f, 1.0f);
    });
}

void UiDraw::glow(const Rect& area, float radius, float width, Colour colour) {
    const Rect pixels{area.at * density_, area.size * density_};
    radius *= density_, width *= density_;
    paint(area, width, colour, [=](Vec2 p) {
        const float away = outside(p, pixels, radius) / width;
        // Nothing inside the rectangle; outside it fades with the square, so halfway out a quarter
        // is left.
        return away > 0 && away < 1 ? (1 - away) * (1 - away) : 0.0f;
    });
}

}  // namespace kv
