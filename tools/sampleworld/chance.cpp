/*
 * Hashes pairs of whole numbers into values from 0 up to, but not including, 1 and smooths them
 * into hills. Both kinds of noise hand `between_corners` a rule for the value at a grid corner,
 * and that rule ends in `chance`, so nothing is kept between calls.
 */
#include "sampleworld/chance.h"

#include <cmath>

namespace kv::sample {
namespace {

// Goes softly from one corner of a grid to the next; `height` gives that of each.
template <class Height>
float between_corners(Vec2 at, Height height) {
    const Vec2 cell = glm::floor(at), part = at - cell, share = part * part * (3.0f - 2.0f * part);
    const auto corner = [&](int x, int y) {
        return height(static_cast<int>(cell.x) + x, static_cast<int>(cell.y) + y);
    };
    return std::lerp(std::lerp(corner(0, 0), corner(1, 0), share.x),
                     std::lerp(corner(0, 1), corner(1, 1), share.x), share.y);
}

}  // namespace

float chance(std::uint32_t a, std::uint32_t b) {
    std::uint32_t n = a * 0x9E3779B1u ^ (b + 0x7F4A7C15u) * 0x85EBCA77u;
    n = (n ^ n >> 15) * 0x2C1B3C6Du;
    n = (n ^ n >> 12) * 0x297A2D39u;
    // 24 bits are kept, as many as a float holds exactly, so the result cannot round up to 1.
    return static_cast<float>((n ^ n >> 15) >> 8) / static_cast<float>(1 << 24);
}

float noise(Vec2 place, float size, std::uint32_t seed) {
    // Every kind of hills lies along a grid of its own.
    const float turn = static_cast<float>(seed) * 0.7f, c = std::cos(turn), n = std::sin(turn);
    const Vec2 at(place.x * c - place.y * n, place.x * n + place.y * c);
    return between_corners(at / size, [seed](int x, int y) {
        return chance(static_cast<std::uint32_t>(x) * 7919u + seed, static_cast<std::uint32_t>(y));
    });
}

float repeating_noise(Vec2 place, int period, std::uint32_t seed) {
    // The second remainder brings negative corners into range: with a period of 4, corner -1
    // becomes -1 + 4 = 3. The period must be above zero.
    const auto wrapped = [period](int corner) {
        return static_cast<std::uint32_t>((corner % period + period) % period);
    };
    return between_corners(
        place, [&](int x, int y) { return chance(wrapped(x) + seed * 131, wrapped(y)); });
}

}  // namespace kv::sample
