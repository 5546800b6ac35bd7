/*
 * Paints the pictures of the ground pixel by pixel from noise and scattered stones, and writes
 * four of them as block files. picture() calls a colour function for each pixel, with a place that
 * runs from 0 to just under 1 along both edges. Patterns repeat a whole number of times or wrap
 * round, so that copies laid side by side join. shades_of() turns a finished picture into light
 * and shade for meshes that bring their own colours.
 */
#include "sampleworld/layers.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/files/block_image.h"
#include "sampleworld/chance.h"
#include "sampleworld/output.h"

namespace kv::sample {
namespace {

constexpr int EDGE = 512;  // pixels for four units of ground

Colour lit(Colour colour, float by) { return colour * Colour{by, by, by, 1}; }

// Soft patches that repeat without a seam, so many along each edge.
float patches(Vec2 share, int count, std::uint32_t seed) {
    return repeating_noise(share * static_cast<float>(count), count, seed);
}

struct Stone {
    float edge;  // how far from it, 0 between two stones
    std::uint32_t number;
};
// Each cell of a grid holds one stone middle. The edge value is how much further the second
// nearest middle is than the nearest, so it falls to 0 halfway between two stones.
Stone stone_at(Vec2 share, int count, std::uint32_t seed) {
    const Vec2 at = share * static_cast<float>(count);
    const int x = static_cast<int>(at.x), y = static_cast<int>(at.y);
    float nearest = 9, second = 9;
    std::uint32_t number = 0;
    for (int j = y - 1; j <= y + 1; ++j)
        for (int i = x - 1; i <= x + 1; ++i) {
            // Wrapped for chance() and the number only: with 7 cells, -1 becomes 6, so a stone cut
            // by the seam is the same on both sides. The distance needs i and j as they are.
            const auto a = static_cast<std::uint32_t>((i + count) % count),
                       b = static_cast<std::uint32_t>((j + count) % count);
            const Vec2 middle(static_cast<float>(i) + 0.18f + 0.64f * chance(a + seed, b),
                              static_cast<float>(j) + 0.18f + 0.64f * chance(b, a + seed + 7));
            const float away = glm::distance(at, middle);
            if (away < nearest) number = a * 97 + b;
            // Must come before nearest changes: with 0.5 and 0.8 so far, a middle at 0.3 moves the
            // old nearest, 0.5, into second.
            second = std::clamp(away, nearest, second);
            nearest = std::min(nearest, away);
        }
    return {second - nearest, number};
}

// Takes a plain function pointer, so a lambda passed here cannot capture anything.
Image picture(Colour (*colour)(Vec2)) {
    Image image(EDGE, EDGE);
    for (int y = 0; y < EDGE; ++y)
        for (int x = 0; x < EDGE; ++x)
            image.set(x, y, colour(Vec2(x, y) / static_cast<float>(EDGE)));
    return image;
}

Colour earth(Vec2 at) {
    return lit(Colour::hex(0x9C8A66),
               0.86f + 0.14f * patches(at, 9, 1) + 0.14f * patches(at, 31, 2));
}

// Thousands of blades, each a short stroke that leans as it likes.
Image grass() {
    Image image = picture([](Vec2 at) {
        return lit(Colour::hex(0x769060),
                   0.86f + 0.16f * patches(at, 5, 3) + 0.1f * patches(at, 23, 4));
    });
    for (std::uint32_t i = 0; i < 15000; ++i) {
        const Vec2 foot(chance(i, 1) * EDGE, chance(i, 2) * EDGE);
        const float lean = (chance(i, 3) - 0.5f) * 1.4f, length = 6 + 10 * chance(i, 4);
        const Colour tone = lit(Colour::hex(chance(i, 6) < 0.3f ? 0x8FA26A : 0x7C9862),
                                0.82f + 0.34f * chance(i, 5));
        for (float step = 0; step < length; ++step) {
            // EDGE is added before the remainder because a blade may leave the picture: a foot at
            // 3 and step 5 give -2, which becomes row 510.
            const int x = static_cast<int>(foot.x + lean * step + EDGE) % EDGE,
                      y = static_cast<int>(foot.y - step + EDGE) % EDGE;
            // Strokes grow denser from a quarter at the foot to almost three quarters at the tip.
            image.blend(x, y, tone.with_alpha(0.25f + 0.5f * step / length));
        }
    }
    return image;
}

// No lighter than this: the noon sun would make it glow.
Colour sand(Vec2 at) {
    // Seven whole waves fit along the edge; a broken number would show a seam.
    const float ripple = std::sin((at.y * 7 + patches(at, 4, 5) * 1.3f) * 2 * 3.14159265f);
    return lit(Colour::hex(0xB0A283),
               0.95f + 0.015f * ripple + 0.06f * patches(at, 40, 6) + 0.05f * patches(at, 7, 8));
}

Colour rock(Vec2 at) {
    // The place is shifted by noise before the stones are looked up, which bends their straight
    // borders. The noise repeats as well, so the seam stays closed.
    const auto [edge, number] =
        stone_at(at + Vec2(patches(at, 8, 9), patches(at, 8, 10)) * 0.035f, 7, 3);
    const float crack = std::clamp(edge * 9, 0.0f, 1.0f);
    return lit(Colour::hex(0x9D968E), (0.74f + 0.2f * crack) * (0.92f + 0.14f * chance(number, 5)) +
                                          0.1f * patches(at, 27, 11));
}

Colour path(Vec2 at) {
    const auto [edge, number] = stone_at(at, 42, 5);
    // Up to 0.08 from the border it is a joint, where earth() still makes up 55 percent; from
    // about 0.25 on it is all cobble.
    const float stone = std::clamp((edge - 0.08f) * 6, 0.0f, 1.0f);
    const Colour cobble =
        lit(Colour::hex(0xB3ADA2).mixed(Colour::hex(0xA7A29A), chance(number, 2)),
            0.86f + 0.12f * stone + 0.1f * chance(number, 3) + 0.06f * patches(at, 33, 12));
    return earth(at).mixed(cobble, 0.45f + 0.55f * stone);
}

// A ground without its own colour, on average almost white.
Image shades_of(Image ground) {
    const auto light = [&](int x, int y) {
        const Colour colour = ground.at(x, y);
        return (colour.r + colour.g + colour.b) / 3;
    };
    float sum = 0;
    for (int y = 0; y < EDGE; ++y)
        for (int x = 0; x < EDGE; ++x) sum += light(x, y);
    // Brings the mean to 0.84: a ground with a mean of 0.6 is scaled by 1.4. The sum has to be
    // complete before the first pixel is replaced, and must not be 0.
    const float scale = 0.84f * EDGE * EDGE / sum;
    for (int y = 0; y < EDGE; ++y)
        for (int x = 0; x < EDGE; ++x) ground.set(x, y, lit(WHITE, light(x, y) * scale));
    return ground;
}

}  // namespace

Image cobbles() { return shades_of(picture(path)); }
Image blades() { return shades_of(grass()); }

Image speckles() {
    return picture([](Vec2 at) {
        return lit(WHITE, 0.78f + 0.1f * patches(at, 6, 13) + 0.12f * patches(at, 37, 14) +
                              0.1f * patches(at, 90, 15));
    });
}

// The names are those of the four layers that cover() in land.cpp shares out.
void write_layers(const std::filesystem::path& folder) {
    const auto write = [&](const char* name, const Image& image) {
        write_file(folder / "maps/layers" / (std::string(name) + ".zrt"), encode_block_file(image),
                   Form::packed);
    };
    write("grass", grass());
    write("sand", picture(sand));
    write("rock", picture(rock));
    write("path", picture(path));
}

}  // namespace kv::sample
