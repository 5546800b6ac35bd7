/*
 * Turns fixed tables of places into the list of props that stand in the sample world. One object
 * gathers them: the houses and loose things come first, then what belongs to certain houses, then
 * fields, stones, wall, harbour, lamps, fences and the stone circle. That order matters, because
 * the gardens find their house by searching the props already gathered. Places are flat pairs
 * whose second number is the world's z; heights come from the land, or are given outright for
 * things at the water and the gate. The full list adds what grows around the buildings, worked out
 * from the finished list of them.
 */
#include "sampleworld/village.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>
#include <span>

#include "sampleworld/chance.h"
#include "sampleworld/growth.h"
#include "sampleworld/land.h"

namespace kv::sample {
namespace {

// Yaws are in radians, so TURN / 4 is a right angle and TURN / 2 faces a thing the other way.
constexpr float TURN = 2 * std::numbers::pi_v<float>;

// Something whose front looks at another place.
struct Placed {
    const char* mesh;
    // `looks_at` is a point in the same coordinates as `at`, not a direction; how far off it lies
    // makes no difference to the yaw.
    Vec2 at, looks_at;
};
// A house that is also listed in GARDENS or ORCHARDS must keep exactly the same numbers there, so
// move both together.
constexpr Placed PLACED[]{
    // around the square
    {"house_inn", {-4, -10.5f}, {-4, 0}},
    {"house_merchant", {10.5f, -6}, {0, -4}},
    {"house_tall", {10.8f, 6.4f}, {0, 5}},
    {"house_tall", {-11, -5.6f}, {0, -4.5f}},
    {"house_cottage", {-10.6f, 6.5f}, {0, 5}},
    {"bell_tower", {5.4f, -10.6f}, {5.4f, 0}},
    // behind them
    {"house_cottage", {-12, -16.5f}, {0, -16.5f}},
    {"house_merchant", {10.5f, -17}, {0, -17}},
    {"house_fisher", {18.5f, -9.5f}, {18.5f, 0}},
    {"house_tall", {19, 7.6f}, {19, 0}},
    {"house_cottage", {-18.6f, -8}, {-18.6f, 0}},
    {"house_fisher", {-17.8f, 8.4f}, {-17.8f, 0}},
    // the harbour
    {"house_store", {-7.4f, 15.2f}, {-7.4f, 30}},
    {"house_store", {9.4f, 15.2f}, {9.4f, 30}},
    {"house_fisher", {17.5f, 15}, {17.5f, 30}},
    {"lighthouse", {95, 52}, {40, 0}},
    {"windmill", {30, -27}, {10, -10}},
    // across the bridge
    {"house_cottage", {-47, -11.5f}, {-45.4f, -5.5f}},
    {"house_fisher", {-41, 8}, {-41, 0}},
    {"house_cottage", {-78, -62}, {-90, -70}},
    // the market
    {"memorial", {0, 1.75f}, {0, 10}},
    {"stall_fruit", {-5.2f, 5.4f}, {0, 0}},
    {"stall_fish", {5.4f, 5.2f}, {0, 0}},
    {"stall_fruit", {7, 0.2f}, {0, 0}},
    {"well", {-6.2f, -4.4f}, {0, 0}},
    {"bench", {-2.8f, -7.6f}, {-2.8f, 0}},
    {"bench", {6.2f, -4.2f}, {0, 0}},
    {"signpost", {-7.6f, 1.7f}, {0, 9}},
    {"cart", {-8.2f, 3}, {0, 40}},
    {"barrel", {6.6f, 4.1f}, {0, 0}},
    {"barrel", {7, 4.5f}, {0, 0}},
    {"crate", {-6.4f, 4.6f}, {2, 0}},
    {"barrel", {-1.6f, -8.4f}, {0, 0}},
    {"barrel", {-1.2f, -8.6f}, {0, 0}},
    {"bush_2", {-3.3f, 12.4f}, {0, 0}},
    {"flowers_gold", {-3.9f, 13}, {0, 0}},
    {"flowers_blue", {-2.9f, 13.1f}, {4, 0}},
    {"tree_birch", {-4.6f, 11}, {0, 0}},
    {"bench", {-2.2f, 10.6f}, {0, 10.6f}},
    {"bush_1", {6.3f, 12.2f}, {0, 0}},
    {"flowers_blue", {5.7f, 12.9f}, {0, 0}},
    {"flowers_gold", {6.6f, 13.2f}, {2, 0}},
    {"tree_amber", {8.2f, 10.8f}, {0, 0}},
    {"bush_2", {-7.4f, 8.2f}, {0, 0}},
    {"flowers_gold", {-7, 9}, {0, 0}},
    {"crate", {-4.6f, 17.3f}, {0, 0}},
    {"crate", {-4.2f, 17.6f}, {3, 0}},
    {"crate", {5.8f, 17.4f}, {0, 2}},
    {"barrel", {5.3f, 17.3f}, {0, 0}},
    {"rock_1", {-1.9f, 17.4f}, {0, 0}},
    {"nets", {13.5f, 17}, {13.5f, 30}},
    {"nets", {-12.5f, 17}, {-12, 30}},
    {"hay", {26.6f, -22}, {0, 0}},
    {"hay", {28, -20.6f}, {9, 0}},
    {"hay", {-50, -12.4f}, {3, 0}},
    {"cart", {24.5f, -20.5f}, {0, 0}},
    {"campfire", {-97, -78}, {0, 0}},
    {"stump", {-95.6f, -78.6f}, {0, 0}},
    {"stump", {-98.3f, -76.8f}, {0, 0}},
};

// Seen from `FORD`.
constexpr Placed AT_THE_FORD[]{
    {"house_inn", {5, -7.5f}, {5, 0}},
    {"house_cottage", {-2.6f, -9}, {0, 0}},
    {"house_tall", {13.5f, -5}, {8, 0}},
    {"house_fisher", {-3, 8.4f}, {-4, 0}},
    {"house_cottage", {5, 9}, {4, 0}},
    {"house_store", {14, 6.5f}, {10, 0}},
    {"house_cottage", {-20, -7}, {-18, 0}},
    {"well", {3.2f, 4.4f}, {0, 0}},
    {"signpost", {-5.6f, -2.2f}, {0, 9}},
    {"bench", {3.4f, -5.5f}, {3.4f, 0}},
    {"barrel", {8, -5.4f}, {0, 0}},
    {"crate", {10.6f, 5}, {0, 0}},
    {"cart", {9, 3.4f}, {20, 3}},
    {"hay", {-16.4f, -5}, {0, 0}},
    {"hay", {-17.6f, -3.6f}, {3, 0}},
    {"lamp", {-6, 2.4f}, {-6, 0}},
    {"lamp", {-16, 3.8f}, {-16, 8}},
    {"lamp", {6, 2.4f}, {6, 0}},
    {"barrel", {8.3f, -5.8f}, {0, 0}},
    {"bench", {9.8f, -4.6f}, {9, 0}},
    {"crate", {11, 5.3f}, {3, 0}},
    {"crate", {10.9f, 4.7f}, {1, 2}},
    {"tree_linden", {0.8f, 5.4f}, {0, 0}},
    {"bench", {1.6f, 4.2f}, {1, 0}},
    // its market
    {"stall_fruit", {-0.6f, -4.4f}, {0, 0}},
    {"baskets", {0.7f, -3.6f}, {2, 0}},
    {"sacks", {0.7f, -4.5f}, {0, 0}},
    {"stall_pots", {2.1f, -4.2f}, {2.4f, 0}},
    {"pottery", {3.5f, -3.3f}, {3, 0}},
    {"stall_fish", {7.6f, -3.5f}, {6.4f, 0}},
    {"barrel", {8.8f, -3.3f}, {0, 0}},
    {"stall_cloth", {-1.4f, 3.6f}, {-0.6f, 0}},
    {"crate", {-0.2f, 3.9f}, {0, 1}},
    {"harvest_pole", {2.9f, 2.3f}, {0, 0}},
    {"sacks", {8.2f, 3.9f}, {1, 0}},
    {"sacks", {9.6f, 4.3f}, {4, 2}},
    {"baskets", {8.1f, 3.3f}, {0, 3}},
    {"hay", {7, 5.2f}, {0, 0}},
    {"house_merchant", {21.5f, -9}, {20.8f, -3}},
    {"house_cottage", {22.4f, 3.8f}, {22, -2.4f}},
    {"house_fisher", {-7, -8.2f}, {-6.2f, 0}},
};

// What belongs to a house where somebody has lived for long: as seen from it, which looks along +z.
struct Belonging {
    const char* mesh;
    // The second number counts forward from the house's front, so negative ones lie behind it. The
    // offset turns with the house.
    Vec2 at;
    // Added to the yaw of the house; 0 faces the same way as the house does.
    float turn = 0;
};
// Flowers and a bush stand before the front, three rows of cabbages 0.65 apart behind. Two fences
// close the back at -4.5 and a third, a quarter turned, runs along one side.
constexpr Belonging GARDEN[]{
    {"woodpile", {-1.8f, -0.1f}, TURN / 4},
    {"flowers_gold", {0.72f, 1.35f}},
    {"flowers_white", {-0.8f, 1.4f}},
    {"bush_2", {1.65f, 1.1f}},
    {"cabbages", {-0.6f, -2.3f}},
    {"cabbages", {-0.6f, -2.95f}},
    {"cabbages", {-0.6f, -3.6f}},
    {"tree_apple", {1.9f, -2.9f}},
    {"fence", {-1, -4.5f}},
    {"fence", {1, -4.5f}},
    {"fence", {-2, -3.4f}, TURN / 4},
};
// The same plan with fruit trees: hedges in place of fences, two across the back at -5 and one
// along the side at -2.5.
constexpr Belonging ORCHARD[]{
    {"washing", {2.9f, -0.4f}, 0.2f},
    {"flowers_red", {0.75f, 1.4f}},
    {"flowers_blue", {-0.8f, 1.4f}},
    {"flowers_red", {-1.5f, 1.1f}},
    {"woodpile", {0.1f, -1.6f}},
    {"tree_apple", {-1.3f, -3.2f}},
    {"tree_apple", {1.4f, -3.6f}},
    {"hedge", {-1.1f, -5}},
    {"hedge", {1, -5}},
    {"hedge", {-2.5f, -4}, TURN / 4},
};
// Where such houses stand.
constexpr Vec2 GARDENS[]{{18.5f, -9.5f},          {-18.6f, -8},          {-47, -11.5f},
                         FORD + Vec2(-2.6f, -9),  FORD + Vec2(-3, 8.4f), FORD + Vec2(-20, -7),
                         FORD + Vec2(22.4f, 3.8f)},
    ORCHARDS[]{{19, 7.6f}, {-41, 8}, FORD + Vec2(13.5f, -5), FORD + Vec2(5, 9)};

// Rows of two long pieces.
struct Field {
    const char* crop;
    Vec2 at;  // its middle
    float turn;
    // `pieces` lie end to end along a row and `rows` side by side; add_field sets the spacing.
    int rows, pieces;
};
// The first field makes 14 * 6 = 84 props, so these numbers weigh on the size of the world more
// than the lists above.
constexpr Field FIELDS[]{{"wheat", {45, -23}, 0.25f, 14, 6},
                         {"wheat", {-55, 1}, 0.5f, 12, 5},
                         {"cabbages", {26.5f, -17.8f}, 0, 3, 3},
                         {"wheat", FORD + Vec2(7, -23), 0.05f, 20, 6},
                         {"wheat", FORD + Vec2(6, 24), 0, 22, 5},
                         {"cabbages", FORD + Vec2(-5.4f, -20), 0.05f, 9, 3},
                         {"cabbages", FORD + Vec2(-21, 14), 0.2f, 8, 3}};

// Turns an offset from a prop's own frame into the world's. Yaw 0 looks along +z and a quarter
// turn along +x: {0, 1} turned by TURN / 4 gives {1, 0}. This has to agree with facing(), or
// belongings would drift away from their house's front.
Vec2 turned_by(float yaw, Vec2 at) {
    const float c = std::cos(yaw), s = std::sin(yaw);
    return {at.x * c + at.y * s, at.y * c - at.x * s};
}

// The x difference goes first, unlike the usual atan2(y, x), so that 0 means +z. The inn at {-4,
// -10.5} looking at {-4, 0} gets atan2(0, 10.5) = 0; the merchant at {10.5, -6} looking at {0, -4}
// gets atan2(-10.5, 2), about -1.38.
float facing(Vec2 from, Vec2 to) { return std::atan2(to.x - from.x, to.y - from.y); }

// Meant for one use: build() adds to `props_` and returns a copy of it, so a second call on the
// same object would give everything twice.
class Layout {
public:
    std::vector<Prop> build() {
        for (const Placed& thing : PLACED)
            put(thing.mesh, thing.at, facing(thing.at, thing.looks_at));
        // Only the place needs FORD added. The yaw depends on the difference of two points, which
        // stays the same when both are shifted.
        for (const Placed& thing : AT_THE_FORD)
            put(thing.mesh, FORD + thing.at, facing(thing.at, thing.looks_at));
        // Has to follow the two loops above, since surround() looks its house up in `props_`.
        for (const Vec2 house : GARDENS) surround(house, GARDEN);
        for (const Vec2 house : ORCHARDS) surround(house, ORCHARD);
        for (const Field& field : FIELDS) add_field(field);
        add_ford();
        add_wall();
        add_harbour();
        add_lamps();
        add_fences();
        add_standing_stones();
        return props_;
    }

private:
    void put(const char* mesh, Vec2 at, float yaw, float scale = 1) {
        // On the strip of the quay things stand at a fixed 0.05 instead of on the land. A crate at
        // {-4.6, 17.3} falls into it, while the store at z 15.2 still takes the height of the
        // land.
        const bool on_quay = at.y > 16.8f && at.y < 19 && std::abs(at.x) < 24;
        props_.push_back({mesh, {at.x, on_quay ? 0.05f : height(at), at.y}, yaw, scale});
    }

