/*
 * Models trees, bushes, stones and other small scenery in code and lists them by name. The add_
 * functions put strokes into a Sculpture that the caller owns, which lets grove() join three trees
 * in one model; the others make their own and finish it with modelled(). A Sculpture remembers its
 * surface, colour and place, so each stroke takes what was set last, even by a function called
 * before. The trees, bushes and rocks vary by the fixed seeds handed to them.
 */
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

constexpr float DEEP = -1.3f;  // where trees of a wood begin: it may stand on a slope

// `size` is the reach sideways from the middle. add_leaves() makes the lump only 0.82 times as
// high, and apple_tree() counts on that same 0.82 to hang its fruit on the surface.
struct Crown {
    Vec3 at;
    float size;
};

// Lumps of leaves, the upper ones lighter.
void add_leaves(Sculpture& shape, const std::vector<Crown>& crowns, const Stuff& colour,
                std::uint32_t seed, int sides = 8) {
    // Stays set after the return, so apples and flowers added later are SOFT too. Whoever adds
    // bark after leaves has to set the surface again.
    shape.surface = SOFT;
    for (std::size_t i = 0; i < crowns.size(); ++i) {
        const auto& [at, size] = crowns[i];
        // The light depends on the height above the ground: a crown at 1.25 gets 0.925, one at 4
        // gets 1.2. Blue grows a little slower than red and green, so high leaves also look
        // warmer.
        const float lit = 0.8f + 0.1f * at.y;
        shape.colour = colour * Colour{lit, lit, lit * 0.96f + 0.03f, 1};
        shape.lump(at, Vec3(size, size * 0.82f, size), 0.13f,
                   seed + static_cast<std::uint32_t>(i) * 17, sides);
    }
}

// `forked`: where its branches begin, as a part of its height. In a wood this is so high that
// players look between the trunks.
void add_broad_tree(Sculpture& shape, const Stuff& leaves, const Stuff& bark, float tall,
                    float wide, std::uint32_t seed, float forked = 0.48f) {
    // `forked` doubles as the switch between the two sorts of tree. Above 0.5 the tree gets a
    // deeper foot, a thinner trunk, two branches instead of four and leaves with fewer sides. The
    // default of 0.48 stays below it.
    const bool in_wood = forked > 0.5f;
    // Needed for the second and third tree of a grove, as the leaves of the one before left SOFT
    // behind.
    shape.surface = "paint";
    shape.colour = bark;
    const Vec3 fork(0.08f, tall * forked, 0.04f);
    shape.rod({0, in_wood ? DEEP : -0.4f, 0}, fork, (in_wood ? 0.13f : 0.17f) * wide, 0.1f * wide,
              6);
    // The first crown sits on the top, and each branch then adds one at its end: three in a wood,
    // five for a tree that stands alone.
    std::vector<Crown> crowns{{{0, tall * 0.86f, 0}, wide * (in_wood ? 0.85f : 0.72f)}};
    const int branches = in_wood ? 2 : 4;
    for (int i = 0; i < branches; ++i) {
        // Each branch has its own share of the circle and chance() moves it within that share, so
        // two do not grow on top of each other. With four branches and a chance from 0 to 1,
        // branch 1 points somewhere between 90 and 180 degrees.
        const float turn = (static_cast<float>(i) + chance(seed, static_cast<std::uint32_t>(i))) *
                           std::numbers::pi_v<float> * 2 / static_cast<float>(branches);
        const Vec3 at(std::cos(turn) * wide * 0.55f,
                      tall * (forked + 0.15f + 0.12f * chance(static_cast<std::uint32_t>(i), seed)),
                      std::sin(turn) * wide * 0.55f);
        shape.rod(fork, at, 0.06f * wide, 0.03f * wide, 4);
        crowns.push_back({at, wide * ((in_wood ? 0.62f : 0.5f) +
                                      0.12f * chance(seed + 3, static_cast<std::uint32_t>(i)))});
    }
    add_leaves(shape, crowns, leaves, seed, in_wood ? 6 : 8);
}

Model apple_tree() {
    Sculpture shape;
    shape.colour = BARK;
    shape.rod({0, -0.3f, 0}, {0.04f, 0.75f, 0}, 0.1f, 0.07f, 6);
    const std::vector<Crown> crowns{
        {{0, 1.25f, 0}, 0.55f}, {{0.36f, 1.0f, 0.1f}, 0.42f}, {{-0.32f, 1.02f, -0.12f}, 0.42f}};
    add_leaves(shape, crowns, LEAVES, 31);
    for (std::uint32_t i = 0; i < 14; ++i) {
        // Apples go round the three crowns in turn, so the crowns get 5, 5 and 4 of them.
        const auto& [at, size] = crowns[i % crowns.size()];
        // A point on a unit ball, later stretched to the crown. With a chance from 0 to 1, `up`
        // runs from -0.42 to 0.28: more fruit hangs below the middle than above, and the root
        // never gets a negative number.
        const float turn = chance(i, 61) * 2 * std::numbers::pi_v<float>,
                    up = 0.7f * (chance(i, 62) - 0.6f), out = std::sqrt(1 - up * up);
        shape.colour = Colour::hex(0xC9483A);
        const Vec3 apple = at + Vec3(std::cos(turn) * out, up * 0.82f, std::sin(turn) * out) * size,
                   half(0.02f, 0.06f, 0.02f);
        shape.leaf(apple - half, apple, apple + half, 0.12f, Colour::hex(0xE07A4A));
    }
    return modelled(shape);
}

