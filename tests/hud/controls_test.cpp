/*
 * Plays touches, settings and server messages into a world with joystick and controls, then checks
 * the camera, the choice of target and the requests sent. Settings are changed in the middle of a
 * test and must take effect without a restart. The nearest target is asked for directly, while
 * auto_target also sends a request and waits for the server's answer.
 */
#include "hud/controls.h"

#include <gtest/gtest.h>

#include "hud/joystick.h"
#include "support/test_world.h"
#include "world/play_camera.h"
#include "world/target_search.h"

namespace kv {
namespace {

class ControlsTest : public testing::Test, protected TestWorld {
protected:
    ControlsTest() : TestWorld(modules_of<Joystick, Controls>()) {}

    void set(const char* key, Value value) { kit.settings.set_value(key, std::move(value)); }
    std::int32_t nearest() { return nearest_target(world); }

    Controls& controls = *module<Controls>(world);
    PlayCamera& view = world.view;
};

TEST_F(ControlsTest, turn_the_camera_the_other_way_when_the_player_wants_it) {
    // Gives the change of pitch for a drag from y 300 down to 320. The fingers are lifted before
    // it returns, so the next drag starts afresh.
    const auto turned = [&](int fingers) {
        const float before = view.pitch;
        for (int i = 0; i < fingers; ++i) down({600.0f + 50 * static_cast<float>(i), 300}, i);
        move({600, 320});
        for (int i = 0; i < fingers; ++i) up(i);
        return view.pitch - before;
    };
    EXPECT_GT(turned(1), 0);
    set("cam_inv_y", true);
    EXPECT_LT(turned(1), 0);
    set("cam_max", 3.0);
    view.distance = 5;
    frame();
    // The distance of 5 is cut to the new limit within one frame.
    EXPECT_EQ(view.distance, 3);
}

TEST_F(ControlsTest, swing_the_camera_behind_the_runner) {
    struct {
        const char* pace;
        Vec3 way;
        double least, most;  // of the turn, in a second
    } const cases[]{{"off", {-60, 0, 0}, 0, 0},
                    {"slow", {-60, 0, 0}, 0.6, 0.75},
                    {"fast", {-60, 0, 0}, 0.9, 1},
                    {"fast", {0, 0, 60}, 0, 0}};  // towards it
    for (const auto& [pace, way, least, most] : cases) {
        SCOPED_TRACE(pace);
        set("cam_auto", pace);
        view.yaw = 0;
        world.walker.place({0, 0, 0});
        run(0.1);
        me.info.run_speed = 200;
        world.walker.approach(way);
        view.yaw = 0;
        run(1);
        // Running along -x calls for a quarter turn, so 0.6 to 0.75 means 54 to 67.5 degrees
        // within the second.
        const double share = view.yaw / (std::numbers::pi / 2);
        EXPECT_GE(share, least);
        EXPECT_LE(share, most);
        world.walker.halt();
    }
}

TEST_F(ControlsTest, find_the_nearest_one_in_sight_that_the_player_wants) {
    enum { FAR_WOLF = 10, HIDDEN, WOLF, FRIEND, SMITH };
    EXPECT_EQ(nearest(), 0);
    // At 1210 the wolf is out of reach and 0 stands for no target, while the one at 1100 is still
    // found.
    say_npc(FAR_WOLF, {0, 1210, 0});
    EXPECT_EQ(nearest(), 0);
    add_wall({5, 1, 0}, {0.5f, 4, 4});
    say_npc(HIDDEN, {700, 0, 0});
    say_npc(WOLF, {-1100, 0, 0});
    say_player(FRIEND, {0, -300, 0});
    say_npc(SMITH, {0, -200, 0}, false);
    EXPECT_EQ(nearest(), WOLF);
    set("tgt_filter", "all");
    // The player at 300 is now nearer than the wolf. The smith at 200 is passed over even with
    // "all".
    EXPECT_EQ(nearest(), FRIEND);
    // Members of the party are left out unless the filter asks for them.
    world.entities.party = {FRIEND};
    EXPECT_EQ(nearest(), WOLF);
    set("tgt_filter", "pc");
    EXPECT_EQ(nearest(), 0);
    set("tgt_filter", "party");
    EXPECT_EQ(nearest(), FRIEND);
}

TEST_F(ControlsTest, attack_the_one_whom_the_server_has_confirmed) {
    constexpr std::int32_t WOLF = 7, OTHER = 8;
    say_npc(WOLF, {300, 0, 0});
    say_npc(OTHER, {500, 0, 0});
    struct {
        std::int32_t confirmed;
        double after;  // seconds
        // A confirmation for another actor, or one that comes 2.1 seconds after the request, must
        // not lead to an attack.
        std::size_t attacks;
    } const cases[]{{WOLF, 0.5, 1}, {OTHER, 0.5, 0}, {WOLF, 2.1, 0}};
    for (const auto& [confirmed, after, attacks] : cases) {
        say(TargetCleared{ME});
        for (int i = 0; i < 2; ++i) EXPECT_TRUE(controls.auto_target());
        EXPECT_EQ(heard<ActionRequest>().size(), 1) << "a second one would attack at once";
        run(after);
        // Said twice, as a repeated confirmation must not cause a second attack.
        for (int i = 0; i < 2; ++i) say(TargetSelected{confirmed});
        frame();
        EXPECT_EQ(heard<AttackRequest>().size(), attacks) << confirmed << " after " << after;
    }
    set("auto_target", false);
    EXPECT_FALSE(controls.auto_target());
}

}  // namespace
}  // namespace kv
