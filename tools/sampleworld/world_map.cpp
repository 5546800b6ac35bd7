#include "sampleworld/world_map.h"

#include "engine/files/image_codec.h"
#include "sampleworld/land.h"
#include "sampleworld/output.h"
#include "sampleworld/village.h"

namespace kv::sample {
namespace {

constexpr Colour GRASS = Colour::hex(0x9DB778), SAND = Colour::hex(0xE3D3A2),
                 ROCK = Colour::hex(0xA39A92), ROAD = Colour::hex(0xC9A877);
constexpr Colour SHALLOW = Colour::hex(0x8FBFC4), DEEP = Colour::hex(0x4E7F9B);

Colour drawn(Vec2 place, float step) {
    const float y = height(place);
    const bool lake = glm::distance(place, LAKE_AT) < LAKE_SIZE + 6 && y < LAKE;
    if (lake || y < SEA) return SHALLOW.mixed(DEEP, std::min(((lake ? LAKE : SEA) - y) / 6, 1.0f));
    const Vec4 share = cover(place);
    Colour colour{0, 0, 0, 1};
    for (const auto& [part, tone] :
         {std::pair{share.x, GRASS}, {share.y, SAND}, {share.z, ROCK}, {share.w, ROAD}})
        colour = {colour.r + tone.r * part, colour.g + tone.g * part, colour.b + tone.b * part, 1};
    // Lit from the north-west, higher places lighter.
    const float lit =
        1 + glm::clamp((y - height(place - step)) / step * 0.35f, -0.35f, 0.3f) + y * 0.0016f;
    return colour * Colour{lit, lit, lit, 1};
}

}  // namespace

Image draw_map(Vec2 from, Vec2 size, int width) {
    const float step = size.x / static_cast<float>(width);
    Image map(width, static_cast<int>(size.y / step));
    for (int y = 0; y < map.height(); ++y)
        for (int x = 0; x < width; ++x)
            map.set(x, y, drawn(from + (Vec2(x, y) + 0.5f) * step, step));
    return map;
}

}  // namespace kv::sample
