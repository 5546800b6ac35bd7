/*
 * Loads small sample squares into a real scene and checks what comes of their files: ground,
 * columns, lamps, water and doors. Loading goes on over many frames, so most tests start a square
 * with load_square and then run load_all until the queue is empty. The results are read through
 * rays, floor heights, water levels and counts of lamps or nodes. Others drop squares, damage
 * their files or change settings to see that nothing stays behind or gets stuck.
 */
#include "scenery/gfx.h"

#include <malloc.h>

#include "core/config.h"
#include "engine/files/image_codec.h"
#include "engine/scene/camera.h"
#include "engine/scene/label3d.h"
#include "engine/scene/rays.h"
#include "faces/coordinates.h"
#include "scenery/mover_node.h"
#include "scenery/surfaces.h"
#include "support/sample_model.h"
#include "support/sample_square.h"
#include "support/test_client.h"
#include "support/wait_until.h"

namespace kv {
namespace {

// Members are built in the order they are declared, so the world exists before what is made in it.
// The constructor body then writes two neighbouring squares, before any test can load one.
struct Land : TestClient {
    Land() {
        write_sample_square(map, {20, 18});
        write_sample_square(map, {21, 18});
        camera.make_current();
    }
    // The queue moves on only as frames run, so waiting without them might never end.
    void load_all() {
        wait_until([&] {
            frame();
            return gfx.queue_size() == 0;
        });
    }

    WorldFiles map{files};
    World3D& world = tree.root().make<World3D>();
    Gfx& gfx = world.make<Gfx>(world);
    Camera& camera = world.make<Camera>();
    Node3D& first = world.make<Node3D>();
};

// Takes x and z as parts of the edge of square 20_18, which starts at the origin: 0.5 and 0.5 is
// its middle, at the height of the ground there.
Vec3 on_ground(float x, float z) { return {x * SQUARE_EDGE, sample_height(x, z), z * SQUARE_EDGE}; }

TEST(Gfx, the_first_square_has_its_floor_at_once) {
    Land land;
    int collisions = 0;
    land.gfx.collision_added().connect(land.world, [&](const std::string& key) {
        EXPECT_EQ(key, "20_18");
        ++collisions;
    });
    // A square that nobody has asked for counts as finished, so that waiting for it does not hang.
    EXPECT_EQ(land.gfx.square_progress("20_18"), 1);
    land.gfx.load_square("20_18", land.first, Gfx::Floor::at_once);
    // The signal came from within load_square, before any frame had run. The remaining collisions
    // follow during load_all.
    EXPECT_EQ(collisions, 1);
    EXPECT_EQ(land.first.children().size(), 1u);  // a frame waits for nothing else
    EXPECT_GT(land.gfx.square_progress("20_18"), 0);
    EXPECT_LT(land.gfx.square_progress("20_18"), 1);
    const Vec3 hill = on_ground(0.5f, 0.5f);
    EXPECT_NEAR(land.gfx.floor_y(hill + Vec3(0, 0.5f, 0)), hill.y, 0.1f);
    land.load_all();
    EXPECT_EQ(land.gfx.square_progress("20_18"), 1);
    EXPECT_GT(collisions, 1);
}

TEST(Gfx, rays_tell_what_stands_there) {
    Land land;
    land.gfx.load_square("20_18", land.first);
    land.load_all();
    // The ray has its middle at the given point and must hit something, as the result is read
    // without a check.
    const auto hit = [&](Vec3 at, Vec3 way) {
        return land.world.rays().nearest(at - way, at + way)->source;
    };
    const Vec3 column = on_ground(0.3f, 0.3f) + Vec3(0, 1, 0);
    EXPECT_EQ(hit(column, {1, 0, 0}), "column");
    // Five units aside there is no column, and the ray rises from 9 below to 9 above, so it meets
    // the ground from underneath.
    EXPECT_EQ(hit(column + Vec3(5, 0, 0), {0, 9, 0}), "terrain");
}

TEST(Gfx, lanterns_shine_at_night) {
    Land land;
    // The pair replaces text in the model: the material "cloth" gets a glow, and that turns each
    // column of the square into a lamp.
    const Bytes lantern =
        sample_model({{R"("cloth")", R"("cloth", "emissiveFactor": [1, 0.5, 0])"}});
    land.map.write("staticmeshes/column.glb", text_of(lantern));
    land.gfx.load_square("20_18", land.first);
    land.load_all();
    const auto lamps_at = [&](double hour) {
        land.gfx.day_night().minutes = hour * 60;
        // Lamps do not follow the clock at once, so many frames pass before they are counted.
        for (int i = 0; i < 200; ++i) land.frame();
        return land.world.surroundings().lamps.size();
    };
    EXPECT_EQ(lamps_at(0), 61u);
    EXPECT_EQ(lamps_at(12), 0u);
    land.gfx.day_night().clouds = 1;
    EXPECT_EQ(lamps_at(23), 61u);
}

// Many programs write a factor wherever there is a picture.
TEST(Gfx, what_has_a_black_picture_for_its_light_is_no_lantern) {
    Land land;
    // In glTF the factor is multiplied by the picture, so a full white factor times black gives no
    // light.
    const Bytes column = sample_model(
        {{R"("materials")",
          R"("images":[{"uri":"black.png"}],"textures":[{"source":0}],"materials")"},
         {R"("cloth")", R"("cloth","emissiveFactor":[1,1,1],"emissiveTexture":{"index":0})"}});
    land.map.write("staticmeshes/column.glb", text_of(column));
    land.map.write("staticmeshes/black.png", text_of(encode_png(Image(4, 4, BLACK), 1)));
    land.gfx.load_square("20_18", land.first);
    land.load_all();
    EXPECT_TRUE(land.tree.group(DayNight::LANTERNS).empty());
}

TEST(Gfx, a_sea_may_be_one_box_over_many_squares) {
    Land land;
    // The first box reaches far beyond the square and is cut at its edges: there is water at
    // SQUARE_EDGE - 1 but none at SQUARE_EDGE + 1. The second lies wholly outside the square and
    // is dropped, which leaves one volume.
    land.map.write("maps/20_18/square.json",
                   R"({"water": [{"box": [-9000, -9000, 9000, 9000], "top": 2, "bottom": -20},
                                 {"box": [-9000, 0, -8000, 9], "top": 3, "bottom": -20}]})");
    land.gfx.load_square("20_18", land.first);
    land.load_all();
    const auto waters = land.gfx.water_volumes();
    ASSERT_EQ(waters.size(), 1);
    EXPECT_EQ(land.gfx.water_top_at(SQUARE_EDGE - 1, 1), 2);
    EXPECT_EQ(land.gfx.water_top_at(SQUARE_EDGE + 1, 1), std::nullopt)
        << "the next one has its own";
}