// `bare`: below its lowest twigs.
void add_pine(Sculpture& shape, float tall, std::uint32_t seed, float bare = 0) {
    // As with broad trees, the one before in a grove has left SOFT set.
    shape.surface = "paint";
    shape.colour = BARK;
    shape.rod({0, bare > 0 ? DEEP : -0.4f, 0}, {0, bare + tall * 0.5f, 0}, 0.13f, 0.07f, 6);
    shape.surface = SOFT;
    const int tiers = bare > 0 ? 3 : 4, sides = bare > 0 ? 6 : 7;
    // Spreads the tiers so that the lowest starts at 0.2 and the highest at 0.77 of `tall`,
    // whether there are three or four. `tall` leaves out the bare trunk: with 3.2 and 1.6 bare,
    // three tiers end at 1.6 + 3.2 * 1.165, about 5.3.
    const float apart = 0.57f / static_cast<float>(tiers - 1);
    for (int i = 0; i < tiers; ++i) {
        const float low = bare + tall * (0.2f + apart * static_cast<float>(i)),
                    wide = tall * 0.27f * (1 - apart * 1.05f * static_cast<float>(i));
        const float lean = (chance(seed, static_cast<std::uint32_t>(i)) - 0.5f) * 0.1f,
                    lit = 0.86f + 0.07f * static_cast<float>(i);
        const Stuff tone = NEEDLES * Colour{lit, lit, lit, 1};
        // Rings from below to the tip. The first lies higher than the rim and is darker, which
        // makes a shaded hollow underneath. The tip ends 0.11 of `tall` above the start of the
        // next tier, so no gap shows between them, and it returns to the axis however the tier
        // leans.
        shape.tube({{{lean, low + wide * 0.1f, 0}, Vec2(wide * 0.55f), tone.darkened(0.25f)},
                    {{lean, low, 0}, Vec2(wide), tone.darkened(0.08f)},
                    {{lean * 0.5f, low + tall * 0.17f, 0}, Vec2(wide * 0.5f), tone},
                    {{0, low + tall * (apart + 0.11f), 0}, Vec2(0.02f), tone.lightened(0.06f)}},
                   sides);
    }
}

// Passes on whatever it gets, so `forked` can be left out and keeps its default; pine() does the
// same for `bare`.
template <class... Form>
Model broad_tree(const Form&... form) {
    Sculpture shape;
    add_broad_tree(shape, form...);
    return modelled(shape);
}

template <class... Form>
Model pine(const Form&... form) {
    Sculpture shape;
    add_pine(shape, form...);
    return modelled(shape);
}

