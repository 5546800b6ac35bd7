/*
 * Makes each channel by adding five grids of random values, each finer and weaker than the last,
 * and then replaces every value by its rank so that all brightnesses are about equally frequent.
 * One generator with a fixed seed serves all channels in turn: they differ from each other, but
 * the same edge gives the same image again.
 */
#include "scenery/noise.h"

#include <array>
#include <cmath>
#include <numeric>
#include <random>
#include <vector>

namespace kv {
namespace {

using Field = std::vector<float>;  // rows of a square

// Flat at 0 and at 1, so no crease shows at the grid points; 0.25 becomes about 0.16.
float smooth(float t) { return t * t * (3 - 2 * t); }

// Adds random values on a coarse grid, softened between its points.
void add_octave(Field& field, int edge, int points, float strength, std::minstd_rand& dice) {
    Field grid(static_cast<std::size_t>(points * points));
    for (float& value : grid) value = static_cast<float>(dice() % 65'536) / 65'536 * strength;
    // Wraps round: the point after the last is the first, so the right edge runs on into the left
    // one.
    const auto at = [&](int x, int y) { return grid[(y % points) * points + x % points]; };
    // With an edge of 256 and 6 points, pixel 128 lies at 3.0 on the grid.
    const float scale = static_cast<float>(points) / static_cast<float>(edge);
    for (int y = 0; y < edge; ++y) {
        const float v = static_cast<float>(y) * scale;
        const int j = static_cast<int>(v);
        const float t = smooth(v - static_cast<float>(j));
        for (int x = 0; x < edge; ++x) {
            const float u = static_cast<float>(x) * scale;
            const int i = static_cast<int>(u);
            const float s = smooth(u - static_cast<float>(i));
            field[y * edge + x] += std::lerp(std::lerp(at(i, j), at(i + 1, j), s),
                                             std::lerp(at(i, j + 1), at(i + 1, j + 1), s), t);
        }
    }
}

// Each value becomes its rank among all, as exactly as a picture can tell.
void spread(Field& field) {
    constexpr int STEPS = 4096;
    // The strengths 1, 0.5, 0.25, 0.125 and 0.0625 add up to 1.9375, so step() stays below STEPS.
    // More octaves or a greater first strength need a new look at this.
    constexpr float MOST = 2;  // that all octaves together can reach
    const auto step = [](float value) { return static_cast<int>(value / MOST * STEPS); };
    std::array<int, STEPS + 1> ranks{};
    // Counted one slot higher, so that the sums tell how many values lie in lower steps. Four
    // values in steps 0, 5, 5 and 9 become 0, 0.25, 0.25 and 0.75.
    for (const float value : field) ++ranks[step(value) + 1];
    std::partial_sum(ranks.begin(), ranks.end(), ranks.begin());
    for (float& value : field)
        value = static_cast<float>(ranks[step(value)]) / static_cast<float>(field.size());
}

}  // namespace

Image soft_noise(int edge) {
    constexpr int FIRST_POINTS = 6, OCTAVES = 5;
    std::minstd_rand dice(7);
    std::array<Field, 3> channels;
    for (Field& field : channels) {
        field.resize(static_cast<std::size_t>(edge * edge));
        float strength = 1;
        for (int octave = 0; octave < OCTAVES; ++octave, strength *= 0.5f)
            add_octave(field, edge, FIRST_POINTS << octave, strength, dice);
        spread(field);
    }
    Image image(edge, edge);
    for (int y = 0; y < edge; ++y)
        for (int x = 0; x < edge; ++x) {
            const std::size_t at = static_cast<std::size_t>(y) * edge + x;
            image.set(x, y, {channels[0][at], channels[1][at], channels[2][at], 1});
        }
    return image;
}

}  // namespace kv
