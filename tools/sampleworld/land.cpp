/*
 * Works out the ground at a place from its coordinates alone, with constant tables of roads and
 * waters as the only shared data. coast() measures from the shore, and height() builds on it in
 * steps that work on the result of the one before: first hills, then level places, last the waters
 * cut into them. slope() compares heights around a place, and cover() joins height, slope, roads,
 * woods and waters into shares of four ground layers. Nothing is kept between calls, so their
 * order does not matter.
 */
#include "sampleworld/land.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <vector>

#include "sampleworld/chance.h"

namespace kv::sample {
namespace {

// The bounds may fall: smooth(2, 0, x) is 1 up to 0 and 0 from 2 on, and for x = 0.5 it gives
// about 0.84. Equal bounds would divide by zero.
float smooth(float from, float to, float value) {
    const float t = glm::clamp((value - from) / (to - from), 0.0f, 1.0f);
    return t * t * (3 - 2 * t);
}

using Way = std::vector<Vec2>;

float distance_to(const Way& way, Vec2 place) {
    float least = std::numeric_limits<float>::max();
    for (std::size_t i = 1; i < way.size(); ++i) {
        const Vec2 part = way[i] - way[i - 1];
        // The clamp keeps the closest point between both ends of the part. Two equal points in a
        // row would divide by zero.
        const float share =
            glm::clamp(glm::dot(place - way[i - 1], part) / glm::dot(part, part), 0.0f, 1.0f);
        least = std::min(least, glm::distance(place, way[i - 1] + part * share));
    }
    return least;
}

const std::vector<Way> ROADS{
    {{0, 0},
     {0, -12},
     {3, -34},
     {-6, -70},
     {14, -120},
     {10, -180},
     {-30, -250},
     {-20, -380}},                                                     // north
    {{0, 0}, {-12, 1}, {-34, 1}, {-60, -14}, {-84, -52}, {-92, -84}},  // to the lake
    {{-60, -14}, {-130, 10}, {-210, -20}, {-330, 30}},                 // west
    {{0, 0}, {12, 2}, {40, -4}, {70, 14}, {92, 46}},                   // to the lighthouse
    {{40, -4}, {110, -40}, {180, -60}, {290, -30}},                    // east
    {{0, 0}, {2, 17}},                                                 // to the pier
    {{-19, 17.3f}, {21, 17.3f}},                                       // along the quay
    {{180, -60},
     {206, -130},
     {262, -200},
     {296, -258},
     FORD,
     FORD + Vec2(17, -2),
     FORD + Vec2(34, -5)},
};
// From doors to the next road.
const std::vector<Way> LANES{
    {{10, -17}, {0.8f, -17}},
    {{-11, -16.5f}, {0.6f, -16.5f}},
    {{18.5f, -8.6f}, {18.3f, 0.4f}},
    {{19, 6.6f}, {19, 0.4f}},
    {{-18.6f, -7}, {-18.4f, 1}},
    {{-17.8f, 7.4f}, {-18, 1}},
    {{-41, 7}, {-40.4f, 1.2f}, {-38, -1}},
    {{-46.6f, -10.6f}, {-45.6f, -5.8f}},
    {FORD + Vec2(5, -6), FORD + Vec2(5, -0.6f)},
    {FORD + Vec2(-2.4f, -8), FORD + Vec2(-1.4f, 0.4f)},
    {FORD + Vec2(12.6f, -4.2f), FORD + Vec2(9.4f, -1.1f)},
    {FORD + Vec2(-3.1f, 7.4f), FORD + Vec2(-4, 1.6f)},
    {FORD + Vec2(4.9f, 8), FORD + Vec2(4.3f, -0.5f)},
    {FORD + Vec2(13.2f, 5.3f), FORD + Vec2(10.4f, 1), FORD + Vec2(10, -1.2f)},
    {FORD + Vec2(-19.7f, -6), FORD + Vec2(-18, 6.6f)},
    {FORD + Vec2(21.3f, -7.6f), FORD + Vec2(20.8f, -2.8f)},
    {FORD + Vec2(22.2f, 2.6f), FORD + Vec2(22, -2.8f)},
    {FORD + Vec2(-6.8f, -7), FORD + Vec2(-6, 2)},
};
// Added to the distance from a lane. Paving fades between 1 and 1.9 from the middle of a road, so
// for a lane that becomes 0.2 to 1.1.
constexpr float NARROWER = 0.8f;  // lanes than roads, on either side
// An arm of the sea that reaches inland west of the village.
const Way INLET{{-24, 90}, {-28, 30}, {-27, -6}, {-38, -40}, {-52, -58}};

// From the middle of the brook, which winds southwards past the town. Everybody can wade through.
float to_brook(Vec2 place) {
    constexpr float HALF = 44;
    const Vec2 at = place - FORD;
    // The middle swings between 8 and 16 west of FORD. Beyond 44 to the north or south the second
    // part grows from 0, so the brook ends there.
    return glm::length(
        Vec2(at.x + 12 - 4 * std::sin(at.y / 11 + 0.5f), std::max(std::abs(at.y) - HALF, 0.0f)));
}

}  // namespace

// The first match wins, so the lake must stand before the sea in WATERS: its box reaches to z =
// -76, that of the sea begins at -80, and the strip they share belongs to the lake.
const Water* water_at(Vec2 place) {
    const auto* found = std::ranges::find_if(WATERS, [&](const Water& water) {
        return glm::clamp(place, water.least, water.most) == place;
    });
    return found == std::end(WATERS) ? nullptr : found;
}

// The shore depends on x alone: at (6, 20) the result is 0, at (6, 0) it is 20. Within 24 of the
// middle nothing is ragged, which keeps the shore before the village even.
float coast(Vec2 place) {
    const float bay =
        20 + smooth(30, 110, std::abs(place.x - 6)) * 62 + smooth(150, 420, std::abs(place.x)) * 60;
    const float ragged =
        (noise({place.x, 0}, 46, 1) - 0.5f) * 22 * smooth(24, 60, std::abs(place.x));
    return bay + ragged - place.y;
}

float nearest_road(Vec2 place) {
    float least = std::numeric_limits<float>::max();
    for (const Way& road : ROADS) least = std::min(least, distance_to(road, place));
    for (const Way& lane : LANES) least = std::min(least, distance_to(lane, place) + NARROWER);
    return least;
}

float wood(Vec2 place) { return noise(place, 44, 21); }

float height(Vec2 place) {
    const float inland = coast(place), far = glm::length(place);
    // Beach, meadows, hills, and mountains where the map ends.
    float y = inland < 0 ? SEA - 0.2f + std::max(inland * 0.16f, -14.0f)
                         : SEA - 0.2f + 1.3f * smooth(0, 9, inland);
    const float hills = smooth(26, 190, inland);
    const float waves =
        noise(place, 92, 2) * 0.62f + noise(place, 38, 3) * 0.27f + noise(place, 15, 4) * 0.11f;
    y += hills * (waves * 46 - 5) + smooth(8, 40, inland) * (waves - 0.45f) * 4;
    const float edge =
        glm::length(glm::max(Vec3(-place.x - 430, place.x - 250, -place.y - 440), Vec3(0)));
    y += smooth(0, 170, edge) * smooth(10, 90, inland) * (30 + 60 * noise(place, 54, 5));
    // A floor under the land: from 12 inland on it is 0, so no hollow sinks below the sea. Out at
    // sea it falls to SEA - 15, under the deepest bed of SEA - 14.2, and changes nothing.
    y = std::max(y, SEA + 1.1f * smooth(2, 12, inland) - 15 * smooth(2, 0, inland));
    // The road to the lighthouse ends on a rock.
    y = std::lerp(y, 4.5f + noise(place, 9, 6), smooth(22, 8, glm::distance(place, Vec2(95, 52))));
    // Flat where people live.
    y = std::lerp(0.0f, y, smooth(VILLAGE_SIZE, VILLAGE_SIZE + 26, far));
    // The step above has also levelled the sea near the village to 0. This cuts the harbour out
    // again, from 0 at 2.6 inland down to -3.5 at 1.2.
    if (far < VILLAGE_SIZE + 26 && inland < 3)
        y = std::min(y, std::lerp(SEA - 2.4f, 0.0f, smooth(1.2f, 2.6f, inland)));

    const float lake = glm::distance(place, LAKE_AT) + (noise(place, 17, 7) - 0.5f) * 14;
    y = std::lerp(LAKE + 1.1f, y, smooth(LAKE_SIZE + 22, LAKE_SIZE + 80, lake));
    // The ground was levelled to 6.1 and sinks by up to 7, so the bed lies at -0.9 and the
    // waterline about 43 from the middle.
    y -= 7 * smooth(LAKE_SIZE + 10, LAKE_SIZE * 0.55f, lake);

    const float brook = to_brook(place) + noise(place, 7, 10) - 0.5f;
    // Multiplied, so that being near either the brook or the town is enough to level the ground at
    // 31.
    y = std::lerp(BROOK + 0.5f, y,
                  smooth(6, 50, brook) * smooth(17, 60, glm::distance(place, FORD)));
    // From 31 down to 30.15, which leaves 0.35 of water.
    y -= 0.85f * smooth(3.2f, 1.4f, brook);

    const float arm = distance_to(INLET, place) + (noise(place, 8, 8) - 0.5f) * 2;
    const float wide = 4.2f;
    // Both steps only ever lower the ground: banks sink towards SEA + 0.9, then the channel is
    // dug, and a deeper sea bed at its mouth stays.
    y = std::min(y, std::lerp(SEA + 0.9f, std::max(y, SEA + 0.9f), smooth(wide, wide + 16, arm)));
    return std::min(y, std::lerp(y, SEA - 2.4f, smooth(wide + 1, wide - 2, arm)));
}

float slope(Vec2 place) {
    constexpr float STEP = 1.5f;
    const Vec2 x(STEP, 0), z(0, STEP);
    return glm::length(
               Vec2(height(place + x) - height(place - x), height(place + z) - height(place - z))) /
           (2 * STEP);
}

Vec4 cover(Vec2 place) {
    const float y = height(place), ragged = noise(place, 5, 9), far = glm::length(place);
    const float paved =
        std::max({smooth(9.5f, 7.5f, far + ragged * 1.5f),
                  smooth(6.2f, 4.6f, glm::distance(place, FORD_SQUARE) + ragged * 1.5f),
                  smooth(1.9f, 1.0f, nearest_road(place) + (ragged - 0.5f) * 0.9f)});
    // Far from the towns nobody has laid stones.
    const float wild = smooth(44, 56, std::min(far, glm::distance(place, FORD)) + ragged * 6);
    const Water* water = water_at(place);
    // With ragged at 0.5, sand by the sea is full up to 0.3 above the water and gone at 0.95; by
    // the brook these shrink to about 0.1 and 0.33. Ground under water is sandy too.
    const float sandy =
        water ? smooth(1, 0.35f, (y - water->top) / water->beach + ragged * 0.5f - 0.2f) : 0;
    const float bare = std::max(smooth(0.55f, 0.95f, slope(place) + (ragged - 0.5f) * 0.25f),
                                smooth(46, 62, y + ragged * 12));
    // Under trees lie last year's leaves. What the village looks at stays plain: it is busy enough
    // for weak devices.
    const float litter = smooth(WOOD_EDGE + 0.04f, WOOD_EDGE + 0.16f, wood(place)) *
                         smooth(0.25f, 0.75f, ragged) * 0.48f * smooth(110, 135, far);
    Vec4 share(0);
    float left = 1;
    // Each entry takes its part of what the earlier ones left, so the order is a ranking and the
    // shares add up to 1. In a town, paved 0.5 and bare 0.5 give path 0.5, rock 0.25 and at most
    // 0.25 for the rest.
    for (const auto& [layer, part] : {std::pair{3, paved * (1 - wild) * (y > SEA ? 1.0f : 0.0f)},
                                      {1, paved * wild},
                                      {2, bare},
                                      {1, sandy},
                                      {1, litter}}) {
        const float taken = part * left;
        share[layer] += taken;
        left -= taken;
    }
    share[0] = left;
    return share;
}

}  // namespace kv::sample
