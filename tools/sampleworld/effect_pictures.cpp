/*
 * Paints the effect pictures from formulas and returns them as PNG files by path. Each shape
 * function takes a place in a square from -1 to 1 and gives a colour; paint calls it for every
 * pixel, and sheet lays several numbered pictures side by side. The circle of signs is written as
 * SVG instead, drawn and given a soft glow. Shapes are white or grey, since emitters bring the
 * colour, and the names given at the end must be those that emitters ask for.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

#include "engine/files/image_codec.h"
#include "sampleworld/chance.h"
#include "sampleworld/effects.h"

namespace kv::sample {
namespace {

constexpr float PI = std::numbers::pi_v<float>;

// Soft hills with finer ones on them.
float clouds(Vec2 at, int period, std::uint32_t seed) {
    // The weights add up to 1, so the sum stays in the range of the noise. The period doubles with
    // the frequency, so all three layers repeat at the same place. Three seeds in a row are used
    // up.
    return repeating_noise(at, period, seed) * 0.55f +
           repeating_noise(at * 2.0f, period * 2, seed + 1) * 0.3f +
           repeating_noise(at * 4.0f, period * 4, seed + 2) * 0.15f;
}

// 1 up to `from`, 0 beyond `to`, smooth between; `from` must be the smaller one. Most shapes end
// with it so that no square edge shows.
float fall(float value, float from, float to) { return 1 - glm::smoothstep(from, to, value); }

// Light is added to what lies behind it, a veil covers it.
Colour light(float strength) {
    // Sums of several glows may pass 1 and are cut here. Alpha equals the colour, which is what
    // "premul" blending expects as well as "add".
    const float s = std::clamp(strength, 0.0f, 1.0f);
    return {s, s, s, s};
}
Colour veil(float shade, float alpha) {
    return {shade, shade, shade, std::clamp(alpha, 0.0f, 1.0f)};
}

// `colour` gets a place from -1 to 1, the second number upwards.
template <class Fn>
Image paint(int edge, Fn colour) {
    Image image(edge, edge);
    // Samples the middle of each pixel: with an edge of 64, x = 0 becomes -0.984 and x = 63
    // becomes 0.984. Rows count downwards, so y is turned round.
    for (int y = 0; y < edge; ++y)
        for (int x = 0; x < edge; ++x)
            image.set(
                x, y,
                colour(Vec2((static_cast<float>(x) + 0.5f) / static_cast<float>(edge) * 2 - 1,
                            1 - (static_cast<float>(y) + 0.5f) / static_cast<float>(edge) * 2)));
    return image;
}

// Pictures side by side, counted down each column. `colour` gets the number, too.
template <class Fn>
Image sheet(int columns, int rows, int edge, Fn colour) {
    Image whole(columns * edge, rows * edge);
    for (int i = 0; i < columns * rows; ++i) {
        const Image cell = paint(edge, [&](Vec2 p) { return colour(p, i); });
        // Column is i / rows and row is i % rows: with 4 columns, 2 rows and an edge of 128,
        // picture 3 lands at 128, 128.
        whole.copy(cell, cell.area(), i / rows * edge, i % rows * edge);
    }
    return whole;
}

Colour glow(Vec2 p) {
    const float r = glm::length(p);
    return light((std::exp(-r * r * 7) * 0.8f + std::exp(-r * 9) * 0.6f) * fall(r, 0.7f, 1));
}

Colour star(Vec2 p) {
    const float r = glm::length(p);
    const auto ray = [&](float along, float across) {
        return std::exp(-std::abs(across) * 26) * fall(std::abs(along), 0, 1);
    };
    return light((ray(p.x, p.y) + ray(p.y, p.x) + std::exp(-r * r * 40)) * fall(r, 0.6f, 1));
}

// Long upwards, with a bright head.
Colour streak(Vec2 p) {
    // Runs from 0 at the bottom to 1 at the top. The width grows with it from 0.05 to 0.27 and the
    // brightness by a power, so the tail thins out.
    const float along = (p.y + 1) / 2;
    const float width = 0.05f + 0.22f * along;
    return light(std::exp(-p.x * p.x / (width * width)) * std::pow(along, 1.6f) *
                 fall(p.y, 0.6f, 1) * fall(std::abs(p.x), 0.6f, 1));
}

Colour ring(Vec2 p) {
    const float r = glm::length(p), edge = r - 0.82f;
    // Only the inside gets this glow, rising to 0.45 at the rim, so the ring is soft within and
    // crisp without.
    const float inner = r < 0.82f ? std::pow(r / 0.82f, 5.0f) * 0.45f : 0;
    return light((std::exp(-edge * edge * 420) + inner) * fall(r, 0.9f, 1));
}

Colour puff(Vec2 p, int number) {
    const float r = glm::length(p);
    // The offset keeps the noise coordinates positive, and seeds 11 apart keep the three layers of
    // one puff from turning up in the next.
    const float cloud = clouds(p * 2.0f + 8.0f, 16, static_cast<std::uint32_t>(number) * 11 + 3);
    // The cloud pushes the edge in and out; the second fall closes the puff before the cell ends,
    // so nothing spills into its neighbour.
    const float alpha = fall(r + (cloud - 0.5f) * 0.9f, 0.25f, 0.85f) * fall(r, 0.75f, 1);
    return veil(0.72f + 0.28f * cloud + p.y * 0.12f, alpha * (0.45f + cloud * 0.55f));
}

// A tongue of fire that tears and dies down from one picture to the next.
Colour flame(Vec2 p, int number) {
    // Age goes from 0 to 1 over pictures 0 to 7, so the 7 belongs to the sheet of eight.
    const float age = static_cast<float>(number) / 7, up = (p.y + 1) / 2;
    // Scaled by height, so the foot stands still while the tip sways. Taking age off the
    // coordinate moves the pattern upwards.
    const float sway = (repeating_noise({up * 3 - age * 4 + 9, 1}, 16, 5) - 0.5f) * up * 0.9f;
    const float width = 0.62f * std::sqrt(std::max(0.0f, 1 - up)) * std::min(1.0f, up * 6 + 0.35f);
    // The width reaches 0 at the tip; the lower bound keeps this from dividing by it.
    const float body = fall(std::abs(p.x - sway) / std::max(width, 0.01f), 0.2f, 1);
    const float torn = clouds({p.x * 2 + 9, p.y * 2 - age * 5 + 9}, 32, 21);
    // The threshold climbs with age, from -0.1 to 0.3 at first to 0.65 to 1.05 at last, so ever
    // less of the torn cloud gets through.
    return light(body * glm::smoothstep(age * 0.75f - 0.1f, age * 0.75f + 0.3f, torn + 0.1f) *
                 fall(up, 0.75f, 1) * glm::smoothstep(0.0f, 0.12f, up) * 1.2f);
}

// Across a beam, with knots along it that repeat.
Colour bolt(Vec2 p) {
    // Across the picture the coordinate goes from 0 to 8, just the period, so the ends meet when
    // the picture repeats along a beam. The knots change only the wide glow below, not the bright
    // core.
    const float knots = 0.55f + 0.45f * repeating_noise({(p.x + 1) * 4, 3}, 8, 31);
    return light((std::exp(-p.y * p.y * 90) + std::exp(-p.y * p.y * 9) * 0.35f * knots) *
                 fall(std::abs(p.y), 0.7f, 1));
}

// Fades upwards, in rays.
Colour curtain(Vec2 p) {
    // As with the bolt, 0 to 16 is one whole period, so the rays join at the sides.
    const float rays = repeating_noise({(p.x + 1) * 8, 1}, 16, 41) * 0.7f + 0.3f;
    return light(rays * std::pow((1 - p.y) / 2, 1.7f) * glm::smoothstep(-1.0f, -0.9f, p.y));
}

Colour bubble(Vec2 p) {
    const float r = glm::length(p), gleam = glm::length(p - Vec2(-0.32f, 0.36f));
    const float rim = std::exp(-(r - 0.82f) * (r - 0.82f) * 160);
    return veil(1, (rim * 0.8f + std::exp(-gleam * gleam * 40) + 0.08f) * fall(r, 0.84f, 0.95f));
}

// A leaf that is torn off: used for petals and scraps, too.
Colour leaf(Vec2 p) {
    // Zero at both tips through the cosine, and fuller below: 0.33 at y = -0.5 but 0.26 at 0.5.
    const float width = 0.42f * std::cos(p.y * PI / 2) * (1 - p.y * 0.25f);
    const float vein = std::exp(-std::abs(p.x) * 40) * 0.25f;
    return veil(0.8f + 0.2f * std::abs(p.x) + vein, fall(std::abs(p.x), width - 0.05f, width));
}

Colour frost(Vec2 p) {
    const float sixth = PI / 3, r = glm::length(p);
    // fmod keeps the sign, so a full turn is added first. Each direction is then folded into a
    // sixth and mirrored at its middle: 50 and -50 degrees both become 10. One half arm with its
    // branches thus draws all six.
    float angle = std::fmod(std::atan2(p.y, p.x) + 2 * PI, sixth);
    angle = std::min(angle, sixth - angle);
    const Vec2 arm(r * std::cos(angle), r * std::sin(angle));
    float line = std::exp(-arm.y * 34);
    for (const float branch : {0.35f, 0.58f, 0.78f}) {
        const float along = arm.x - branch, off = std::abs(arm.y - along * 1.3f);
        if (along > 0 && along < 0.16f) line = std::max(line, std::exp(-off * 34));
    }
    return light(line * fall(r, 0.8f, 0.98f) + std::exp(-r * r * 20) * 0.4f);
}

// A circle of signs, as those who cast spells draw it.
Image rune_circle() {
    constexpr int EDGE = 256, SIGNS = 12, POINTS = 7;
    constexpr float MIDDLE = EDGE / 2.0f;
    // Angles start at the top and go clockwise. SVG counts y downwards, hence the minus: angle 0
    // with radius 96 gives "128.0 32.0".
    const auto at = [](float angle, float radius) {
        return fmt::format("{:.1f} {:.1f}", MIDDLE + std::sin(angle) * radius,
                           MIDDLE - std::cos(angle) * radius);
    };
    std::string lines, star;
    for (int i = 0; i < SIGNS; ++i) {
        const float a = 2 * PI * static_cast<float>(i) / SIGNS;
        const auto point = [&](float across, float radius) { return at(a + across, radius); };
        // The remainders of i switch single strokes about, so that no two neighbours look alike.
        lines += fmt::format("M{} L{} M{} L{} ", point(0, 96), point(0, 112), point(-0.06f, 108),
                             point(i % 3 == 0 ? 0.09f : 0, i % 2 ? 98.0f : 112.0f));
        lines += fmt::format("M{} L{} ", point(0.06f, i % 4 < 2 ? 98.0f : 110.0f), point(0, 104));
    }
    // Steps of 3 round 7 points visit 0, 3, 6, 2, 5, 1, 4 and, with the extra round of the loop, 0
    // again, which closes the star.
    for (int i = 0; i <= POINTS; ++i)
        star += (i ? " L" : "M") + at(2 * PI * static_cast<float>(i * 3 % POINTS) / POINTS, 88);
    const auto circle = [&](float radius) {
        return fmt::format("<circle cx=\"{0}\" cy=\"{0}\" r=\"{1}\"/>", MIDDLE, radius);
    };
    const std::string drawing = fmt::format(
        R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="{0}" height="{0}"><g fill="none"
 stroke="#ffffff" stroke-width="2.6" stroke-linecap="round">{1}{2}{3}{4}<path d="{5}"/>
<path d="{6}"/></g></svg>)svg",
        EDGE, circle(120), circle(89), circle(30), circle(36), lines, star);
    const auto drawn = draw_svg(drawing, 1);
    // If the drawing fails, a fresh image of the same size takes its place and the work goes on.
    Image image = drawn ? *drawn : Image(EDGE, EDGE);
    // Shrinking to 32 and stretching again is the blur: each small pixel is the mean of 8 by 8. It
    // has to be taken before the loop overwrites the image.
    const Image soft = image.resized(32, 32, Filter::average).resized(EDGE, EDGE, Filter::bilinear);
    for (int y = 0; y < EDGE; ++y)
        for (int x = 0; x < EDGE; ++x)
            image.set(x, y, light(image.at(x, y).a * 0.9f + soft.at(x, y).a * 0.55f));
    return image;
}

}  // namespace

std::map<std::string, Bytes> effect_pictures() {
    constexpr int SMALL = 64, USUAL = 128;
    std::map<std::string, Bytes> pictures;
    // The path is built just as Emit::sprite builds it, so a name here is the name to give there.
    const auto add = [&](const char* name, const Image& image) {
        pictures[fmt::format("tex/{}.png", name)] = encode_png(image, 6);
    };
    add("glow", paint(SMALL, glow));
    add("star", paint(SMALL, star));
    add("streak", paint(SMALL, streak));
    add("ring", paint(USUAL, ring));
    add("bolt", paint(USUAL, bolt));
    add("curtain", paint(USUAL, curtain));
    add("bubble", paint(SMALL, bubble));
    add("leaf", paint(SMALL, leaf));
    add("frost", paint(USUAL, frost));
    // Columns and rows of these two sheets must stay equal to the "sub" values in smoke and fire.
    add("puff", sheet(2, 2, USUAL, puff));
    add("flame", sheet(4, 2, USUAL, flame));
    add("runes", rune_circle());
    return pictures;
}

}  // namespace kv::sample
