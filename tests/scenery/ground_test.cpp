/*
 * Reads one sample square into its ground, cover and water and compares them with independent
 * measures, mostly rays cast at random points. The fixture writes the files before it reads them,
 * so each test starts from fresh data. Other tests build tiny inputs of their own, where the
 * expected numbers can be worked out by hand.
 */
#include "scenery/ground.h"

#include <gmock/gmock.h>

#include "core/assets.h"
#include "engine/base/json.h"
#include "engine/scene/rays.h"
#include "engine/scene/world3d.h"
#include "faces/coordinates.h"
#include "scenery/coarse_mesh.h"
#include "scenery/water_mesh.h"
#include "scenery/waters.h"
#include "support/sample_square.h"
#include "support/test_engine.h"

namespace kv {
namespace {

struct Land : TestEngine {
    WorldFiles map{files};
    const Assets assets{files, {}};

    const Vec3 start{0};
    const std::string folder = "world:/maps/20_18/";
    // Writes the square first, because the description and the files beside it must exist before
    // Ground or GroundCover reads them.
    Value form() {
        write_sample_square(map, {20, 18});
        return parse_json(assets.text(folder + "square.json"), folder);
    }
    GroundPtr ground() { return Ground::read(assets, folder, form(), start); }
    GroundCover cover() { return {assets, folder, form(), start, 256}; }
};

TEST(Ground, its_heights_are_those_that_rays_find) {
    Land land;
    const auto ground = land.ground();
    auto& world = land.tree.root().make<World3D>();
    // The pointer to the heights shares ownership of the ground, so the samples live as long as
    // the map uses them.
    world.make<HeightMap>(HeightMap::Heights(ground, &ground->heights()), ground->cells(),
                          ground->cell(), "terrain");
    for (int i = 0; i < 200; ++i) {
        const auto x = static_cast<float>(land.chance.real(0, SQUARE_EDGE));
        const auto z = static_cast<float>(land.chance.real(0, SQUARE_EDGE));
        // The ray falls straight down, so its hit is the surface at exactly x and z. Both sides
        // must split a cell into the same triangles, or they would differ between the samples.
        const auto hit = world.rays().nearest({x, 100, z}, {x, -100, z});
        ASSERT_TRUE(hit);
        EXPECT_NEAR(ground->height_at(x, z), hit->point.y, 0.001f);
    }
}

TEST(Ground, grass_grows_on_its_layer_only) {
    Land land;
    const GroundCover cover = land.cover();
    const auto grass = [&](float x, float z) {
        return cover.grass_at(x * SQUARE_EDGE, z * SQUARE_EDGE);
    };
    EXPECT_GT(grass(0.4f, 0.4f), 0.9f);   // on the hill
    EXPECT_LT(grass(0.02f, 0.5f), 0.1f);  // in the bay
}

TEST(Ground, a_piece_shows_only_layers_that_lie_there) {
    Land land;
    const GroundCover cover = land.cover();
    // There is one flag for each of the four layers. The piece in the bay has just the second and
    // the one on the hill the first and third, so they share none.
    EXPECT_THAT(cover.layers_on(0, 4),
                testing::ElementsAre(false, true, false, false));  // in the bay
    EXPECT_THAT(cover.layers_on(4, 4),
                testing::ElementsAre(true, false, true, false));  // on the hill
}

TEST(Ground, two_squares_agree_about_the_light_between_them) {
    constexpr int CELLS = 64;
    Land land;
    const auto write = [&](int first) {  // one long wave over both
        Bytes heights;
        for (int j = 0; j <= CELLS; ++j)
            for (int i = 0; i <= CELLS; ++i) {
                // The values run from 10,000 to 50,000 and so fit into 16 bits; they are stored
                // with the low byte first.
                const auto height = static_cast<std::uint16_t>(
                    30'000 + 20'000 * std::sin(static_cast<float>(first + i) * 0.11f));
                heights.push_back(static_cast<std::uint8_t>(height & 255));
                heights.push_back(static_cast<std::uint8_t>(height >> 8));
            }
        // Both squares use the same path, so the left one must be read before the right one
        // overwrites it. The declaration below ensures this, as its parts are evaluated in order.
        land.map.write("a/heights.u16", text_of(heights));
        const Value form = parse_json(R"({"ground": {"cells": 64, "low": 0, "high": 60}})", "form");
        return Ground::read(land.assets, "world:/a/", form, Vec3(0));
    };
    const auto left = write(0), right = write(CELLS);
    // Column 64 of the left square and column 0 of the right are the same point of the wave. For
    // unit normals, 0.999 allows an angle of about 2.6 degrees, so no seam shows in the light.
    EXPECT_GT(glm::dot(left->normal(CELLS, 9), right->normal(0, 9)), 0.999f);
}

TEST(Water, covers_what_lies_below_it) {
    constexpr float SHORE = 4;  // the rise of the steepest cell, which is covered as a whole
    Land land;
    const auto ground = land.ground();
    // The box has its top at 0, so the ray from 1 to -1 below crosses the surface wherever there
    // is one.
    const MeshData water = water_mesh({{0, -20, 0}, {SQUARE_EDGE, 0, SQUARE_EDGE}}, ground.get());
    auto& world = land.tree.root().make<World3D>();
    world.make<Solid>().add(Triangles::make(water.positions, water.surfaces[0].indices), "water");
    for (int i = 0; i < 500; ++i) {
        const auto x = static_cast<float>(land.chance.real(0.1, SQUARE_EDGE - 0.1));
        const auto z = static_cast<float>(land.chance.real(0.1, SQUARE_EDGE - 0.1));
        const float height = ground->height_at(x, z);
        const bool covered = world.rays().nearest({x, 1, z}, {x, -1, z}).has_value();
        // Ground below 0 must be covered and ground above SHORE must not; in between both are
        // allowed, as cells are covered whole.
        EXPECT_TRUE(height >= 0 || covered) << x << ", " << z;
        EXPECT_FALSE(height > SHORE && covered) << x << ", " << z;
    }
}

TEST(Water, without_a_width_covers_nothing) {
    // The box has no extent along x, and no ground is given, so the result must be empty without
    // looking at either.
    EXPECT_TRUE(water_mesh({{0, -20, 0}, {0, 0, 100}}, nullptr).positions.empty());
}

TEST(CoarseMesh, keeps_the_shape_with_fewer_triangles) {
    Land land;
    const auto ground = land.ground();
    const MeshData fine = ground->patch(1, 1, 1), coarse = coarse_mesh(fine, 20);
    // Less than a quarter of the triangles may remain, but more than one, and the half diagonal of
    // the bounds must keep over 70 percent of its length, so the shape has not collapsed.
    EXPECT_LT(coarse.surfaces[0].indices.size() * 4, fine.surfaces[0].indices.size());
    EXPECT_GT(coarse.surfaces[0].indices.size(), 3u);
    const Box3 box = Mesh::make(fine)->bounds(), kept = Mesh::make(coarse)->bounds();
    EXPECT_GT(glm::length(kept.half()), glm::length(box.half()) * 0.7f);
}

TEST(Waters, hold_the_points_in_their_boxes) {
    Waters waters;
    // The boxes overlap from 5 to 10 in x and z but not in height, so a point at 6, 6 can belong
    // to either.
    waters.add({1, {{0, -10, 0}, {10, 0, 10}}});
    waters.add({2, {{5, 20, 5}, {15, 30, 15}}});  // a lake on a hill
    EXPECT_EQ(waters.top({6, -1, 6}), 0);
    // A point just above the surface still counts as in the water, at 0.01 but no longer at 0.1.
    EXPECT_EQ(waters.top({6, 0.01f, 6}), 0);
    EXPECT_EQ(waters.top({6, 0.1f, 6}), std::nullopt);
    EXPECT_EQ(waters.top({6, 25, 6}), 30);
    // Without a height the highest surface wins. Once the lake is removed the sea below it is
    // found again, and at 11, where just the lake lay, nothing is left.
    EXPECT_EQ(waters.top_at(6, 6), 30);
    waters.remove(2);
    EXPECT_EQ(waters.top_at(6, 6), 0);
    EXPECT_EQ(waters.top_at(11, 6), std::nullopt);
}

}  // namespace
}  // namespace kv