    void surround(Vec2 at, std::span<const Belonging> belongings) {
        // The comparison is exact, which works because both tables hold the same literals, at the
        // ford with FORD added to each. The result is used without a test, so a house must stand
        // at each listed place. The height plays no part.
        const auto house = std::ranges::find_if(
            props_, [&](const Prop& prop) { return Vec2(prop.at.x, prop.at.z) == at; });
        // Copied before the loop, because put() may make the vector move its contents and `house`
        // would then point nowhere.
        const float yaw = house->yaw;
        // The fisher's house at {18.5, -9.5} has yaw 0, so its golden flowers land at {19.22,
        // -8.15}.
        for (const auto& [mesh, off, turn] : belongings)
            put(mesh, at + turned_by(yaw, off), yaw + turn);
    }

    void add_field(const Field& field) {
        constexpr float APART = 0.5f, LONG = 2;
        for (int row = 0; row < field.rows; ++row)
            for (int i = 0; i < field.pieces; ++i) {
                // Centres the grid on the field's middle. With 6 pieces and 14 rows this runs from
                // -2.5 to 2.5 and from -6.5 to 6.5, which the spacing below turns into -5 to 5 and
                // -3.25 to 3.25.
                const Vec2 off = Vec2(i, row) - Vec2(field.pieces - 1, field.rows - 1) / 2.0f;
                // The place and the piece take the same turn, so pieces stay in line with their
                // row. Odd rows are turned half round, which keeps neighbouring rows from looking
                // alike.
                put(field.crop, field.at + turned_by(field.turn, off * Vec2(LONG, APART)),
                    field.turn + (row % 2 == 0 ? 0 : TURN / 2));
            }
    }

