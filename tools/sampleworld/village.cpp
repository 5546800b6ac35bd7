#include "sampleworld/village.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

#include "sampleworld/chance.h"
#include "sampleworld/land.h"

namespace kv::sample {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;

// Something whose front looks at another place.
struct Placed {
    const char* mesh;
    Vec2 at, looks_at;
};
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
    {"house_cottage", {-44, -4}, {-44, 10}},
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
    {"hay", {-47, 0.2f}, {3, 0}},
    {"cart", {24.5f, -20.5f}, {0, 0}},
    {"campfire", {-97, -78}, {0, 0}},
    {"stump", {-95.6f, -78.6f}, {0, 0}},
    {"stump", {-98.3f, -76.8f}, {0, 0}},
};

// Seen from `FORD`.
constexpr Placed AT_THE_FORD[]{
    {"house_inn", {5, -7.5f}, {5, 0}},      {"house_cottage", {-2.6f, -9}, {0, 0}},
    {"house_tall", {13.5f, -5}, {8, 0}},    {"house_fisher", {-3, 8.4f}, {-4, 0}},
    {"house_cottage", {5, 9}, {4, 0}},      {"house_store", {14, 6.5f}, {10, 0}},
    {"house_cottage", {-20, -7}, {-18, 0}}, {"well", {3.2f, 4.4f}, {0, 0}},
    {"signpost", {-5.6f, -2.2f}, {0, 9}},   {"bench", {2, -5.4f}, {2, 0}},
    {"barrel", {8, -5.4f}, {0, 0}},         {"crate", {10.6f, 5}, {0, 0}},
    {"cart", {9, 3.4f}, {20, 3}},           {"hay", {-16.4f, -5}, {0, 0}},
    {"hay", {-17.6f, -3.6f}, {3, 0}},       {"lamp", {-6, 2.4f}, {-6, 0}},
    {"lamp", {-16, 3.8f}, {-16, 8}},        {"lamp", {6, 2.4f}, {6, 0}},
};

float facing(Vec2 from, Vec2 to) { return std::atan2(to.x - from.x, to.y - from.y); }

class Layout {
public:
    std::vector<Prop> build() {
        for (const Placed& thing : PLACED)
            put(thing.mesh, thing.at, facing(thing.at, thing.looks_at));
        for (const Placed& thing : AT_THE_FORD)
            put(thing.mesh, FORD + thing.at, facing(thing.at, thing.looks_at));
        add_wall();
        add_harbour();
        add_lamps();
        add_fences();
        add_standing_stones();
        return props_;
    }
    std::vector<Prop> build_and_grow() {
        build();
        grow();
        return std::move(props_);
    }

private:
    void put(const char* mesh, Vec2 at, float yaw, float scale = 1) {
        const bool on_quay = at.y > 16.8f && at.y < 19 && std::abs(at.x) < 24;
        props_.push_back({mesh, {at.x, on_quay ? 0.05f : height(at), at.y}, yaw, scale});
    }

    void add_wall() {
        constexpr float Z = GATE.at.z, PART = 5;
        props_.push_back({"gatehouse", GATE.at});
        props_.push_back({"gate_leaf", GATE.at, 0, 1, true});
        for (const float side : {-1.0f, 1.0f})
            for (int i = 0; i < 3; ++i) {
                const float x = GATE.at.x + side * (2.4f + PART * (static_cast<float>(i) + 0.5f));
                put("wall", {x, Z}, 0);
            }
    }

