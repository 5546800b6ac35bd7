/*
 * Builds the small objects that stand about in the sample world, from lamps to boats and tents.
 * Each function fills a Sculpture with simple shapes and hands it to modelled(). The colour,
 * surface and place of a Sculpture hold for the shapes added after them, so the order of lines
 * matters; the rings of a tube bring their own colours. Heights run along y, and much begins below
 * 0 to stay rooted in uneven ground or in water. Variation comes from chance() with a loop index.
 * At the end things() gives each model its name.
 */
#include <numbers>

#include "sampleworld/chance.h"
#include "sampleworld/scenery.h"
#include "sampleworld/sculpture.h"

namespace kv::sample {
namespace {

using namespace palette;

Model lamp() {
    Sculpture shape;
    shape.colour = DARK_STONE;
    // The foot starts 0.3 below the place of the lamp, so that a slope does not lay its underside
    // bare.
    shape.box({-0.11f, -0.3f, -0.11f}, {0.11f, 0.14f, 0.11f}, {0.7f, 0.7f});
    shape.colour = IRON;
    shape.rod({0, 0.1f, 0}, {0, 1.25f, 0}, 0.035f, 0.025f, 6);
    shape.box({-0.02f, 1.22f, 0}, {0.02f, 1.26f, 0.26f});
    shape.surface = "glow";
    shape.colour = PANE;
    shape.box({-0.07f, 0.98f, 0.15f}, {0.07f, 1.15f, 0.29f}, {1.15f, 1.15f});
    // Back to paint before the roof and the tray are added, or they would glow like the pane. Both
    // are centred on the pane at z 0.22, not on the post.
    shape.surface = "paint";
    shape.colour = IRON;
    shape.tube({{{0, 1.15f, 0.22f}, Vec2(0.13f), IRON}, {{0, 1.24f, 0.22f}, Vec2(0.02f), IRON}}, 4);
    shape.box({-0.08f, 0.95f, 0.14f}, {0.08f, 0.98f, 0.3f});
    return modelled(shape);
}

Model well() {
    Sculpture shape;
    // This scales all that follows, so the numbers below are larger than the finished well: the
    // ridge of the roof at 1.7 ends up at 1.19.
    shape.place.basis *= 0.7f;
    // Rings are joined in the order given. Two at the same height make a flat step, here the lip
    // from 0.58 to 0.62 and the rim from 0.62 in to 0.45; the last one goes back down to 0.2 and
    // is the water.
    shape.tube({{{0, -0.4f, 0}, Vec2(0.62f), STONE},
                {{0, 0.42f, 0}, Vec2(0.58f), STONE},
                {{0, 0.42f, 0}, Vec2(0.62f), DARK_STONE},
                {{0, 0.5f, 0}, Vec2(0.62f), DARK_STONE},
                {{0, 0.5f, 0}, Vec2(0.45f), DARK_STONE},
                {{0, 0.2f, 0}, Vec2(0.45f), TEAL}},
               10);
    shape.colour = TIMBER;
    for (const float x : {-0.55f, 0.55f})
        shape.box({x - 0.05f, 0, -0.05f}, {x + 0.05f, 1.35f, 0.05f});
    shape.rod({-0.6f, 1.0f, 0}, {0.6f, 1.0f, 0}, 0.05f, 0.05f);
    shape.colour = TILE;
    // The sign turns both x and z, which is half a turn around the well and not a reflection. So
    // the corners of both halves of the roof run the same way round, and both boards face
    // outwards.
    for (const float side : {1.0f, -1.0f})
        shape.board({{-0.75f * side, 1.25f, 0.55f * side},
                     {0.75f * side, 1.25f, 0.55f * side},
                     {0.75f * side, 1.7f, 0},
                     {-0.75f * side, 1.7f, 0}},
                    0.05f);
    shape.colour = PLANK;
    shape.rod({0.1f, 0.62f, 0}, {0.1f, 0.82f, 0}, 0.09f, 0.11f, 8);
    return modelled(shape);
}

// The bell that the flood brought back, above a basin in the middle of the square.
Model memorial() {
    constexpr Colour BRONZE = Colour::hex(0x9A7440), PATINA = Colour::hex(0x6FA08C);
    Sculpture shape;
    // The rings climb the outside in steps, cross the rim at 0.41 and go down inside to the water
    // at 0.3. Each change of colour has two rings at almost the same place, so that the tones meet
    // at an edge and do not blend over a whole side.
    shape.tube({{{0, -0.3f, 0}, Vec2(1.3f), DARK_STONE},
                {{0, 0.07f, 0}, Vec2(1.28f), DARK_STONE},
                {{0, 0.07f, 0}, Vec2(1.27f), STONE},
                {{0, 0.08f, 0}, Vec2(1.05f), STONE},
                {{0, 0.34f, 0}, Vec2(1.0f), STONE},
                {{0, 0.34f, 0}, Vec2(1.05f), PALE_STONE},
                {{0, 0.41f, 0}, Vec2(1.05f), PALE_STONE},
                {{0, 0.41f, 0}, Vec2(0.86f), PALE_STONE},
                {{0, 0.3f, 0}, Vec2(0.85f), DARK_STONE},
                {{0, 0.3f, 0}, Vec2(0.84f), Colour::hex(0x4F8FA0)}},
               16);
    // The pedestal starts at 0.2, under the water at 0.3, so no gap shows around its foot.
    shape.tube({{{0, 0.2f, 0}, Vec2(0.3f), STONE},
                {{0, 0.75f, 0}, Vec2(0.24f), STONE},
                {{0, 0.75f, 0}, Vec2(0.32f), PALE_STONE},
                {{0, 0.84f, 0}, Vec2(0.32f), PALE_STONE}},
               8);
    shape.colour = STONE;
    // One sign serves two axes: the pillars stand apart along x, while the mouths point along z,
    // between them.
    for (const float side : {-1.0f, 1.0f}) {
        shape.box({side * 0.3f - 0.06f, 0.84f, -0.09f}, {side * 0.3f + 0.06f, 1.72f, 0.09f});
        // Water runs from a mouth on each side.
        shape.rod({0, 0.62f, side * 0.24f}, {0, 0.6f, side * 0.38f}, 0.05f, 0.04f);
    }
    shape.colour = PALE_STONE;
    shape.box({-0.46f, 1.72f, -0.13f}, {0.46f, 1.84f, 0.13f});
    shape.ridge({-0.4f, 1.84f, -0.12f}, {0.4f, 2.02f, 0.12f});
    // This tube runs from the top downwards, from the underside of the beam at 1.72 to the lip at
    // 1.16. The last ring lies slightly higher and further in, and closes the mouth of the bell
    // with dark iron.
    shape.tube({{{0, 1.72f, 0}, Vec2(0.03f), IRON},
                {{0, 1.62f, 0}, Vec2(0.05f), BRONZE},
                {{0, 1.56f, 0}, Vec2(0.13f), PATINA},
                {{0, 1.34f, 0}, Vec2(0.16f), BRONZE},
                {{0, 1.2f, 0}, Vec2(0.22f), PATINA},
                {{0, 1.16f, 0}, Vec2(0.23f), BRONZE},
                {{0, 1.17f, 0}, Vec2(0.19f), IRON}},
               14);
    // Nothing after this sets the surface back, so whatever is not to glow has to be added above.
    shape.surface = "glow";
    shape.colour = AMBER;
    shape.lump({0, 0.95f, 0}, {0.09f, 0.12f, 0.09f}, 0.05f, 1, 8);
    return modelled(shape);
}

// A table under a striped awning.
void add_stall(Sculpture& shape, const Stuff& stripe) {
    shape.colour = PLANK;
    for (int i = 0; i < 5; ++i) {
        // Five crates, 0.34 apart and 0.33 wide, leave dark joints of 0.01 between them and carry
        // the table top, which starts at 0.27 where they end.
        const float x = -0.85f + static_cast<float>(i) * 0.34f;
        shape.box({x + 0.005f, 0.02f, -0.1f}, {x + 0.335f, 0.27f, 0.4f});
    }
    shape.colour = PALE_PLANK;
    shape.box({-0.9f, 0.27f, -0.14f}, {0.9f, 0.3f, 0.44f});
    shape.colour = TIMBER;
    // The posts follow the slope of the awning, which is about 0.97 high above the front pair and
    // 1.26 above the back pair. Whoever changes the slope has to change 0.98 and 1.25 too.
    for (const float x : {-0.85f, 0.85f}) {
        shape.box({x - 0.025f, -0.2f, 0.39f}, {x + 0.025f, 0.98f, 0.44f});
        shape.box({x - 0.025f, -0.2f, -0.59f}, {x + 0.025f, 1.25f, -0.54f});
    }
    // Eight strips of 0.24 reach from -0.96 to 0.96. Each has a sloping board and a short one that
    // hangs down in front; the latter ends at 0.91, just above the lower edge of the slope at 0.9,
    // so no slit opens between them.
    for (int i = 0; i < 8; ++i) {
        const float x = -0.96f + static_cast<float>(i) * 0.24f;
        shape.colour = i % 2 == 0 ? stripe : CLOTH;
        shape.board({{x, 0.9f, 0.66f},
                     {x + 0.24f, 0.9f, 0.66f},
                     {x + 0.24f, 1.29f, -0.66f},
                     {x, 1.29f, -0.66f}},
                    0.015f);
        shape.board({{x, 0.81f, 0.67f},
                     {x + 0.24f, 0.81f, 0.67f},
                     {x + 0.24f, 0.91f, 0.67f},
                     {x, 0.91f, 0.67f}},
                    0.01f);
    }
}

// This must equal the upper side of the table top in add_stall(), or the goods of the potter and
// the draper would float or sink.
constexpr float TABLE = 0.3f;  // how high that of a stall is

Model stall(const Stuff& stripe, const Stuff& goods) {
    Sculpture shape;
    add_stall(shape, stripe);
    constexpr std::uint32_t ROW = 11;
    // Two rows of eleven: the remainder is the place in the row, and the first eleven lie at z
    // 0.04. Number 13, for example, is third in the second row, at x -0.468 and z 0.26. Each third
    // piece tends to amber, the others to moss, by differing amounts.
    for (std::uint32_t i = 0; i < 2 * ROW; ++i) {
        shape.colour = goods.mixed(i % 3 == 0 ? AMBER : MOSS, chance(i) * 0.5f);
        shape.lump({-0.78f + static_cast<float>(i % ROW) * 0.156f, 0.33f, i < ROW ? 0.04f : 0.26f},
                   Vec3(0.066f), 0.08f, i, 5);
    }
    return modelled(shape);
}

constexpr Stuff CLAY = Colour::hex(0xB87550), GLAZED = Colour::hex(0x5F8A94),
                CREAMY = Colour::hex(0xD9C7A3);

void add_jug(Sculpture& shape, Vec3 at, float size, const Stuff& colour) {
    const auto ring = [&](float height, float half, const Stuff& look) {
        return Ring{at + Vec3(0, height * size, 0), Vec2(half * size), look};
    };
    shape.tube({ring(0, 0.3f, colour), ring(0.4f, 0.5f, colour), ring(0.8f, 0.22f, colour),
                ring(1, 0.3f, colour.lightened(0.15f)), ring(0.9f, 0.18f, colour.darkened(0.5f))},
               7);
}

Model pottery_stall() {
    Sculpture shape;
    add_stall(shape, SLATE);
    const Stuff looks[]{CLAY, GLAZED, CREAMY};
    // Jugs alternate between two rows, which leaves 0.304 between neighbours in a row instead of
    // 0.152; the larger ones would otherwise cut into each other. Three glazes over two rows
    // repeat only after six jugs.
    for (std::uint32_t i = 0; i < 11; ++i)
        add_jug(shape, {-0.76f + 0.152f * static_cast<float>(i), TABLE, i % 2 == 0 ? 0.02f : 0.26f},
                0.12f + 0.09f * chance(i, 91), looks[i % 3]);
    return modelled(shape);
}

// Rolls of cloth, and some of it hangs where it catches the light.
Model draper_stall() {
    Sculpture shape;
    add_stall(shape, TEAL);
    const Stuff looks[]{TILE, GLAZED, AMBER, MOSS.lightened(0.2f), CLOTH, TEAL};
    for (std::uint32_t i = 0; i < 9; ++i) {
        const float x = -0.72f + 0.18f * static_cast<float>(i);
        shape.colour = looks[i % 6];
        // With a radius of 0.06 at 0.055 above the table, a roll sinks in by 0.005 and does not
        // seem to hover.
        shape.rod({x, TABLE + 0.055f, -0.06f}, {x, TABLE + 0.055f, 0.38f}, 0.06f, 0.06f, 7);
        // Rolls 0, 4 and 8 get a second one, higher and 0.09 aside, which is half the distance
        // between rolls. Its colour is three places further in the list of six, so it never has
        // that of the roll below.
        if (i % 4 != 0) continue;
        shape.colour = looks[(i + 3) % 6];
        shape.rod({x + 0.09f, TABLE + 0.15f, -0.04f}, {x + 0.09f, TABLE + 0.15f, 0.36f}, 0.055f,
                  0.055f, 7);
    }
    shape.surface = SOFT;
    // The hanging cloths take colours 0, 2 and 4 of the six; a fourth cloth would reach past the
    // end of the list.
    for (int i = 0; i < 3; ++i) {
        const float x = -0.74f + 0.5f * static_cast<float>(i);
        shape.colour = looks[i * 2];
        shape.board({{x, 0.5f, -0.52f},
                     {x + 0.42f, 0.5f, -0.5f},
                     {x + 0.42f, 1.18f, -0.53f},
                     {x, 1.18f, -0.53f}},
                    0.012f);
    }
    return modelled(shape);
}

// What a potter has brought along, on a blanket.
Model pottery() {
    Sculpture shape;
    shape.surface = SOFT;
    shape.colour = TILE.mixed(CLOTH, 0.25f);
    shape.box({-0.5f, -0.1f, -0.36f}, {0.5f, 0.015f, 0.36f});
    const Stuff looks[]{CLAY, CREAMY, GLAZED};
    // Two rows of four, standing on the upper side of the blanket at 0.015. Number 5 is second in
    // the second row, at x -0.12 and z 0.14.
    for (std::uint32_t i = 0; i < 8; ++i)
        add_jug(shape, {-0.36f + 0.24f * static_cast<float>(i % 4), 0.015f, i < 4 ? -0.17f : 0.14f},
                0.13f + 0.12f * chance(i, 92), looks[i % 3]);
    return modelled(shape);
}

// Of grain, one open.
Model sacks() {
    Sculpture shape;
    const Stuff sack = Colour::hex(0xC4AE86);
    for (std::uint32_t i = 0; i < 3; ++i) {
        // 2.1 is about a third of a circle in radians. At 0.15 from the middle the sacks are some
        // 0.26 apart but up to 0.29 wide, so they lean into one another.
        const float turn = 2.1f * static_cast<float>(i);
        const Vec3 at = Vec3(std::cos(turn), 0, std::sin(turn)) * 0.15f;
        const Stuff tone = sack.darkened(0.12f * chance(i, 93));
        const auto ring = [&](float height, float half, const Stuff& look) {
            return Ring{at + Vec3(0, height, 0), Vec2(half), look};
        };
        // The first sack ends in a low heap of straw colour; the others are drawn in to 0.03 at
        // the neck and widen again above it, as if tied. Either way there are five rings.
        shape.tube({ring(-0.02f, 0.11f, tone), ring(0.1f, 0.145f, tone), ring(0.22f, 0.11f, tone),
                    i == 0 ? ring(0.24f, 0.1f, STRAW) : ring(0.27f, 0.03f, tone),
                    i == 0 ? ring(0.26f, 0.03f, STRAW) : ring(0.33f, 0.06f, tone)},
                   8);
    }
    return modelled(shape);
}

// Of fruit and bread.
Model baskets() {
    Sculpture shape;
    // Counted on through both baskets, so that the second one, with 5 to 9, does not repeat the
    // fruit of the first.
    std::uint32_t seed = 0;
    for (const auto& [x, z, fruit] : {std::tuple{-0.17f, 0.0f, TILE}, {0.16f, 0.08f, AMBER}}) {
        shape.tube({{{x, 0, z}, Vec2(0.1f), PLANK},
                    {{x, 0.13f, z}, Vec2(0.145f), PALE_PLANK},
                    {{x, 0.13f, z}, Vec2(0.12f), TIMBER},
                    {{x, 0.08f, z}, Vec2(0.1f), TIMBER}},
                   9);
        for (int i = 0; i < 5; ++i, ++seed) {
            // The first fruit lies higher, on top in the middle. The others go around it in steps
            // of about a fifth of a circle, and the place at angle 0 stays free.
            const float turn = 1.25f * static_cast<float>(i), out = i == 0 ? 0 : 0.065f;
            shape.colour = fruit.mixed(MOSS, 0.4f * chance(seed, 94));
            shape.lump(
                {x + std::cos(turn) * out, i == 0 ? 0.165f : 0.13f, z + std::sin(turn) * out},
                Vec3(0.045f), 0.05f, seed, 5);
        }
    }
    return modelled(shape);
}

// People dance around it when the harvest is in, and leave its ribbons to the wind.
Model harvest_pole() {
    constexpr float TOP = 2.7f;
    const Stuff ribbons[]{TILE, CLOTH, AMBER, TEAL.lightened(0.15f)};
    Sculpture shape;
    shape.tube({{{0, -0.3f, 0}, Vec2(0.5f), DARK_STONE},
                {{0, 0.08f, 0}, Vec2(0.46f), STONE},
                {{0, 0.1f, 0}, Vec2(0.4f), PALE_STONE}},
               9);
    constexpr int BANDS = 9;
    for (int i = 0; i < BANDS; ++i) {
        // Nine equal bands of about 0.289 fill the pole from the top of its foot at 0.1 up to TOP.
        // As their number is odd, the lowest and the highest are both of cloth.
        const float low = 0.1f + (TOP - 0.1f) * static_cast<float>(i) / BANDS,
                    high = low + (TOP - 0.1f) / BANDS;
        shape.colour = i % 2 == 0 ? CLOTH : TILE;
        shape.rod({0, low, 0}, {0, high, 0}, 0.05f, 0.05f, 7);
    }
    shape.surface = SOFT;
    shape.colour = STRAW;
    shape.lump({0, TOP + 0.08f, 0}, {0.1f, 0.2f, 0.1f}, 0.1f, 7, 7);
    constexpr int SPRAYS = 12;
    for (int i = 0; i < SPRAYS; ++i) {  // a wreath, and what hangs from it
        const float turn = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / SPRAYS;
        const Vec3 out(std::cos(turn), 0, std::sin(turn)),
            at = out * 0.34f + Vec3(0, TOP - 0.3f, 0);
        shape.colour = i % 3 == 0 ? AMBER : MOSS;
        shape.lump(at, Vec3(0.085f, 0.06f, 0.085f), 0.15f, static_cast<std::uint32_t>(i), 5);
        // Only each second spray carries a ribbon, six in all, and i / 2 counts them: their
        // colours are 0, 1, 2, 3, 0, 1.
        if (i % 2 != 0) continue;
        const float low = 0.95f + 0.5f * chance(static_cast<std::uint32_t>(i), 95);
        shape.colour = ribbons[i / 2 % 4];
        // The ribbon starts at the wreath, 0.34 from the pole, swings out to 0.5 halfway down and
        // ends at 0.44. With its end at 1.2, the middle is at 1.8.
        shape.leaf(at, at + out * 0.16f - Vec3(0, (TOP - 0.3f - low) * 0.5f, 0),
                   Vec3(0, low, 0) + out * 0.44f, 0.07f, ribbons[i / 2 % 4]);
    }
    return modelled(shape);
}

Model barrel() {
    Sculpture shape;
    // Pairs of rings at one height make the edges of the hoops, which stand out 0.004 from the
    // staves. At the top the tube turns inwards and 0.015 down, so the lid lies inside the rim.
    shape.tube({{{0, 0, 0}, Vec2(0.1f), PLANK},
                {{0, 0.05f, 0}, Vec2(0.115f), PLANK},
                {{0, 0.05f, 0}, Vec2(0.119f), IRON},
                {{0, 0.075f, 0}, Vec2(0.122f), IRON},
                {{0, 0.075f, 0}, Vec2(0.12f), PLANK},
                {{0, 0.225f, 0}, Vec2(0.12f), PLANK},
                {{0, 0.225f, 0}, Vec2(0.122f), IRON},
                {{0, 0.25f, 0}, Vec2(0.119f), IRON},
                {{0, 0.25f, 0}, Vec2(0.115f), PLANK},
                {{0, 0.3f, 0}, Vec2(0.1f), PLANK},
                {{0, 0.3f, 0}, Vec2(0.085f), PLANK},
                {{0, 0.285f, 0}, Vec2(0.085f), TIMBER}},
               10);
    return modelled(shape);
}

Model crate() {
    constexpr float HALF = 0.14f, HIGH = 0.26f;
    Sculpture shape;
    shape.colour = PALE_PLANK;
    shape.box({-HALF, 0, -HALF}, {HALF, HIGH, HALF});
    shape.colour = PLANK;
    // Corner posts stand out by 0.018 and the frames below by 0.012, both from the walls of the
    // box. The differing depths keep faces from sharing a plane, where they would flicker.
    for (const float x : {-HALF, HALF})
        for (const float z : {-HALF, HALF})
            shape.box({x - 0.018f, -0.01f, z - 0.018f}, {x + 0.018f, HIGH, z + 0.018f});
    for (const float y : {0.0f, HIGH - 0.03f})
        shape.box({-HALF - 0.012f, y, -HALF - 0.012f}, {HALF + 0.012f, y + 0.042f, HALF + 0.012f});
    return modelled(shape);
}

Model fence() {
    Sculpture shape;
    for (int i = 0; i < 3; ++i) {
        const float x = -0.9f + static_cast<float>(i) * 0.9f;
        shape.colour = TIMBER;
        shape.box({x - 0.03f, -0.4f, -0.03f}, {x + 0.03f, 0.34f, 0.03f}, {0.7f, 0.7f});
    }
    shape.colour = PLANK;
    // The rails reach 0.1 past the outer posts, to exactly -1 and 1, so that fences placed two
    // apart join without a gap.
    for (const float y : {0.1f, 0.23f}) shape.box({-1, y, 0.02f}, {1, y + 0.05f, 0.04f});
    return modelled(shape);
}

Model bench() {
    Sculpture shape;
    shape.colour = PLANK;
    shape.box({-0.5f, 0.17f, -0.1f}, {0.5f, 0.21f, 0.12f});
    shape.colour = STONE;
    // The legs end at 0.17, where the seat begins, and go 0.1 into the ground.
    for (const float x : {-0.38f, 0.38f})
        shape.box({x - 0.06f, -0.1f, -0.09f}, {x + 0.06f, 0.17f, 0.11f});
    return modelled(shape);
}

// Planks across a way, each of its own tone.
void add_planks(Sculpture& shape, float half, float top, float from, float to, std::uint32_t seed) {
    constexpr float WIDE = 0.21f;
    // The number of planks is rounded first and their width then fitted, so that they end exactly
    // at the end of the way: 5 units give 23.8, so 24 planks of about 0.208. A way shorter than
    // half a plank gets none.
    const int count = static_cast<int>(std::lround((to - from) / WIDE));
    const float step = (to - from) / static_cast<float>(count);
    for (int i = 0; i < count; ++i) {
        const auto n = static_cast<std::uint32_t>(i);
        // The tone uses the seed itself and the overhang the next number, so a caller who wants
        // different planks should stay at least two away from another's seed.
        const float z = from + static_cast<float>(i) * step, tone = 0.84f + 0.2f * chance(n, seed),
                    out = half + 0.03f * chance(n, seed + 1);
        shape.colour = PALE_PLANK * Colour{tone, tone, tone, 1};
        shape.box({-out, top - 0.06f, z + 0.006f}, {out, top, z + step - 0.006f});
    }
}

// With a rope around its head.
void add_pile(Sculpture& shape, Vec3 top) {
    shape.colour = TIMBER;
    // The foot is at -5 in the model, however high the head is, to reach the ground under water.
    // The rope below is slightly thicker than the pile and so shows all around it.
    shape.rod({top.x, -5, top.z}, top, 0.07f, 0.06f, 7);
    shape.colour = STRAW.lightened(0.3f);
    shape.rod(top - Vec3(0, 0.11f, 0), top - Vec3(0, 0.06f, 0), 0.072f, 0.072f, 7);
}

// Five long, on piles.
Model pier() {
    Sculpture shape;
    add_planks(shape, 0.93f, 0, -2.5f, 2.5f, 0);
    // Nobody sinks in between the planks.
    shape.colour = TIMBER;
    shape.box({-0.8f, -0.12f, -2.5f}, {0.8f, -0.015f, 2.5f});
    // Piles stand 2.5 apart along z, also from one pier to the next: 5 further on, the one at -1.9
    // comes to 3.1, which is 2.5 after 0.6.
    for (const float x : {-0.87f, 0.87f})
        for (const float z : {-1.9f, 0.6f}) add_pile(shape, {x, 0.24f, z});
    return modelled(shape);
}

// Where tall ships land: stairs lead down from it along -z, to a pier that begins at its place.
Model landing() {
    constexpr int STEPS = 30;
    // Thirty steps rise to 3.0, while the deck is at 3.01. The last step reaches 0.02 under the
    // deck, and that hundredth keeps the two surfaces from flickering.
    constexpr float RISE = 0.1f, TREAD = 0.14f, TOP = STEPS * RISE + 0.01f, FOOT = -STEPS * TREAD,
                    END = 4.4f, SIDE = 1.68f;
    Sculpture shape;
    for (int i = 0; i < STEPS; ++i) {
        // Steps are built from the foot at z -4.2 upwards. Each is one rise high and runs 0.02
        // into the next, which closes the joint between them.
        const float y = RISE * static_cast<float>(i + 1), z = FOOT + TREAD * static_cast<float>(i),
                    tone = 0.84f + 0.2f * chance(static_cast<std::uint32_t>(i), 5);
        shape.colour = PALE_PLANK * Colour{tone, tone, tone, 1};
        shape.box({-0.95f, y - RISE, z}, {0.95f, y, z + TREAD + 0.02f});
    }
    add_planks(shape, 1.8f, TOP, 0, END, 7);
    shape.colour = TIMBER;
    shape.box({-1.7f, TOP - 0.3f, 0.05f}, {1.7f, TOP - 0.015f, END - 0.05f});
    // Piles with ropes to hold on to.
    constexpr int SPANS = 4;
    constexpr float SPAN = (END - 0.3f) / SPANS, ROPE = 0.21f;
    for (const float x : {-SIDE, SIDE})
        for (int i = 0; i <= SPANS; ++i) {
            const float z = 0.15f + SPAN * static_cast<float>(i);
            add_pile(shape, {x, TOP + 0.3f, z});
            // Five piles have four ropes between them, so the last pile starts none.
            if (i == SPANS) continue;
            shape.colour = STRAW;
            const auto at = [&](float share) {
                // The rope hangs in a parabola that is 0 at both piles and deepest in the middle,
                // by 0.26 / 4 = 0.065. Four straight rods follow it, and it is tied at 0.21,
                // within the band around each pile.
                return Vec3(x, TOP + ROPE - 0.26f * share * (1 - share), z + SPAN * share);
            };
            for (const float share : {0.0f, 0.25f, 0.5f, 0.75f})
                shape.rod(at(share), at(share + 0.25f), 0.011f, 0.011f, 5);
        }
    return modelled(shape);
}

// The stone edge of the harbour: what lies behind it is along +z.
Model quay() {
    Sculpture shape;
    shape.colour = DARK_STONE;  // in the joints
    // This block stays slightly behind the stones on all visible sides, 0.03 below their tops, so
    // that it shows only through the joints.
    shape.box({-2.5f, -6, -0.98f}, {2.5f, 0.02f, 1.06f});
    for (int i = 0; i < 5; ++i)
        for (int row = 0; row < 3; ++row) {
            const auto n = static_cast<std::uint32_t>(i * 3 + row);
            // Each course starts 0.55 below the last and its stones are 0.54 high, which leaves a
            // joint of 0.01. The lowest course goes down to -6 instead, and the top one juts out
            // 0.06 at +z.
            const float x = -2.5f + static_cast<float>(i), tone = 0.92f + 0.14f * chance(n),
                        y = 0.05f - static_cast<float>(row) * 0.55f;
            shape.colour = (row == 0 ? STONE : DARK_STONE) * Colour{tone, tone, tone, 1};
            shape.box({x + 0.01f, row == 2 ? -6 : y - 0.54f, -1},
                      {x + 0.99f, y, 1.15f - (row == 0 ? 0 : 0.06f)});
        }
    shape.colour = IRON;
    for (const float x : {-1.5f, 1.5f})
        shape.rod({x, 0, 0.85f}, {x, 0.24f, 0.85f}, 0.06f, 0.09f, 7);
    return modelled(shape);
}

// Down from a quay into the sea, along +z, so that swimmers get out again.
Model sea_stairs() {
    constexpr int STEPS = 18;
    constexpr float RISE = 0.1f, TREAD = 0.15f, HALF = 0.8f;
    Sculpture shape;
    for (int i = 0; i < STEPS; ++i) {
        // Every step is a solid block down to -6, so no gap opens beneath the stairs. The first is
        // level with the place of the model, and the last, number 17, has its top at -1.7.
        const float top = -RISE * static_cast<float>(i), z = TREAD * static_cast<float>(i),
                    tone = 0.88f + 0.14f * chance(static_cast<std::uint32_t>(i), 9);
        shape.colour = PALE_STONE * Colour{tone, tone, tone, 1};
        shape.box({-HALF, -6, z}, {HALF, top, z + TREAD});
    }
    // Seen from the quay, too, which hides the steps.
    for (const float x : {-HALF, HALF}) add_pile(shape, {x, 0.4f, 0.12f});
    return modelled(shape);
}

// Over eleven units of water, its way along x.
Model bridge() {
    constexpr int PARTS = 12;
    constexpr float HALF = 6.6f, WIDE = 1.05f;
    // The way is 0.12 high at both ends and 1.12 in the middle. Twelve flat boards of 1.1 follow
    // the curve; neighbours ask for the height at the same x and therefore meet.
    const auto arch = [](float x) { return 0.12f + 1.0f * (1 - x * x / (HALF * HALF)); };
    Sculpture shape;
    for (int i = 0; i < PARTS; ++i) {
        const float a = -HALF + static_cast<float>(i) * 2 * HALF / PARTS, b = a + 2 * HALF / PARTS,
                    tone = 0.94f + 0.12f * chance(static_cast<std::uint32_t>(i));
        // Neighbouring boards overlap where the curve bends. Every second one is slightly
        // narrower, so that their sides do not lie in one plane and flicker; the parapet does the
        // same with half.
        const float wide = i % 2 == 0 ? WIDE : WIDE - 0.01f;
        shape.colour = STONE * Colour{tone, tone, tone, 1};
        shape.board(
            {{a, arch(a), wide}, {b, arch(b), wide}, {b, arch(b), -wide}, {a, arch(a), -wide}},
            0.42f);
        for (const float side : {-1.0f, 1.0f}) {
            shape.colour = DARK_STONE;
            // On both sides of the way near has the greater z: 1.17 and 0.93 on one, -0.93 and
            // -1.17 on the other. That keeps the corners in the same order as those of the way.
            const float half = i % 2 == 0 ? 0.12f : 0.11f, near = side * WIDE + half,
                        far = side * WIDE - half;
            shape.board({{a, arch(a) + 0.42f, near},
                         {b, arch(b) + 0.42f, near},
                         {b, arch(b) + 0.42f, far},
                         {a, arch(a) + 0.42f, far}},
                        0.5f);
        }
    }
    // The supports stop 0.2 below the curve, so they do not break through the way: at 2.2 the
    // curve is about 1.01 high and the support about 0.81.
    for (const float x : {-2.2f, 2.2f}) {
        shape.colour = STONE;
        shape.box({x - 0.45f, -6, -1.16f}, {x + 0.45f, arch(x) - 0.2f, 1.16f}, {0.8f, 0.95f});
    }
    for (const float x : {-HALF, HALF})
        for (const float z : {-WIDE, WIDE}) {
            shape.colour = DARK_STONE;
            shape.box({x - 0.2f, -1.5f, z - 0.2f}, {x + 0.2f, 0.75f, z + 0.2f});
            shape.colour = AMBER;
            shape.lump({x, 0.84f, z}, Vec3(0.13f), 0, 0);
        }
    return modelled(shape);
}

Model boat(const Stuff& paint, bool sail) {
    Sculpture shape;
    // A rib is a ring across the boat at x; half sets its breadth and low, despite its name, lifts
    // it. The hull narrows to 0.04 and rises by 0.16 at the end at 1.4.
    const auto rib = [&](float x, float half, float low, const Stuff& colour) {
        return Ring{{x, 0.16f + low, 0}, {0.24f, half}, colour};
    };
    shape.tube(
        {rib(-1.25f, 0.26f, 0.05f, paint), rib(-0.8f, 0.42f, 0, paint), rib(0.2f, 0.46f, 0, paint),
         rib(0.95f, 0.28f, 0.06f, paint), rib(1.4f, 0.04f, 0.16f, paint)},
        8);
    shape.colour = PALE_PLANK;
    shape.box({-1.15f, 0.3f, -0.33f}, {0.8f, 0.41f, 0.33f});
    shape.colour = TIMBER;
    for (const float x : {-0.7f, 0.1f})
        shape.box({x - 0.09f, 0.4f, -0.42f}, {x + 0.09f, 0.46f, 0.42f});
    if (sail) {
        shape.rod({0.35f, 0.3f, 0}, {0.35f, 2.5f, 0}, 0.045f, 0.03f);
        shape.colour = CLOTH;
        // The sail has three corners, and its free one is 0.16 aside, as if in the wind. The red
        // strip below uses the same two points at 0.75, so a change to one edge has to be made in
        // both.
        shape.board({{0.3f, 0.75f, 0.02f}, {-0.95f, 0.75f, 0.16f}, {0.3f, 2.35f, 0.02f}}, 0.015f);
        shape.colour = TILE;
        shape.board({{0.3f, 0.62f, 0.02f},
                     {-1.0f, 0.62f, 0.17f},
                     {-0.95f, 0.75f, 0.16f},
                     {0.3f, 0.75f, 0.02f}},
                    0.016f);
    }
    return modelled(shape);
}

Model signpost() {
    Sculpture shape;
    shape.colour = TIMBER;
    shape.rod({0, -0.3f, 0}, {0, 1.1f, 0}, 0.05f, 0.04f);
    shape.colour = PALE_PLANK;
    for (const auto& [y, turn] : {std::pair{0.85f, 0.3f}, {0.62f, 2.2f}, {0.4f, -1.4f}}) {
        // Each arm is drawn from its own origin on the post, then turned and lifted by the place.
        // The post has to be added before this, or it would be moved along.
        shape.place = {turned(turn), {0, y, 0}};
        shape.board({{0, 0, 0.05f},
                     {0.42f, 0, 0.05f},
                     {0.52f, 0.07f, 0.05f},
                     {0.42f, 0.14f, 0.05f},
                     {0, 0.14f, 0.05f}},
                    0.03f);
    }
    shape.place = {};
    return modelled(shape);
}

Model hay() {
    Sculpture shape;
    shape.colour = STRAW;
    shape.lump({0, 0.42f, 0}, {0.62f, 0.62f, 0.62f}, 0.06f, 3, 9);
    shape.colour = TIMBER;
    shape.rod({0, 0.8f, 0}, {0.02f, 1.25f, 0}, 0.025f, 0.02f, 5);
    shape.facet();
    return modelled(shape);
}

Model cart() {
    Sculpture shape;
    // All measures below are reduced to three quarters: the wheels with a radius of 0.28 come out
    // at 0.21.
    shape.place.basis *= 0.75f;
    shape.colour = PLANK;
    shape.box({-0.6f, 0.3f, -0.35f}, {0.6f, 0.36f, 0.35f});
    for (const float z : {-0.35f, 0.35f})
        shape.box({-0.6f, 0.36f, z - 0.02f}, {0.6f, 0.56f, z + 0.02f});
    shape.colour = TIMBER;
    for (const float z : {-0.25f, 0.25f})
        shape.rod({0.5f, 0.33f, z}, {1.35f, 0.22f, z}, 0.03f, 0.025f, 5);
    for (const float z : {-0.43f, 0.43f}) {
        // A wheel is a rod only 0.06 long, and the hub, at 0.1, stands out on both sides. The
        // centre is 0.01 lower than the radius, so the wheel presses slightly into the ground.
        shape.rod({-0.1f, 0.27f, z - 0.03f}, {-0.1f, 0.27f, z + 0.03f}, 0.28f, 0.28f, 12);
        shape.colour = IRON;
        shape.rod({-0.1f, 0.27f, z - 0.05f}, {-0.1f, 0.27f, z + 0.05f}, 0.05f, 0.05f, 6);
        // Without this the second wheel would be of iron, like the hub before it.
        shape.colour = TIMBER;
    }
    shape.colour = STRAW;
    shape.lump({-0.05f, 0.48f, 0}, {0.5f, 0.2f, 0.3f}, 0.1f, 5);
    return modelled(shape);
}

// Nets drying between poles.
Model nets() {
    Sculpture shape;
    shape.colour = TIMBER;
    for (const float x : {-0.9f, 0.0f, 0.9f})
        shape.rod({x, -0.3f, 0}, {x * 1.03f, 0.95f, 0}, 0.035f, 0.03f, 5);
    shape.rod({-0.95f, 0.85f, 0}, {0.95f, 0.85f, 0}, 0.02f, 0.02f, 5);
    // Two strands cross at each of fifteen places. The last pair reaches x 0.94, still under the
    // bar, which ends at 0.95. Such thin rods get by with three sides.
    for (int i = 0; i < 15; ++i) {
        const float x = -0.84f + static_cast<float>(i) * 0.12f;
        shape.colour = TEAL.mixed(CLOTH, 0.45f);
        shape.rod({x, 0.84f, 0.01f}, {x + 0.1f, 0.2f, 0.06f}, 0.008f, 0.008f, 3);
        shape.rod({x + 0.1f, 0.84f, 0.01f}, {x, 0.2f, 0.06f}, 0.008f, 0.008f, 3);
    }
    return modelled(shape);
}

// From a time that nobody remembers.
Model standing_stone(std::uint32_t seed) {
    Sculpture shape;
    shape.tube({{{0, -0.5f, 0}, {0.42f, 0.5f}, DARK_STONE},
                {{0.05f, 0.9f, 0}, {0.36f, 0.42f}, STONE},
                {{0.1f, 2.1f, 0.04f}, {0.28f, 0.34f}, STONE},
                {{0.02f, 2.5f, 0}, {0.1f, 0.16f}, STONE}},
               6);
    shape.surface = "glow";
    shape.colour = TEAL.lightened(0.3f);
    for (std::uint32_t i = 0; i < 4; ++i) {
        // The signs sit at heights from 0.7 to 1.78, each moved sideways by chance. Their x
        // shrinks with the height, from 0.4125 to 0.3855 on the outside, because the stone grows
        // narrower and they would otherwise stand off it.
        const float y = 0.7f + static_cast<float>(i) * 0.36f, z = (chance(i, seed) - 0.5f) * 0.24f;
        shape.box({0.34f - y * 0.02f, y, z - 0.03f}, {0.43f - y * 0.025f, y + 0.2f, z + 0.03f});
    }
    shape.facet();
    return modelled(shape);
}

Model tent() {
    Sculpture shape;
    for (int i = 0; i < 5; ++i)
        for (const float side : {1.0f, -1.0f}) {
            const float x = -1 + static_cast<float>(i) * 0.4f;
            shape.colour = (i % 2 == 0 ? TILE : CLOTH).mixed(PLANK, 0.25f);
            // The tent is described with its ridge along x and turned by a quarter circle. The
            // turn stays in force for the gable and the poles below, until the place is reset.
            shape.place.basis = turned(std::numbers::pi_v<float> / 2);
            // As on the roof of the well, the sign turns x and z together, so both slopes face
            // outwards. Five stripes are the same from either end, and so the colours still meet
            // at the ridge.
            shape.board({{x * side, -0.05f, 0.85f * side},
                         {(x + 0.4f) * side, -0.05f, 0.85f * side},
                         {(x + 0.4f) * side, 1.25f, 0.02f * side},
                         {x * side, 1.25f, 0.02f * side}},
                        0.03f);
        }
    shape.colour = PLANK;
    // Only this end is closed; the other remains open as the way in.
    shape.board({{-0.9f, -0.05f, -0.8f}, {-0.9f, -0.05f, 0.8f}, {-0.9f, 1.2f, 0}}, 0.03f);
    shape.colour = TIMBER;
    for (const float x : {-1.0f, 1.0f})
        for (const float z : {-1.0f, 1.0f})
            shape.rod({x, -0.1f, z * 0.88f}, {x, 1.45f, -z * 0.12f}, 0.03f, 0.025f, 5);
    shape.place = {};
    return modelled(shape);
}

Model campfire() {
    Sculpture shape;
    for (std::uint32_t i = 0; i < 8; ++i) {
        // Eight stones make a full circle, an eighth each. Every second one has a log behind it
        // that leans in to 0.24 above the middle, inside the flame.
        const float turn = static_cast<float>(i) * std::numbers::pi_v<float> / 4;
        shape.colour = DARK_STONE;
        shape.lump({std::cos(turn) * 0.3f, 0.04f, std::sin(turn) * 0.3f}, Vec3(0.09f), 0.2f, i, 5);
        shape.colour = TIMBER;
        if (i % 2 == 0)
            shape.rod({std::cos(turn) * 0.22f, 0.03f, std::sin(turn) * 0.22f}, {0, 0.24f, 0},
                      0.035f, 0.03f, 5);
    }
    shape.surface = "glow";
    shape.colour = AMBER;
    shape.tube({{{0, 0.05f, 0}, Vec2(0.12f), AMBER},
                {{0.01f, 0.18f, 0}, Vec2(0.09f), AMBER},
                {{0, 0.4f, 0}, Vec2(0.01f), PANE}},
               5);
    return modelled(shape);
}

// Split logs under a little roof, two long.
Model woodpile() {
    Sculpture shape;
    shape.colour = TIMBER;
    shape.box({-0.75f, 0, -0.17f}, {0.75f, 0.6f, 0.17f});  // nobody squeezes in between the logs
    for (int row = 0; row < 4; ++row)
        for (int i = 0; i < 8 - row % 2; ++i) {
            const auto n = static_cast<std::uint32_t>(row * 8 + i);
            const float x = -0.7f + 0.2f * static_cast<float>(i) +
                            0.1f * static_cast<float>(row % 2),
                        y = 0.09f + 0.155f * static_cast<float>(row),
                        end = 0.2f + 0.04f * chance(n);
            shape.colour = (n % 3 == 0 ? PLANK : PALE_PLANK).darkened(0.15f * chance(n, 1));
            shape.box({x - 0.085f, y - 0.075f, -end}, {x + 0.085f, y + 0.07f, end}, {0.75f, 1});
        }
    shape.colour = TIMBER;
    for (const float x : {-0.88f, 0.88f})
        shape.box({x - 0.04f, -0.2f, -0.05f}, {x + 0.04f, 0.82f, 0.05f});
    shape.surface = SOFT;  // so low that somebody might step onto it
    // The roof falls from 0.9 to 0.72 and is about 0.81 high in the middle, where the posts end at
    // 0.82.
    shape.board({{-1, 0.72f, 0.3f}, {1, 0.72f, 0.3f}, {1, 0.9f, -0.3f}, {-1, 0.9f, -0.3f}}, 0.04f);
    return modelled(shape);
}

// On a line between two poles.
Model washing() {
    Sculpture shape;
    shape.colour = TIMBER;
    for (const float x : {-1.0f, 1.0f}) shape.rod({x, -0.2f, 0}, {x, 0.95f, 0}, 0.03f, 0.025f, 5);
    shape.rod({-1, 0.9f, 0}, {1, 0.9f, 0}, 0.008f, 0.008f, 3);
    shape.surface = SOFT;
    for (const auto& [from, wide, low, colour] : {std::tuple{-0.85f, 0.5f, 0.4f, CLOTH},
                                                  {-0.25f, 0.3f, 0.55f, TEAL.lightened(0.2f)},
                                                  {0.15f, 0.28f, 0.5f, TILE.lightened(0.1f)},
                                                  {0.52f, 0.36f, 0.45f, CLOTH}}) {
        shape.colour = colour;
        // Each piece hangs from the line at 0.9. One lower corner is 0.02 higher and the hem is a
        // little forward, so that it does not look stiff.
        shape.board({{from, low, 0.05f},
                     {from + wide, low + 0.02f, 0.03f},
                     {from + wide, 0.9f, 0.01f},
                     {from, 0.9f, 0.01f}},
                    0.015f);
    }
    return modelled(shape);
}

}  // namespace

// Every call builds all models anew. The names must stay distinct, since the two boats and the
// stalls of fruit and fish come from the same functions and differ only in what is passed in.
std::vector<Scenery> things() {
    return {{"lamp", lamp()},
            {"well", well()},
            {"memorial", memorial()},
            {"stall_fruit", stall(TILE, AMBER)},
            {"stall_fish", stall(TEAL, SLATE)},
            {"stall_pots", pottery_stall()},
            {"stall_cloth", draper_stall()},
            {"pottery", pottery()},
            {"sacks", sacks()},
            {"baskets", baskets()},
            {"harvest_pole", harvest_pole()},
            {"barrel", barrel()},
            {"crate", crate()},
            {"fence", fence()},
            {"bench", bench()},
            {"pier", pier()},
            {"landing", landing()},
            {"quay", quay()},
            {"sea_stairs", sea_stairs()},
            {"bridge", bridge()},
            {"boat_blue", boat(TEAL, true)},
            {"boat_red", boat(TILE, false)},
            {"signpost", signpost()},
            {"hay", hay()},
            {"cart", cart()},
            {"nets", nets()},
            {"standing_stone", standing_stone(3)},
            {"campfire", campfire()},
            {"tent", tent()},
            {"woodpile", woodpile()},
            {"washing", washing()}};
}

}  // namespace kv::sample
