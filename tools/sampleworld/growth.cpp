/*
 * Strews trees, undergrowth and water plants over the land, around the props it is given. `Growth`
 * walks four grids, from coarse to fine, and makes a `Spot` in each cell that is not too far out
 * at sea. Rules about height, water, slope, roads and distances then choose a mesh, and `put` adds
 * it unless something built is too near. Chance depends on the numbers of the cell alone, so the
 * same land and props give the same growth. Plants are not tested against each other; the grids
 * alone space them.
 */
#include "sampleworld/growth.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>
#include <numbers>
#include <span>

#include "sampleworld/chance.h"
#include "sampleworld/land.h"

namespace kv::sample {
namespace {

// A plant or stone of the undergrowth. It grows in patches, and there not everywhere.
struct Sort {
    // The order within a table counts, for `fill` takes the first sort that passes. It also gives
    // each sort its number, so putting one in the middle moves the patches of those after it.
    const char* mesh;
    float share;      // of the room in its patches
    float patch = 1;  // their size; its number gives each sort patches of its own
    float rare = 0;   // 0: they cover everything, 1: nothing
};
constexpr Sort MEADOW[]{
    {"flowers_gold", 0.55f, 7, 0.66f}, {"flowers_white", 0.55f, 8, 0.65f},
    {"flowers_blue", 0.5f, 6, 0.67f},  {"flowers_red", 0.45f, 9, 0.68f},
    {"rock_1", 0.05f, 14, 0.6f},       {"bush_1", 0.03f, 20, 0.5f},
};
constexpr Sort EDGE_OF_WOOD[]{
    {"bush_1", 0.2f, 8, 0.45f}, {"bush_2", 0.16f, 7, 0.5f},       {"fern", 0.4f, 9, 0.4f},
    {"stump", 0.03f},           {"flowers_white", 0.3f, 7, 0.6f},
};
constexpr Sort WOOD[]{
    {"log", 0.02f},
    {"stump", 0.02f},
    {"rock_2", 0.05f, 16, 0.6f},
    {"rock_1", 0.05f, 15, 0.55f},
    {"fern", 0.55f, 11, 0.48f},
    {"bush_1", 0.06f},
};
constexpr Sort HEATH[]{
    {"heather", 0.65f, 12, 0.42f},
    {"rock_1", 0.06f, 14, 0.5f},
    {"rock_2", 0.03f, 17, 0.55f},
    {"bush_1", 0.03f},
};
constexpr Sort TOWN[]{{"flowers_gold", 0.3f, 5, 0.66f}, {"flowers_white", 0.3f, 4, 0.66f}};
constexpr Sort BEACH[]{{"rock_1", 0.03f}, {"log", 0.01f}};
constexpr Sort SHALLOWS[]{{"reeds", 0.85f, 11, 0.45f}};
constexpr Sort STILL_WATER[]{{"lilies", 0.45f, 13, 0.55f}};
constexpr Sort CRAGS[]{{"rock_1", 0.05f}, {"rock_2", 0.05f}, {"rock_3", 0.03f}};

// Trees that stand together. In a wood they grow tall, and players look between their trunks.
struct Stand {
    // `alone` is drawn from evenly, so a name that stands twice comes twice as often: of OAKS half
    // are tree_oak_1, a quarter each tree_oak_2 and tree_birch.
    const char *grove, *tall;
    std::array<const char*, 4> alone;
};
constexpr Stand PINES{
    "grove_pine", "tree_pine_3", {"tree_pine_1", "tree_pine_1", "tree_pine_2", "tree_pine_2"}},
    BIRCHES{
        "grove_birch", "tree_birch_2", {"tree_birch", "tree_birch", "tree_amber", "tree_amber"}},
    OAKS{"grove_beech", "tree_beech", {"tree_oak_1", "tree_oak_2", "tree_oak_1", "tree_birch"}};

// Between WOOD_EDGE and this lies the belt that gets EDGE_OF_WOOD.
constexpr float WITHIN = WOOD_EDGE + 0.06f;  // a wood

using Sorts = std::span<const Sort>;

struct Spot {
    // The later members are worked out from `at`, so it must stay declared before them. Distance
    // to the village is the length of `at`, as the village lies at the origin.
    Vec2 at;
    std::uint32_t seed;
    float y = height(at), wood = kv::sample::wood(at), to_village = glm::length(at),
          to_ford = glm::distance(at, FORD);