    void add_harbour() {
        constexpr float PART = 5, QUAY = 19;
        for (int i = -4; i < 6; ++i)
            props_.push_back({"quay", {PART * static_cast<float>(i), 0, QUAY - 1.1f}});
        for (int i = 0; i < 3; ++i)
            props_.push_back({"pier", {2, -0.12f, QUAY + PART * (static_cast<float>(i) + 0.5f)}});
        for (const float side : {-1.0f, 1.0f})
            props_.push_back({"pier", {2 + side * 3.46f, -0.12f, QUAY + PART * 1.8f}, TURN / 4});
        props_.push_back({"landing", {2, -0.12f, QUAY + PART * 3 + 4.2f}});
        props_.push_back({"bridge", {-27.6f, -0.14f, 1.1f}});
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
        for (const float z : {22.0f, 32.0f})
            props_.push_back({"lamp", {1.2f, -0.12f, z}, TURN / 4});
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
                                       {{-50, 3}, {-38, 4}},
                                       {{-50, 3}, {-52, -10}}}) {
            const Vec2 way = glm::normalize(to - from);
            for (float at = 1; at < glm::distance(from, to); at += 2)
                put("fence", from + way * at, std::atan2(-way.y, way.x));
        }
    }

    void add_standing_stones() {
        for (int i = 0; i < 7; ++i) {
            const float turn = static_cast<float>(i) * TURN / 7;
            const Vec2 at = STONE_CIRCLE + Vec2(std::cos(turn), std::sin(turn)) * 5.5f;
            put("standing_stone", at, -turn + TURN / 2,
                0.85f + 0.3f * chance(static_cast<std::uint32_t>(i), 77));
        }
    }

    bool is_taken(Vec2 at, float room) const {
        return std::any_of(props_.begin(), props_.begin() + built_, [&](const Prop& prop) {
            return glm::distance(Vec2(prop.at.x, prop.at.z), at) < room;
        });
    }

    void grow() {
        built_ = std::ssize(props_);
        constexpr float CELL = 5.2f;
        const Vec3 corner = start_of(FIRST) - START;
        const int cells = static_cast<int>(SQUARE_EDGE * SQUARES / CELL);
        for (int j = 0; j < cells; ++j)
            for (int i = 0; i < cells; ++i) {
                const auto a = static_cast<std::uint32_t>(i), b = static_cast<std::uint32_t>(j);
                grow_at(Vec2(corner.x, corner.z) +
                            (Vec2(i, j) + Vec2(chance(a, b), chance(b, a + 999))) * CELL,
                        a * 4099 + b);
            }
    }

    void grow_at(Vec2 at, std::uint32_t seed) {
        const float y = height(at), dice = chance(seed, 1), size = 0.8f + 0.5f * chance(seed, 2),
                    yaw = chance(seed, 3) * TURN;
        const float wood = noise(at, 44, 21), steep = slope(at);
        if (nearest_road(at) < 2.6f || glm::distance(at, STONE_CIRCLE) < 9) return;
        if (const Water* water = water_at(at); water && y < water->top + 0.15f) {
            if (y > water->top - 0.45f && coast(at) > 0 && dice < 0.5f) put("reeds", at, yaw, size);
            return;
        }
        const float to_town = std::min(glm::length(at), glm::distance(at, FORD));
        if ((to_town < 34 && (dice < 0.72f || to_town < 12 || is_taken(at, 3.4f))) ||
            is_taken(at, 3))
            return;
        const auto pick = [&](std::initializer_list<const char*> meshes) {
            put(meshes.begin()[static_cast<std::size_t>(chance(seed, 5) *
                                                        static_cast<float>(meshes.size()))],
                at, yaw, size);
        };
        if (y > 50 || steep > 0.85f) {
            if (dice < 0.16f) pick({"rock_1", "rock_2", "rock_3"});
        } else if (dice < (wood - 0.36f) * 2.4f) {
            if (y > 17 + noise(at, 20, 22) * 12)
                pick({"tree_pine_1", "tree_pine_1", "tree_pine_2"});
            else if (noise(at, 70, 23) > 0.6f)
                pick({"tree_birch", "tree_birch", "tree_amber"});
            else
                pick({"tree_oak_1", "tree_oak_2", "tree_oak_1", "tree_birch", "tree_pine_2"});
        } else if (dice > 0.5f && glm::distance(at, FORD) < 70) {
            pick({"heather"});
        } else if (dice > 0.9f) {
            pick({"bush_1", "bush_2", "flowers_blue", "flowers_gold", "flowers_gold", "rock_1",
                  "stump", "tree_oak_1"});
        }
    }

    std::vector<Prop> props_;
    std::ptrdiff_t built_ = 0;  // of them, not grown
};

}  // namespace

std::vector<Prop> buildings() { return Layout().build(); }

std::vector<Prop> props() { return Layout().build_and_grow(); }

}  // namespace kv::sample