    // Stones to cross the brook dry-shod. The third one moves, they say.
    void add_ford() {
        for (int i = 0; i < 9; ++i) {
            const auto n = static_cast<std::uint32_t>(i);
            // Nine stones 0.8 apart in x, from -15.4 to -9 as seen from FORD.
            const float x = -15.4f + 0.8f * static_cast<float>(i);
            // They follow a slanting line, from about 7.2 at the first stone down to 4.7 at the
            // last, before chance shifts them a little.
            const Vec2 at = FORD + Vec2(x, x * -0.382f + 1.3f + 0.3f * chance(n, 71));
            // Pushed directly rather than through put(), so that the height is counted from BROOK
            // and not from the land.
            props_.push_back({"stone_flat",
                              {at.x, BROOK + 0.09f, at.y},
                              chance(n, 72) * TURN,
                              0.85f + 0.3f * chance(n, 73)});
        }
    }

    void add_wall() {
        constexpr float Z = GATE.at.z, PART = 5;
        props_.push_back({"gatehouse", GATE.at});
        // A prop of its own at the same place as the gatehouse, and the one prop of this layout
        // with `opens` set.
        props_.push_back({"gate_leaf", GATE.at, 0, 1, true});
        for (const float side : {-1.0f, 1.0f})
            for (int i = 0; i < 3; ++i) {
                // The wall leaves 2.4 free on both sides of the gate's middle. Its pieces are
                // placed by their middles, 4.9, 9.9 and 14.9 away; with the gate at x 3 those to
                // the right stand at 7.9, 12.9 and 17.9.
                const float x = GATE.at.x + side * (2.4f + PART * (static_cast<float>(i) + 0.5f));
                put("wall", {x, Z}, 0);
            }
    }

