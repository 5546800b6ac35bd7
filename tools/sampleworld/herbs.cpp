/*
 * Models small plants from a few leaves each and returns them with their names. grow scatters
 * leaves as a Clump tells it and calls back at each tip, where flowers and reeds set blossoms and
 * seed heads; turf, lilies, wheat and cabbages lay their own leaves. Scatter is drawn from chance
 * by fixed numbers and seeds. Colour and surface are state of the Sculpture, so they are set
 * before the call that draws with them.
 */
#include <numbers>

#include "sampleworld/chance.h"
#include "sampleworld/scenery.h"
#include "sampleworld/sculpture.h"

// Hundreds of them stand around the player, each a few leaves.
namespace kv::sample {
namespace {

// As the ground shows it on average.
constexpr Stuff LAWN = Colour::hex(0x77915D);
constexpr Stuff GREEN = Colour::hex(0x74914F), FRESH = Colour::hex(0xA4BC6C),
                RIPE = Colour::hex(0xCDBF83), SHADY = Colour::hex(0x4F7440),
                FROND = Colour::hex(0x87A957);

constexpr float TURN = 2 * std::numbers::pi_v<float>;

// Of leaves that grow from one spot, each its own way.
struct Clump {
    int leaves;
    float spread;       // of their feet
    Vec2 tall;          // from the lowest to the highest
    float wide, reach;  // of one leaf, and how far its tip leans out
    float bow;          // 0: it grows straight, 1: its tip hangs down again
};

// Tells where each tip is.
template <class Each>
void grow(Sculpture& shape, const Clump& form, std::uint32_t seed, const Stuff& low,
          const Stuff& high, Each each) {
    shape.surface = SOFT;
    for (int i = 0; i < form.leaves; ++i) {
        // Different seeds lie at least 997 apart, while the largest clump of 18 leaves spans 136,
        // so two seeds don't share draws. Draws 1 to 5 are taken here; a callback needs others, as
        // flowers does with 6 and 7.
        const auto n = static_cast<std::uint32_t>(i) * 8 + seed * 997;
        // Leaves divide the circle evenly, and a draw of 1 shifts a leaf by 0.7 of its step, so
        // gaps vary but the order stays.
        const float turn = (static_cast<float>(i) + 0.7f * chance(n, 1)) * TURN /
                           static_cast<float>(form.leaves),
                    tall = std::lerp(form.tall.x, form.tall.y, chance(n, 2)),
                    tone = 0.88f + 0.2f * chance(n, 3);
        // The square root spreads the feet evenly over the disc; without it they would crowd in
        // the middle. They stand 0.06 deep in the ground, which tip adds back.
        const Vec3 out(std::cos(turn), 0, std::sin(turn)),
            foot = out * (form.spread * std::sqrt(chance(n, 4))) - Vec3(0, 0.06f, 0),
            way = out * (form.reach * (0.5f + 0.5f * chance(n, 5)));
        const Vec3 tip = foot + way + Vec3(0, tall * (1 - form.bow) + 0.06f, 0);
        const Colour light{tone, tone, tone, 1};
        // Set anew for each leaf, so a callback may leave its own colour behind.
        shape.colour = low * light;
        // A fern has a bow of 0.55: a leaf 0.3 tall ends 0.3 * 0.45 = 0.135 above the ground, but
        // its middle is at 0.3 * 0.725 - 0.06 = 0.16, so it hangs over. With 0 the tip is at the
        // full height.
        shape.leaf(foot, foot + way * 0.45f + Vec3(0, tall * (0.45f + 0.5f * form.bow), 0), tip,
                   form.wide, high * light);
        each(tip, n);
    }
}
void grow(Sculpture& shape, const Clump& form, std::uint32_t seed, const Stuff& low,
          const Stuff& high) {
    grow(shape, form, seed, low, high, [](Vec3, std::uint32_t) {});
}

Model clump(const Clump& form, std::uint32_t seed, const Stuff& low, const Stuff& high) {
    Sculpture shape;
    grow(shape, form, seed, low, high);
    return modelled(shape);
}

// Fine blades, highest in the middle, so that the tuft ends in the lawn around it.
Model turf(float tall, std::uint32_t seed, const Stuff& high) {
    constexpr std::uint32_t BLADES = 52;
    Sculpture shape;
    shape.surface = SOFT;
    for (std::uint32_t i = 0; i < BLADES; ++i) {
        const std::uint32_t n = i + seed * 997;
        // The root keeps blades equally dense from middle to rim, and 2.4 is close to the golden
        // angle in radians, so they don't line up in spokes. At the rim the height factor falls to
        // 1 - 0.75 = 0.25.
        const float away = std::sqrt((static_cast<float>(i) + 0.5f) / BLADES),
                    turn = static_cast<float>(i) * 2.4f + chance(n, 1),
                    up = tall * (1 - 0.75f * away * away) * (0.7f + 0.5f * chance(n, 2)),
                    tone = 0.9f + 0.18f * chance(n, 3);
        const Vec3 out(std::cos(turn), 0, std::sin(turn)), foot = out * away * 0.6f;
        const Vec3 lean = Vec3(chance(n, 4) - 0.5f, 0, chance(n, 5) - 0.5f) * 0.12f + out * 0.03f;
        const Colour light{tone, tone, tone, 1};
        shape.colour = LAWN * light;
        shape.blade(foot - Vec3(0, 0.05f, 0), foot + lean + Vec3(0, up, 0), 0.026f, high * light);
    }
    return modelled(shape);
}

// Each blossom faces the sky, and a little whoever comes along.
Model flowers(const Stuff& petals, const Stuff& heart, float tall, std::uint32_t seed) {
    Sculpture shape;
    grow(shape, {9, 0.42f, {tall * 0.6f, tall}, 0.025f, 0.07f, 0}, seed, GREEN, FRESH,
         [&](Vec3 tip, std::uint32_t n) {
             const float turn = chance(n, 6) * TURN, size = 0.05f + 0.025f * chance(n, 7);
             shape.colour = heart;
             // Two half axes at right angles: the first rises 0.45 for each 1 along the ground, a
             // tilt of about 24 degrees, and the second is level.
             shape.blossom(tip, Vec3(std::cos(turn), 0.45f, std::sin(turn)) * size,
                           Vec3(-std::sin(turn), 0, std::cos(turn)) * size, petals);
         });
    return modelled(shape);
}

Model reeds() {
    Sculpture shape;
    grow(shape, {13, 0.5f, {0.45f, 0.9f}, 0.05f, 0.2f, 0}, 3, Colour::hex(0x6F8A4A),
         Colour::hex(0xB6B36B));
    const Stuff brown = Colour::hex(0x7C5638);
    grow(shape, {2, 0.3f, {0.75f, 0.95f}, 0.014f, 0.05f, 0}, 8, GREEN, RIPE,
         [&](Vec3 tip, std::uint32_t) {
             shape.colour = brown;
             // A head is two leaves from 0.11 below the tip to 0.04 above it, one leaning along x
             // and one along z so that they don't coincide.
             for (const Vec3 lean : {Vec3(0.01f, 0, 0), Vec3(0, 0, 0.01f)})
                 shape.leaf(tip - Vec3(0, 0.11f, 0), tip - Vec3(0, 0.04f, 0),
                            tip + lean + Vec3(0, 0.04f, 0), 0.045f, brown);
         });
    return modelled(shape);
}

// Pads on still water, and a flower between them.
Model lilies() {
    Sculpture shape;
    shape.surface = SOFT;
    for (std::uint32_t i = 0; i < 7; ++i) {
        const float turn = chance(i, 41) * TURN, away = 0.15f + 0.55f * chance(i, 42),
                    size = 0.1f + 0.08f * chance(i, 43), look = chance(i, 44) * TURN;
        // Each pad lies 0.007 above the one before, from 0.012 to 0.054, because pads can overlap
        // and flat faces at one height would flicker.
        const Vec3 at(std::cos(turn) * away, 0.012f + 0.007f * static_cast<float>(i),
                      std::sin(turn) * away),
            half = Vec3(std::cos(look), 0, std::sin(look)) * size;
        shape.colour = SHADY.lightened(0.1f);
        shape.leaf(at - half, at, at + half, size * 2, FROND);
    }
    shape.colour = Colour::hex(0xE8B7C6);
    for (int i = 0; i < 5; ++i) {
        const float turn = static_cast<float>(i) * TURN / 5;
        const Vec3 out(std::cos(turn), 0, std::sin(turn));
        shape.leaf({0, 0.02f, 0}, out * 0.05f + Vec3(0, 0.05f, 0), out * 0.09f + Vec3(0, 0.09f, 0),
                   0.06f, Colour::hex(0xFBF1EE));
    }
    return modelled(shape);
}

// A row of a field, two long. Its ears stand above what looks solid from afar.
Model wheat() {
    Sculpture shape;
    shape.surface = SOFT;
    shape.colour = palette::of(0xE9D190, grains::THATCH);
    // Reaches 0.02 past each end, so rows set two apart close up. The top at 0.25 hides the feet
    // of the ears, which start at 0.16.
    shape.box({-1.02f, -0.5f, -0.24f}, {1.02f, 0.25f, 0.24f}, {1, 0.85f});
    for (std::uint32_t i = 0; i < 15; ++i) {
        const Vec3 foot(-0.95f + 0.135f * static_cast<float>(i), 0.16f,
                        0.3f * (chance(i, 51) - 0.5f)),
            lean(0.08f * (chance(i, 52) - 0.3f), 0.19f + 0.08f * chance(i, 53),
                 0.14f * (chance(i, 54) - 0.5f));
        shape.colour = RIPE;
        shape.leaf(foot, foot + lean * 0.6f, foot + lean, 0.07f, Colour::hex(0xF2DE9C));
    }
    return modelled(shape);
}

// A bed of a garden, two long.
Model cabbages() {
    Sculpture shape;
    shape.surface = SOFT;
    shape.colour = palette::of(0x7A6048, grains::THATCH);
    shape.box({-1, -0.5f, -0.26f}, {1, 0.06f, 0.26f}, {0.97f, 0.6f});
    for (int i = 0; i < 4; ++i) {
        const Vec3 at(-0.75f + 0.5f * static_cast<float>(i), 0.04f, 0);
        for (int k = 0; k < 4; ++k) {
            // Each plant is turned 0.3 of a quarter, 27 degrees, further than the last, so the
            // four don't look alike.
            const float turn = (static_cast<float>(k) + 0.3f * static_cast<float>(i)) * TURN / 4;
            const Vec3 out(std::cos(turn), 0, std::sin(turn));
            shape.colour = FRESH.lightened(0.1f);
            shape.leaf(at, at + out * 0.09f + Vec3(0, 0.12f, 0),
                       at + out * 0.19f + Vec3(0, 0.08f, 0), 0.15f, SHADY.lightened(0.12f));
        }
    }
    return modelled(shape);
}

}  // namespace

// The name reeds also stands in SOUNDS_OF_THINGS, which is matched against the mesh of a prop, so
// a new name here has to be carried over there.
std::vector<Scenery> herbs() {
    return {
        {"grass_tall", turf(0.2f, 1, Colour::hex(0x93AE6C))},
        {"grass_ripe", turf(0.24f, 2, Colour::hex(0xB0AE76))},
        {"fern", clump({14, 0.05f, {0.2f, 0.3f}, 0.075f, 0.3f, 0.55f}, 4, SHADY, FROND)},
        {"heather", clump({18, 0.36f, {0.1f, 0.26f}, 0.07f, 0.1f, 0}, 5, SHADY.mixed(GREEN, 0.3f),
                          Colour::hex(0xB98AC4))},
        {"flowers_blue", flowers(Colour::hex(0x8094DE), Colour::hex(0x6470C8), 0.26f, 6)},
        {"flowers_gold", flowers(Colour::hex(0xF3C64F), Colour::hex(0xDD9A38), 0.22f, 7)},
        {"flowers_red", flowers(Colour::hex(0xD9583F), Colour::hex(0x7A3430), 0.3f, 8)},
        {"flowers_white", flowers(Colour::hex(0xF4F0E4), Colour::hex(0xEFC04A), 0.2f, 9)},
        {"reeds", reeds()},
        {"lilies", lilies()},
        {"wheat", wheat()},
        {"cabbages", cabbages()},
    };
}

}  // namespace kv::sample