// Three trees of a wood in one: a third of the work for who draws thousands. `add` gets how tall
// each is beside the others.
template <class Add>
Model grove(Add add) {
    constexpr float APART = 2.1f;
    Sculpture shape;
    for (std::uint32_t i = 0; i < 3; ++i) {
        // Thirds of a circle, each moved on by up to half a third. At worst two trees stand 60
        // degrees apart, which at this radius is 2.1 units between trunks.
        const float turn =
            (static_cast<float>(i) + 0.5f * chance(i, 81)) * std::numbers::pi_v<float> * 2 / 3;
        // Has to be set before `add`, as it moves the strokes that follow. The trees get sizes
        // 0.85, 1 and 1.15 and seeds 100, 107 and 114.
        shape.place.origin = Vec3(std::cos(turn), 0, std::sin(turn)) * APART;
        add(shape, 0.85f + 0.15f * static_cast<float>(i), 100 + i * 7);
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
    // The middle lies at only 0.35 of the half height, so the rest is sunk in the ground: a half
    // height of 2.1 reaches from about -1.4 to 2.8 before the bumps.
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

Model stump() {
    Sculpture shape;
    // The last two rings have the same height, which makes a flat cut with a thin rim of bark
    // around the pale wood. The thin end of the log is closed in the same way.
    shape.tube({{{0, -0.2f, 0}, Vec2(0.3f), BARK},
                {{0, 0.05f, 0}, Vec2(0.22f), BARK},
                {{0, 0.26f, 0}, Vec2(0.2f), BARK},
                {{0, 0.26f, 0}, Vec2(0.17f), palette::PALE_PLANK}},
               8);
    shape.facet();
    return modelled(shape);
}

// To cross a brook on. It stands on the ground far below.
Model flat_stone() {
    // The top lies at 0, so the stone is placed by the height at which people tread and not by the
    // bed of the brook.
    Sculpture shape;
    shape.tube({{{0, -0.9f, 0}, {0.42f, 0.36f}, ROCK},
                {{0, -0.03f, 0}, {0.36f, 0.3f}, ROCK},
                {{0.01f, 0, 0}, {0.3f, 0.24f}, ROCK.lightened(0.1f)}},
               7);
    shape.facet();
    return modelled(shape);
}

// A trunk that fell long ago. People step over it.
Model log() {
    Sculpture shape;
    shape.tube({{{-1.1f, 0.08f, 0}, Vec2(0.17f), BARK},
                {{0.2f, 0.1f, 0.05f}, Vec2(0.15f), BARK},
                {{1.2f, 0.08f, -0.02f}, Vec2(0.1f), BARK},
                {{1.2f, 0.08f, -0.02f}, Vec2(0.08f), palette::PALE_PLANK}},
               7);
    shape.colour = BARK;
    shape.rod({0.4f, 0.1f, 0}, {0.62f, 0.34f, 0.16f}, 0.05f, 0.03f, 5);
    shape.surface = SOFT;
    shape.colour = palette::MOSS;
    shape.lump({-0.45f, 0.17f, 0.02f}, {0.5f, 0.11f, 0.13f}, 0.12f, 5, 6);
    shape.facet();
    return modelled(shape);
}

// Two long, clipped.
Model hedge() {
    Sculpture shape;
    shape.colour = LEAVES.mixed(NEEDLES, 0.6f);
    // Each half reaches 0.66 from its middle, so the two overlap in the centre and stick out to
    // 1.16. Pieces set every two units therefore run into each other without a gap.
    for (const float x : {-0.5f, 0.5f})
        shape.lump({x, 0.16f, 0}, {0.66f, 0.36f, 0.27f}, 0.1f, x > 0 ? 3 : 8, 8);
    return modelled(shape);
}

}  // namespace

std::vector<Scenery> plants() {
    return {{"tree_oak_1", broad_tree(LEAVES, BARK, 3.9f, 1.5f, 6)},
            {"tree_oak_2", broad_tree(LEAVES.mixed(NEEDLES, 0.35f), BARK, 4.4f, 1.7f, 23)},
            {"tree_amber", broad_tree(AUTUMN, BARK, 3.8f, 1.35f, 41)},
            {"tree_birch", broad_tree(BIRCH_LEAVES, BIRCH_BARK, 4.3f, 1.05f, 59)},
            {"tree_beech", broad_tree(LEAVES.mixed(NEEDLES, 0.2f), BARK, 5.8f, 1.7f, 71, 0.58f)},
            {"tree_linden", broad_tree(LEAVES.lightened(0.08f), BARK, 5.2f, 1.5f, 83, 0.6f)},
            {"grove_beech", grove([](Sculpture& shape, float size, std::uint32_t seed) {
                 // The taller the tree, the less of the needles' green: 0.195 of it for the
                 // smallest, 0.105 for the tallest.
                 add_broad_tree(shape, LEAVES.mixed(NEEDLES, 0.45f - 0.3f * size), BARK,
                                5.8f * size, 1.7f * size, seed, 0.58f);
             })},
            {"grove_birch", grove([](Sculpture& shape, float size, std::uint32_t seed) {
                 add_broad_tree(shape, BIRCH_LEAVES, BIRCH_BARK, 5.2f * size, 1.2f * size, seed,
                                0.58f);
             })},
            {"grove_pine", grove([](Sculpture& shape, float size, std::uint32_t seed) {
                 // The bare part is not scaled by `size`, so the view between the trunks is
                 // equally high under all three.
                 add_pine(shape, 4.4f * size, seed, 2.2f);
             })},
            {"tree_birch_2", broad_tree(BIRCH_LEAVES, BIRCH_BARK, 5.0f, 1.15f, 97, 0.58f)},
            {"tree_apple", apple_tree()},
            {"tree_pine_1", pine(3.2f, 3, 1.6f)},
            {"tree_pine_2", pine(2.5f, 9, 1.7f)},
            {"tree_pine_3", pine(4.2f, 15, 2.1f)},
            {"bush_1", bush(LEAVES, 7, false)},
            {"bush_2", bush(LEAVES.mixed(NEEDLES, 0.5f), 13, true)},
            {"rock_1", rock({0.55f, 0.45f, 0.5f}, 3, false)},
            {"rock_2", rock({1.1f, 0.9f, 0.9f}, 11, true)},
            {"rock_3", rock({1.5f, 2.1f, 1.3f}, 29, true)},
            {"stone_flat", flat_stone()},
            {"stump", stump()},
            {"log", log()},
            {"hedge", hedge()}};
}

}  // namespace kv::sample