    void add_harbour() {
        constexpr float PART = 5, QUAY = 19;
        // Ten pieces, with x from -20 to 25. If this row is moved or lengthened, the strip that
        // put() treats as quay has to follow.
        for (int i = -4; i < 6; ++i)
            props_.push_back({"quay", {PART * static_cast<float>(i), 0, QUAY - 1.1f}});
        for (const float x : {-0.3f, 4.4f})  // beside the pier
            props_.push_back({"sea_stairs", {x, -0.05f, QUAY + 0.05f}});
        // Middles at z 21.5, 26.5 and 31.5, leading straight out from the quay at x 2.
        for (int i = 0; i < 3; ++i)
            props_.push_back({"pier", {2, -0.12f, QUAY + PART * (static_cast<float>(i) + 0.5f)}});
        // Two cross pieces at z 28, one on either side of the pier, a quarter turned so that they
        // run along x.
        for (const float side : {-1.0f, 1.0f})
            props_.push_back({"pier", {2 + side * 3.46f, -0.12f, QUAY + PART * 1.8f}, TURN / 4});
        props_.push_back({"landing", {2, -0.12f, QUAY + PART * 3 + 4.2f}});
        props_.push_back({"bridge", {-27.6f, -0.14f, 1.1f}});
        // The boats below are listed with height 0, and adding this sets them 0.12 under SEA
        // without changing x or z.
        const Vec3 water(0, SEA - 0.12f, 0);
        for (const auto& [mesh, at, yaw, scale] :
             {std::tuple{"boat_blue", Vec3(9.6f, 0, 27.4f), 1.9f, 2.1f},
              {"boat_blue", Vec3(-8, 0, 24), 1.2f, 1.6f},
              {"boat_red", Vec3(-0.6f, 0, 24), 1.8f, 1.0f},
              {"boat_red", Vec3(4.5f, 0, 31), 1.5f, 1.0f},
              {"boat_blue", Vec3(-22, 0, 42), 0.4f, 1.0f},
              {"boat_blue", Vec3(38, 0, 58), 2.6f, 1.0f},
              {"boat_red", Vec3(-32.2f, 0, -22), 1.2f, 1.0f}})
            props_.push_back({mesh, at + water, yaw, scale});
    }