TEST(Gfx, leaves_stop_nobody) {
    Land land;
    // Both materials are renamed to "soft", which gives them no collision. The ray below is the
    // one that hits the column in rays_tell_what_stands_there.
    const Bytes tree = sample_model({{R"("cloth")", R"("soft")"}, {R"("felt")", R"("soft")"}});
    land.map.write("staticmeshes/column.glb", text_of(tree));
    land.gfx.load_square("20_18", land.first);
    land.load_all();
    const Vec3 inside = on_ground(0.3f, 0.3f) + Vec3(0, 1, 0);
    EXPECT_FALSE(land.world.rays().nearest(inside - Vec3(1, 0, 0), inside + Vec3(1, 0, 0)));
}

TEST(Gfx, an_open_door_lets_rays_pass) {
    Land land;
    land.gfx.load_square("20_18", land.first);
    land.load_all();
    auto& door = dynamic_cast<MoverNode&>(*land.tree.group(MoverNode::GROUP).at(0));
    EXPECT_EQ(door.server_place, Vec3(3, 0, 4));
    const auto is_closed = [&] {
        return land.world.rays().nearest({8, 51, 10}, {12, 51, 10}).has_value();
    };
    EXPECT_TRUE(is_closed());
    // No frame runs between the change and the next ray, so the door must stop or pass rays at
    // once.
    door.set_mover_open(true);
    EXPECT_FALSE(is_closed());
    door.set_mover_open(false);
    EXPECT_TRUE(is_closed());
}

TEST(Gfx, a_door_whose_file_is_missing_opens_like_any_other) {
    // This door has no model and stands in no scene, so opening it must not rely on either.
    MoverNode door(Vec3(0));
    door.set_mover_open(true);
    EXPECT_FALSE(door.visible());
}

TEST(Gfx, floors_are_found_below_and_a_little_above) {
    constexpr float TINY = 0.0001f;
    Land land;
    // No square is loaded, so these three flat triangles at 0, 1.5 and 2.5 are all there is to
    // find.
    auto& solid = land.world.make<Solid>();
    for (const float height : {0.0f, 1.5f, 2.5f})
        solid.add(Triangles::make({{-5, height, -5}, {5, height, -5}, {0, height, 5}}, {0, 1, 2}),
                  "floor");
    // Zero stands for the usual reach, not for none: with it a floor is found 0.5 below the point
    // and 0.2 above it.
    const auto floor = [&](float height, float up = 0, float down = 0) {
        return land.gfx.floor_y({0, height, 0}, up, down);
    };
    EXPECT_NEAR(floor(0.5f), 0, TINY);
    EXPECT_NEAR(floor(-0.2f), 0, TINY);        // a step up
    EXPECT_EQ(floor(-1), -1);                  // none: the point's own height
    // Reaching up 2 from -0.6 ends at 1.4, under the second floor. Reaching up 4 ends at 3.4 and
    // takes in all three, of which the lowest wins.
    EXPECT_NEAR(floor(-0.6f, 2.0f), 0, TINY);  // the server's place lies below the ground
    EXPECT_NEAR(floor(-0.6f, 4.0f), 0, TINY);  // the lowest of several
    // Down 2 from 6 ends at 4, above every floor, so the point's own height comes back; down 4
    // ends at 2 and finds 2.5.
    EXPECT_EQ(floor(6, 0, 2), 6);
    EXPECT_NEAR(floor(6, 0, 4), 2.5f, TINY);
}

