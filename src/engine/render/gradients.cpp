/*
 * Paints gradients into small textures: each public function supplies a rule that turns a point
 * into a place along the way, paint applies it at every pixel, and colour_at mixes the stops
 * around that place.
 */
#include "engine/render/gradients.h"

#include <algorithm>
#include <glm/geometric.hpp>

namespace kv {
namespace {

Colour colour_at(float place, std::span<const ColourStop> stops) {
    // Finds the first stop beyond the place, so the divisor below is above zero, and of two stops
    // at one place the later wins. With stops at 0.2 and 0.6, place 0.3 mixes in a quarter of the
    // second. There must be at least one stop.
    const auto next = std::ranges::upper_bound(stops, place, {}, &ColourStop::at);
    if (next == stops.begin()) return stops.front().colour;
    if (next == stops.end()) return stops.back().colour;
    const ColourStop& last = next[-1];
    return last.colour.mixed(next->colour, (place - last.at) / (next->at - last.at));
}

constexpr int EDGE = 128;

template <class PlaceOf>
TexturePtr paint(int width, int height, std::span<const ColourStop> stops, PlaceOf place_of) {
    Image image(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            image.set(x, y, colour_at(place_of((Vec2(x, y) + 0.5f) / Vec2(width, height)), stops));
    return Texture::make(std::move(image));
}

}  // namespace

TexturePtr linear_gradient(Vec2 from, Vec2 to, std::span<const ColourStop> stops) {
    const Vec2 way = to - from;
    // Along an edge all rows or all columns are the same.
    return paint(way.x == 0 ? 1 : EDGE, way.y == 0 ? 1 : EDGE, stops,
                 [=](Vec2 p) { return glm::dot(p - from, way) / glm::dot(way, way); });
}

TexturePtr radial_gradient(Vec2 centre, float radius, std::span<const ColourStop> stops) {
    return paint(EDGE, EDGE, stops, [=](Vec2 p) { return glm::distance(p, centre) / radius; });
}

}  // namespace kv