    float dice(std::uint32_t number) const { return chance(seed, number); }
};

class Growth {
public:
    explicit Growth(const std::vector<Prop>& built) : built_(built) {}

    // Hands its result away, so it is good for one call.
    std::vector<Prop> grow() {
        every(6.4f, [this](const Spot& spot) { plant_grove(spot); });
        every(3.7f, [this](const Spot& spot) { plant_tree(spot); });
        every(2.5f, [this](const Spot& spot) { fill(spot, sorts_on_land(spot)); });
        every(1.5f, [this](const Spot& spot) { fill(spot, sorts_in_water(spot)); });
        return std::move(grown_);
    }

private:
    // Once in each cell of so long edges.
    template <class Each>
    void every(float cell, Each each) {
        const Vec3 corner = start_of(FIRST) - START;
        // Rounded down: a strip narrower than one cell may stay bare at the far sides.
        const int cells = static_cast<int>(SQUARE_EDGE * SQUARES / cell);
        for (int j = 0; j < cells; ++j)
            for (int i = 0; i < cells; ++i) {
                const auto a = static_cast<std::uint32_t>(i), b = static_cast<std::uint32_t>(j);
                // A random place within the cell, so plants look scattered but cover the land
                // evenly. Swapping the numbers and adding 999 keeps both coordinates from being
                // equal on the diagonal, where a == b.
                const Vec2 at = Vec2(corner.x, corner.z) +
                                (Vec2(i, j) + Vec2(chance(a, b), chance(b, a + 999))) * cell;
                // Seeds differ between cells while there are fewer than 4099 in a row: cell 2, 5
                // gets 2 * 4099 + 5 = 8203.
                if (coast(at) > -4) each(Spot{at, a * 4099 + b});
            }
    }

    void put(const char* mesh, const Spot& spot, float size, float room) {
        // Measured on the map, without height. A refused plant is dropped, not moved.
        if (std::ranges::any_of(built_, [&](const Prop& prop) {
                return glm::distance(Vec2(prop.at.x, prop.at.z), spot.at) < room;
            }))
            return;
        grown_.push_back({mesh,
                          {spot.at.x, spot.y, spot.at.y},
                          spot.dice(3) * 2 * std::numbers::pi_v<float>,
                          size});
    }

    static const Stand& stand_at(const Spot& spot) {
        // The border of the pines wanders with the noise: where that is 0.5, they begin above 23.
        // Below, patches of about 70 decide, so that neighbours are of one kind.
        if (spot.y > 17 + noise(spot.at, 20, 22) * 12) return PINES;
        return noise(spot.at, 70, 23) > 0.6f ? BIRCHES : OAKS;
    }

    static bool bears_trees(const Spot& spot) {
        // Null where there is no water; then height above it does not matter.
        const Water* water = water_at(spot.at);
        return spot.to_village > 34 && spot.to_ford > 24 && spot.y < 50 &&
               (!water || spot.y > water->top + 0.4f) && glm::distance(spot.at, STONE_CIRCLE) > 9 &&
               slope(spot.at) < 0.85f;
    }
    static bool has_room_for_groves(const Spot& spot) {
        // `plant_grove` asks for this and `plant_tree` for its opposite, so no spot is fit for
        // both. Tall single trees are thus left for the places in a wood where a grove is too big:
        // beside roads, on steeper slopes and close to the village.
        return spot.wood > WITHIN && nearest_road(spot.at) > 5.4f && slope(spot.at) < 0.5f &&
               spot.to_village > 44;
    }

