/*
 * Checks ray queries against triangles, height maps and pick areas in a live world. The fixture
 * owns an engine, makes a world in its tree and asks that world's ray space; a helper sends a ray
 * straight down at a given x. No frame runs between a change and the next question, so the answers
 * must follow moves, switches and removals at once.
 */
#include "engine/scene/rays.h"

#include <gtest/gtest.h>

#include "engine/base/tree.h"
#include "engine/scene/world3d.h"
#include "support/test_engine.h"

namespace kv {
namespace {

// Lies on the ground, 2 m wide; its outside is above, or below when turned round.
TrianglesPtr triangle(bool turned_round = false) {
    // Taken as 0, 1, 2 the first two edges have a cross product along +y; swapping the last two
    // corners flips it.
    return Triangles::make(
        {{-1, 0, 1}, {1, 0, 1}, {0, 0, -1}},
        turned_round ? std::vector<std::uint32_t>{0, 2, 1} : std::vector<std::uint32_t>{0, 1, 2});
}

struct Rays : testing::Test {
    std::optional<RayHit> down(float x, const RayFilter& filter = {}) {
        return space.nearest({x, 5, 0}, {x, -5, 0}, filter);
    }

    TestEngine engine;
    World3D& world = engine.tree.root().make<World3D>();
    RaySpace& space = world.rays();
};

TEST_F(Rays, both_faces_are_hit_and_the_normal_points_back) {
    for (const bool turned_round : {false, true}) {
        auto& solid = world.make<Solid>();
        solid.add(triangle(turned_round), "floor");
        // Mirroring in x reverses the winding, yet the hit must still be found. As the second
        // shape added to the solid it is part 1.
        solid.add(triangle(turned_round), "mirrored",
                  {Mat3(-1, 0, 0, 0, 1, 0, 0, 0, 1), {4, 1, 0}});
        const auto floor = down(0), mirrored = down(4);
        ASSERT_TRUE(floor && mirrored);
        EXPECT_EQ(floor->source, "floor");
        EXPECT_EQ(mirrored->source, "mirrored");
        EXPECT_EQ(mirrored->part, 1);
        EXPECT_NEAR(floor->normal.y, 1, 1e-5f);
        EXPECT_NEAR(mirrored->point.y, 1, 1e-5f);
        EXPECT_NEAR(space.nearest({0, -5, 0}, {0, 5, 0})->normal.y, -1, 1e-5f);
        EXPECT_EQ(down(0, {.skip_back_faces = true}).has_value(), !turned_round);
        EXPECT_FALSE(down(9));
        // Gone before the next pass, which puts the same shapes in the same place.
        solid.free_now();
    }
    // Index 1 has no position here, and make answers with null.
    EXPECT_FALSE(Triangles::make({{0, 0, 0}}, {0, 0, 1}));
}

TEST_F(Rays, a_height_map_is_hit_as_its_triangles_are) {
    constexpr int CELLS = 9;
    constexpr float CELL = 0.7f, EDGE = CELLS * CELL;
    const auto real = [&](double from, double to) {
        return static_cast<float>(engine.chance.real(from, to));
    };
    std::vector<float> heights;
    std::vector<Vec3> corners;
    std::vector<std::uint32_t> indices;
    for (std::uint32_t j = 0; j <= CELLS; ++j)
        for (std::uint32_t i = 0; i <= CELLS; ++i) {
            heights.push_back(real(0, 2));
            corners.emplace_back(static_cast<float>(i) * CELL, heights.back(),
                                 static_cast<float>(j) * CELL);
            // The diagonal of a cell runs from a to c + 1, and the height map has to split its
            // cells the same way. The first cell gives 0, 10, 11 and 0, 11, 1.
            const std::uint32_t a = j * (CELLS + 1) + i, c = a + CELLS + 1;
            if (i < CELLS && j < CELLS)
                indices.insert(indices.end(), {a, c, c + 1, a, c + 1, a + 1});
        }
    auto& solid = world.make<Solid>();
    solid.add(Triangles::make(corners, indices), "triangles");
    auto& map = world.make<HeightMap>(std::make_shared<const std::vector<float>>(heights), CELLS,
                                      CELL, "heights");
    int hits = 0;
    for (int i = 0; i < 500; ++i) {
        const Vec3 from{real(-1, EDGE + 1), real(-1, 4), real(-1, EDGE + 1)};
        // Every fifth ray is exactly upright and so never leaves its cell; the others may start or
        // end up to 1 outside the map, or below it.
        const Vec3 to = i % 5 == 0 ? from - Vec3(0, 4, 0)
                                   : Vec3(real(-1, EDGE + 1), real(-1, 4), real(-1, EDGE + 1));
        const RayFilter filter{.skip_back_faces = i % 2 == 0};
        // Both shapes fill the same place, so only one is solid at a time. The triangles give the
        // answer that the map must match.
        solid.set_solid(true);
        map.set_solid(false);
        const auto expected = space.nearest(from, to, filter);
        solid.set_solid(false);
        map.set_solid(true);
        const auto found = space.nearest(from, to, filter);
        ASSERT_EQ(found.has_value(), expected.has_value()) << i;
        if (!found) continue;
        ++hits;
        EXPECT_NEAR(found->fraction, expected->fraction, 0.001f);
        EXPECT_GT(glm::dot(found->normal, expected->normal), 0.999f);
        EXPECT_EQ(found->source, "heights");
    }
    // Without enough hits the loop would mostly compare misses with misses.
    EXPECT_GT(hits, 100);
}

TEST_F(Rays, a_change_counts_at_once) {
    auto& house = world.make<Node3D>();
    auto& door = house.make<Solid>();
    door.add(triangle(), "door");
    EXPECT_TRUE(down(0));
    house.set_position({20, 0, 0});
    EXPECT_FALSE(down(0));
    EXPECT_TRUE(down(20));
    door.set_solid(false);
    EXPECT_FALSE(down(20));
    door.set_solid(true);
    EXPECT_TRUE(down(20));
    auto parked = house.take();
    EXPECT_FALSE(down(20));
    world.add(std::move(parked));
    EXPECT_TRUE(down(20));
}

TEST_F(Rays, areas_are_found_from_front_to_back) {
    world.make<Solid>().add(triangle(), "ground");
    for (int i = 0; i < 4; ++i) {
        auto& area = i % 2 ? world.make<PickArea>(Vec3(1)) : world.make<PickArea>(0.5f, 1.0f);
        area.set_position({0, i, 0});
        area.user = 10 + i;
    }
    std::array<RayHit, 3> hits;
    const RayFilter areas{.layers = RayFilter::AREAS};
    // Four areas lie on the way but there is room for three: those at y = 3, 2 and 1, with users
    // 13, 12 and 11. The nearest is a cube of side 1, so its top is at 3.5.
    ASSERT_EQ(space.all({0, 9, 0}, {0, -9, 0}, hits, areas), 3);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(hits[i].user, 13u - i);
    EXPECT_NEAR(hits[0].point.y, 3.5f, 0.01f);

    const Ref<Node3D> first[]{hits[0].owner};
    EXPECT_EQ(
        space.nearest({0, 9, 0}, {0, -9, 0}, {.layers = RayFilter::AREAS, .excluded = first})->user,
        12u);
    // The default filter passes through the areas above the ground.
    EXPECT_EQ(down(0)->source, "ground");
}

}  // namespace
}  // namespace kv