    void add_lamps() {
        for (const Vec2 at : {Vec2(7.2f, 4.2f),  // around the square
                              {-1, 8.2f},
                              {-7.2f, 4.2f},
                              {-7.4f, -3.4f},
                              {1.8f, -8.2f},
                              {7.2f, -4.2f},
                              {0.3f, 17.4f},  // along the roads
                              {3.8f, -23.6f},
                              {-20.2f, 2.9f},
                              {-35.4f, 2.9f},
                              {14, 3.6f},
                              {-1, -18.6f}})
            put("lamp", at, facing(at, {0, 0}));
        // These stand on the pier and share its height of -0.12; put() would ask for the height of
        // the land there.
        for (const float z : {22.0f, 32.0f})
            props_.push_back({"lamp", {1.2f, -0.12f, z}, TURN / 4});
        // The product of x and z serves as yaw, which gives neighbours different turns. Angles
        // wrap round, so large values do no harm: 0.65 * 38.6 is about 25.09, just short of four
        // full turns.
        for (const auto& [mesh, x, z] : {std::tuple{"crate", 0.65f, 38.6f},
                                         {"crate", 0.7f, 39.0f},
                                         {"barrel", 3.35f, 38.6f},
                                         {"barrel", 3.4f, 38.9f},
                                         {"barrel", 3.1f, 38.65f}})
            props_.push_back({mesh, {x, 2.88f, z}, x * z});
    }

