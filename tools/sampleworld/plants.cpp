#include <fmt/format.h>

#include <numbers>

#include "sampleworld/chance.h"
#include "sampleworld/scenery.h"
#include "sampleworld/sculpture.h"

namespace kv::sample {
namespace {

using palette::of;
constexpr Stuff BARK = of(0x7A5E48, grains::WOOD), BIRCH_BARK = of(0xE4DFD2, grains::WOOD);
constexpr Stuff LEAVES = of(0x7FA356, grains::LEAVES), BIRCH_LEAVES = of(0xA9B95C, grains::LEAVES),
                NEEDLES = of(0x56835F, grains::LEAVES), AUTUMN = of(0xD1995A, grains::LEAVES);
constexpr Stuff ROCK = of(0xA39E98, grains::STONE);

struct Crown {
    Vec3 at;
    float size;
};

constexpr const char* SOFT = "soft";  // stops nobody

// Lumps of leaves, the upper ones lighter.
void add_leaves(Sculpture& shape, const std::vector<Crown>& crowns, const Stuff& colour,
                std::uint32_t seed) {
    shape.surface = SOFT;
    for (std::size_t i = 0; i < crowns.size(); ++i) {
        const auto& [at, size] = crowns[i];
        const float lit = 0.8f + 0.1f * at.y;
        shape.colour = colour * Colour{lit, lit, lit * 0.96f + 0.03f, 1};
        shape.lump(at, Vec3(size, size * 0.82f, size), 0.13f,
                   seed + static_cast<std::uint32_t>(i) * 17, 8);
    }
}

Model broad_tree(const Stuff& leaves, const Stuff& bark, float tall, float wide,
                 std::uint32_t seed) {
    Sculpture shape;
    shape.colour = bark;
    const Vec3 fork(0.08f, tall * 0.45f, 0.04f);
    shape.rod({0, -0.4f, 0}, fork, 0.17f * wide, 0.1f * wide, 6);
    std::vector<Crown> crowns{{{0, tall * 0.86f, 0}, wide * 0.72f}};
    for (int i = 0; i < 4; ++i) {
        const float turn = (static_cast<float>(i) + chance(seed, static_cast<std::uint32_t>(i))) *
                           std::numbers::pi_v<float> / 2;
        const Vec3 at(std::cos(turn) * wide * 0.55f,
                      tall * (0.6f + 0.12f * chance(static_cast<std::uint32_t>(i), seed)),
                      std::sin(turn) * wide * 0.55f);
        shape.rod(fork, at, 0.06f * wide, 0.03f * wide, 4);
        crowns.push_back(
            {at, wide * (0.5f + 0.12f * chance(seed + 3, static_cast<std::uint32_t>(i)))});
    }
    add_leaves(shape, crowns, leaves, seed);
    return modelled(shape);
}

Model pine(float tall, std::uint32_t seed) {
    Sculpture shape;
    shape.colour = BARK;
    shape.rod({0, -0.4f, 0}, {0, tall * 0.5f, 0}, 0.13f, 0.07f, 6);
    shape.surface = SOFT;
    constexpr int TIERS = 4;
    for (int i = 0; i < TIERS; ++i) {
        const float low = tall * (0.2f + 0.19f * static_cast<float>(i)),
                    wide = tall * 0.27f * (1 - 0.2f * static_cast<float>(i));
        const float lean = (chance(seed, static_cast<std::uint32_t>(i)) - 0.5f) * 0.1f,
                    lit = 0.86f + 0.07f * static_cast<float>(i);
        const Stuff tone = NEEDLES * Colour{lit, lit, lit, 1};
        shape.tube({{{lean, low + wide * 0.1f, 0}, Vec2(wide * 0.55f), tone.darkened(0.25f)},
                    {{lean, low, 0}, Vec2(wide), tone.darkened(0.08f)},
                    {{lean * 0.5f, low + tall * 0.17f, 0}, Vec2(wide * 0.5f), tone},
                    {{0, low + tall * 0.3f, 0}, Vec2(0.02f), tone.lightened(0.06f)}},
                   7);
    }
    return modelled(shape);
}

Model bush(const Stuff& colour, std::uint32_t seed, bool flowers) {
    Sculpture shape;
    add_leaves(
        shape,
        {{{0, 0.2f, 0}, 0.34f}, {{0.28f, 0.13f, 0.1f}, 0.25f}, {{-0.2f, 0.12f, 0.2f}, 0.24f}},
        colour, seed);
    if (flowers)
        for (std::uint32_t i = 0; i < 9; ++i) {
            const float turn = chance(i, seed) * 6.28f;
            shape.colour = i % 2 == 0 ? Colour::hex(0xF3D9E2) : Colour::hex(0xE39AAE);
            shape.lump(
                {std::cos(turn) * 0.27f, 0.26f + chance(seed, i) * 0.16f, std::sin(turn) * 0.27f},
                Vec3(0.045f), 0, 0, 4);
        }
    return modelled(shape);
}

Model rock(Vec3 half, std::uint32_t seed, bool mossy) {
    Sculpture shape;
    shape.colour = ROCK;
    shape.lump({0, half.y * 0.35f, 0}, half, 0.2f, seed, 7);
    shape.lump({half.x * 0.8f, half.y * 0.1f, half.z * 0.5f}, half * 0.5f, 0.22f, seed + 1, 6);
    if (mossy) {
        shape.colour = palette::MOSS;
        shape.lump({-half.x * 0.1f, half.y * 0.72f, 0}, half * Vec3(0.72f, 0.6f, 0.72f), 0.12f,
                   seed + 2, 7);
    }
    shape.facet();
    return modelled(shape);
}

// Blades or stalks that stand apart.
Model tuft(int count, float tall, float spread, const Stuff& low, const Stuff& high,
           const Stuff& tip) {
    Sculpture shape;
    shape.surface = SOFT;
    for (int i = 0; i < count; ++i) {
        const auto n = static_cast<std::uint32_t>(i);
        const Vec3 foot((chance(n, 1) - 0.5f) * spread, -0.1f, (chance(n, 2) - 0.5f) * spread);
        const Vec3 end =
            foot + Vec3((chance(n, 3) - 0.5f) * 0.2f, tall * (0.7f + 0.3f * chance(n, 4)) + 0.1f,
                        (chance(n, 5) - 0.5f) * 0.2f);
        shape.tube({{foot, Vec2(0.018f), low}, {end, Vec2(0.006f), high}}, 3);
        shape.colour = tip;
        shape.lump(end, Vec3(0.025f, 0.05f, 0.025f), 0, 0, 4);
    }
    return modelled(shape);
}

Model stump() {
    Sculpture shape;
    shape.tube({{{0, -0.2f, 0}, Vec2(0.3f), BARK},
                {{0, 0.05f, 0}, Vec2(0.22f), BARK},
                {{0, 0.26f, 0}, Vec2(0.2f), BARK},
                {{0, 0.26f, 0}, Vec2(0.17f), palette::PALE_PLANK}},
               8);
    shape.facet();
    return modelled(shape);
}

}  // namespace

std::vector<Scenery> plants() {
    return {{"tree_oak_1", broad_tree(LEAVES, BARK, 2.5f, 1.25f, 5)},
            {"tree_oak_2", broad_tree(LEAVES.mixed(NEEDLES, 0.35f), BARK, 3.1f, 1.5f, 23)},
            {"tree_amber", broad_tree(AUTUMN, BARK, 2.4f, 1.15f, 41)},
            {"tree_birch", broad_tree(BIRCH_LEAVES, BIRCH_BARK, 2.9f, 0.85f, 59)},
            {"tree_pine_1", pine(3.4f, 3)},
            {"tree_pine_2", pine(2.5f, 9)},
            {"bush_1", bush(LEAVES, 7, false)},
            {"bush_2", bush(LEAVES.mixed(NEEDLES, 0.5f), 13, true)},
            {"reeds", tuft(14, 0.75f, 0.7f, Colour::hex(0x7E9350), Colour::hex(0xB6B36B),
                           Colour::hex(0x8A6244))},
            {"flowers_blue", tuft(12, 0.24f, 0.7f, Colour::hex(0x7E9B57), Colour::hex(0x93AE68),
                                  Colour::hex(0x8FA2DA))},
            {"flowers_gold", tuft(12, 0.22f, 0.7f, Colour::hex(0x7E9B57), Colour::hex(0x93AE68),
                                  Colour::hex(0xF1CB62))},
            {"heather", bush(of(0xCBA6D0, grains::LEAVES), 19, true)},
            {"rock_1", rock({0.55f, 0.45f, 0.5f}, 3, false)},
            {"rock_2", rock({1.1f, 0.9f, 0.9f}, 11, true)},
            {"rock_3", rock({1.5f, 2.1f, 1.3f}, 29, true)},
            {"stump", stump()}};
}

}  // namespace kv::sample
