/*
 * Checks the play camera through a whole test world: drags, wheel events and walls go in, and yaw,
 * distance and the lens position are read back. Events and walls come first, and the frames run
 * after them let the view answer.
 */
#include "world/play_camera.h"

#include <gtest/gtest.h>

#include "engine/scene/camera.h"
#include "support/test_world.h"

namespace kv {
namespace {

TEST(PlayCamera, turns_as_far_as_the_player_wants) {
    TestWorld test;
    const float yaw = test.world.view.yaw;
    test.drag({600, 300}, {700, 300});
    const float usual = test.world.view.yaw - yaw;
    test.kit.settings.set_value("cam_sens", 50);
    test.drag({600, 300}, {700, 300});
    // Both drags count from the first yaw, so 1.5 means that the second one, at 50, turned half as
    // far.
    EXPECT_NEAR(test.world.view.yaw - yaw, usual * 1.5f, 0.001f);
    EXPECT_FLOAT_EQ(test.world.view.drag_px, 100);  // what the finger did
}

TEST(PlayCamera, the_wheel_zooms_by_as_much_as_it_turns) {
    TestWorld test;
    const auto turn = [&](float steps, int times) {
        const float before = test.world.view.distance;
        for (int i = 0; i < times; ++i)
            test.window.input.push(PointerEvent{
                .kind = PointerEvent::Kind::wheel, .screen = {640, 300}, .amount = steps});
        test.frame();
        return test.world.view.distance / before;
    };
    EXPECT_EQ(turn(0, 1), 1) << "sideways";
    EXPECT_FLOAT_EQ(turn(-1, 1), 1.21f);
    // Eight events of an eighth multiply up to one whole step within a single frame, so a smooth
    // wheel zooms as far as a notched one.
    EXPECT_NEAR(turn(-0.125f, 8), 1.21f, 0.001f);
    EXPECT_FLOAT_EQ(turn(1, 1), 0.81f);
}

TEST(PlayCamera, looks_over_what_stands_right_behind_the_character) {
    TestWorld test;
    PlayCamera& view = test.world.view;
    view.pitch = -0.2f;
    test.add_wall({0, 0.25f, 0.3f}, {0.2f, 0.5f, 0.2f});  // a post
    test.run(1);
    const Vec3 way = view.lens.position() - test.me.at();
    EXPECT_GT(way.y, 0.3f);
    EXPECT_GT(way.z, 1.0f);
    test.add_wall({0, 5, 0.5f}, {9, 10, 0.2f});  // a house
    test.run(1);
    // The house begins at z 0.5 - 0.1 = 0.4 and is too high to look over, so the lens must stay in
    // front of it.
    EXPECT_LT(view.lens.position().z, 0.4f);
}

TEST(PlayCamera, stays_below_a_low_roof) {
    TestWorld test;
    test.add_wall({0, 1, 0}, {2, 0.1f, 4});
    test.run(1);
    const Vec3 at = test.world.view.lens.position();
    // The roof's underside is at 1 - 0.05 = 0.95.
    EXPECT_LT(at.y, 0.95f);
    EXPECT_GT(glm::distance(at, test.me.at()), 1);
}

TEST(PlayCamera, taps_walk_only_for_those_who_want_it) {
    TestWorld test;
    int heard = 0;
    test.world.tapped.connect(test.world, [&](World::Tap&) { ++heard; });
    test.kit.settings.set_value("tap_move", false);
    test.tap({640, 600});
    EXPECT_FALSE(test.me.moving);
    test.kit.settings.set_value("tap_move", true);
    test.tap({640, 600});
    // Both taps are announced, but just the second becomes a walk.
    EXPECT_EQ(heard, 2);
    EXPECT_EQ(test.heard<MoveRequest>().size(), 1u);
}

}  // namespace
}  // namespace kv