    // Around fields.
    void add_fences() {
        for (const auto& [from, to] : {std::pair{Vec2(22, -16), Vec2(34, -16)},
                                       {{34, -16}, {38, -32}},
                                       {{-48, 4}, {-57, 8.6f}},
                                       {{-48, 4}, {-51.6f, -4}},
                                       {FORD + Vec2(-9, -15.6f), FORD + Vec2(15, -16.8f)},
                                       {FORD + Vec2(-1, 17.4f), FORD + Vec2(13, 17.4f)}}) {
            // The two ends must differ, as a zero length has no direction to normalize.
            const Vec2 way = glm::normalize(to - from);
            // Pieces are set by their middles, 2 apart and starting 1 from the end: a side of 12
            // gets six of them, one of 16.5 gets eight. The yaw turns a piece's own x axis along
            // the way, hence the minus sign before the z part.
            for (float at = 1; at < glm::distance(from, to); at += 2)
                put("fence", from + way * at, std::atan2(-way.y, way.x));
        }
    }

    void add_standing_stones() {
        for (int i = 0; i < 7; ++i) {
            const float turn = static_cast<float>(i) * TURN / 7;
            const Vec2 at = STONE_CIRCLE + Vec2(std::cos(turn), std::sin(turn)) * 5.5f;
            // This yaw points a stone's +x side at the middle of the circle. The first stone
            // stands 5.5 along +x and is turned half round, so it looks back along -x.
            put("standing_stone", at, -turn + TURN / 2,
                0.85f + 0.3f * chance(static_cast<std::uint32_t>(i), 77));
        }
    }

    // Added to at the end only, so the houses come before whatever searches for them.
    std::vector<Prop> props_;
};

}  // namespace

std::vector<Prop> buildings() { return Layout().build(); }

std::vector<Prop> props() {
    std::vector<Prop> all = buildings();
    // growth() has returned before the first prop is appended, so it sees the buildings alone.
    std::ranges::move(growth(all), std::back_inserter(all));
    return all;
}

}  // namespace kv::sample