TEST(Gfx, a_square_that_is_dropped_while_it_loads_leaves_nothing) {
    Land land;
    // This reference does not keep the node alive: it turns false once the node is destroyed.
    const Ref<Node> root = land.first;
    land.gfx.load_square("20_18", land.first, Gfx::Floor::at_once);
    EXPECT_EQ(land.gfx.water_top({5, -1, 5}), 0);
    // Water and queued work go at once, but the node itself stays until flush_unloaded.
    land.gfx.unload_square(land.first);
    EXPECT_EQ(land.gfx.water_top({5, -1, 5}), std::nullopt);
    EXPECT_EQ(land.gfx.queue_size(), 0);
    land.gfx.flush_unloaded();
    EXPECT_FALSE(root);
    // Gives work that was already under way time to arrive; it must not bring the square back.
    land.advance(500);
    EXPECT_EQ(land.gfx.base_at(5, 5), nullptr);
}

TEST(Gfx, walking_in_circles_takes_no_more_memory) {
    constexpr int SQUARES = 4, CIRCLES = 4;
    Land land;
    // Starts at 2 because the fixture has written the first two squares.
    for (int i = 2; i < SQUARES; ++i) write_sample_square(land.map, {20 + i, 18});
    std::deque<Node3D*> kept;
    std::vector<std::size_t> memory;  // after each circle
    std::vector<int> nodes;
    for (int i = 0; i < SQUARES * CIRCLES; ++i) {
        const Square square{20 + i % SQUARES, 18};
        land.camera.set_position(start_of(square) + Vec3(150, 30, 150));
        kept.push_back(&land.world.make<Node3D>());
        land.gfx.load_square(square.name(), *kept.back());
        land.load_all();
        // At most two squares stay loaded, the current one and the one before it.
        if (kept.size() > 2) {
            land.gfx.unload_square(*kept.front());
            kept.pop_front();
        }
        land.advance(1000);
        if (i % SQUARES != SQUARES - 1) continue;
        memory.push_back(mallinfo2().uordblks + land.gpu->memory());
        nodes.push_back(land.tree.node_count());
    }
    // The second circle is the measure, since the first still fills what is kept for later use.
    // Nodes must match exactly, and memory may grow by less than 1 MiB between the second and the
    // fourth.
    EXPECT_EQ(nodes[1], nodes.back());
    EXPECT_LT(memory.back(), memory[1] + (1 << 20));
}

TEST(Gfx, damaged_files_give_an_empty_place) {
    Land land;
    land.map.write("maps/20_18/heights.u16", "short");
    land.map.write("staticmeshes/column.glb", "none");
    land.gfx.load_square("20_18", land.first, Gfx::Floor::at_once);
    land.load_all();
    // Without a ground the point's own height is returned, and the broken files still count as
    // done, so loading does not wait for them forever.
    EXPECT_EQ(land.gfx.floor_y({50, 3, 50}), 3);
    EXPECT_EQ(land.gfx.square_progress("20_18"), 1);
    // One warning for each damaged file. As the last statement of the test, it takes effect when
    // the fixture is torn down.
    land.expected_warnings = 2;
}

TEST(Gfx, the_player_decides_how_far_he_sees) {
    Land land;
    EXPECT_EQ(land.gfx.far_distance(), 280);
    land.kit.settings.set_value("range", 0);
    land.kit.settings.set_value("shadows", false);
    // Settings reach the camera and the shadows with the next frame, so one has to run after each
    // change.
    land.frame();
    EXPECT_FLOAT_EQ(land.camera.lens.far, 280 * 0.6f);
    EXPECT_FALSE(land.gfx.env().shadows.on);
    land.kit.settings.set_value("range", 2);
    land.core.config.set_gfx_quality(2);
    land.frame();
    EXPECT_FLOAT_EQ(land.camera.lens.far, 600);
    EXPECT_EQ(land.gfx.keep_radius(), 2);
    land.core.config.set_gfx_quality(0);
    // The range is still 2 here, so the smaller radius comes from the lower quality alone.
    land.frame();
    EXPECT_EQ(land.gfx.keep_radius(), 1);
    EXPECT_FLOAT_EQ(land.gfx.load_dist(), 220);
}

TEST(Water, does_not_cover_the_outlines_of_names) {
    // Of two transparent things the one with the higher priority is drawn later, so the outline
    // must stay above the water.
    EXPECT_LT(surfaces::water(nullptr)->priority, Label3D::Look{}.outline_priority);
}

}  // namespace
}  // namespace kv