    // Around the village much has been cut: weak devices draw all that its square looks at.
    static float density(const Spot& spot) {
        // This step matters for single trees alone, as groves keep further away.
        if (spot.to_village < 44) return 0.12f;
        return spot.to_village < 140 ? 0.22f : 0.82f;
    }

    void plant_grove(const Spot& spot) {
        if (spot.dice(1) < density(spot) && has_room_for_groves(spot) && bears_trees(spot))
            put(stand_at(spot).grove, spot, 0.85f + 0.35f * spot.dice(2), 6);
    }

    void plant_tree(const Spot& spot) {
        constexpr float ALONE = 0.012f;
        // Trees thicken over the edge of a wood: 0.01 inside it the chance is 0.09, at WITHIN 0.54
        // unless `density` caps it. In the open about one cell in 83 is left. ALONE must stay
        // below the smallest density, or the clamp has no valid range.
        const float dense = glm::clamp((spot.wood - WOOD_EDGE) * 9, ALONE, density(spot));
        if (spot.dice(1) > dense || nearest_road(spot.at) < 2.6f || has_room_for_groves(spot) ||
            !bears_trees(spot))
            return;
        const Stand& stand = stand_at(spot);
        put(spot.wood > WITHIN ? stand.tall
                               : stand.alone[static_cast<std::size_t>(spot.dice(5) * 4)],
            spot, 0.85f + 0.4f * spot.dice(2), 3.4f);
    }

    // The first rule that fits wins, so a steep place near the village counts as crag, not as
    // town. An empty result means bare ground.
    static Sorts sorts_on_land(const Spot& spot) {
        if (const Water* water = water_at(spot.at); water && spot.y < water->top + 0.1f) return {};
        const Vec4 ground = cover(spot.at);
        if (ground.w > 0.3f) return {};
        if (ground.y > 0.6f) return BEACH;
        if (spot.y > 50 || slope(spot.at) > 0.85f) return CRAGS;
        if (std::min(spot.to_village - 30, spot.to_ford - 20) < 0) return TOWN;
        if (spot.wood > WITHIN) return WOOD;
        if (spot.wood > WOOD_EDGE) return EDGE_OF_WOOD;
        // Named as spans because arrays of different lengths would turn into plain pointers here
        // and lose their size.
        return spot.y > 24 ? Sorts(HEATH) : Sorts(MEADOW);
    }

    static Sorts sorts_in_water(const Spot& spot) {
        const Water* water = water_at(spot.at);
        if (!water || water->top == SEA || spot.y > water->top + 0.2f) return {};
        // Slightly negative on the bank, up to 0.2 above the water, where reeds still grow. A bed
        // 1.2 deep bears lilies in the lake and nothing in other water.
        const float deep = water->top - spot.y;
        if (deep < 0.7f) return SHALLOWS;
        return water->top == LAKE && deep < 1.7f ? Sorts(STILL_WATER) : Sorts();
    }

    void fill(Spot spot, Sorts sorts) {
        if (sorts.empty() || nearest_road(spot.at) < 1.9f || spot.to_village < 11 ||
            glm::distance(spot.at, STONE_CIRCLE) < 7)
            return;
        // Starts well above the numbers that `put` and the trees use for dice, so that whether a
        // sort grows here says nothing about its size or turn.
        std::uint32_t number = 40;
        for (const Sort& sort : sorts) {
            ++number;
            if (spot.dice(number) > sort.share || noise(spot.at, sort.patch, number) < sort.rare)
                continue;
            // Lilies float, while others stand on the ground. The table is known by its address,
            // so it must not be copied; `spot` is a copy, so the caller's height stays.
            if (sorts.data() == STILL_WATER) spot.y = LAKE;
            // Ends the search even if `put` refuses, so a spot bears one plant at most.
            return put(sort.mesh, spot, 0.8f + 0.5f * spot.dice(2), 2);
        }
    }

    // A reference: the props must outlive this object.
    const std::vector<Prop>& built_;
    std::vector<Prop> grown_;
};

}  // namespace

std::vector<Prop> growth(const std::vector<Prop>& built) { return Growth(built).grow(); }

}  // namespace kv::sample
