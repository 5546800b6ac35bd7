/*
 * Plays server messages to a world with a single door and checks what the door then lets through.
 * The fixture writes the door table, load_map adds the leaf as a map would, and two rays tell the
 * outcomes apart: one looks for what blocks the way, the other for what a tap can hit. Messages
 * and leaf may come in either order, so a state told early has to wait for its leaf.
 */
#include "world/doors.h"

#include <gmock/gmock.h>

#include "engine/scene/label3d.h"
#include "engine/scene/rays.h"
#include "hud/target_panel.h"
#include "scenery/mover_node.h"
#include "support/test_world.h"
#include "support/world_files.h"
#include "world/combat.h"

namespace kv {
namespace {

using testing::Contains;

// A gate north of the player. Its leaf is a part of the map, which comes later.
struct Gate : testing::Test, TestWorld {
    static constexpr std::int32_t GATE = 17'250'001, OBJ = 500;

    Gate() : TestWorld(modules_of<TargetPanel>()) {
        // The key must be the number in GATE. The corners are in server units, a hundred to one of
        // the scene, so y 290 to 310 becomes z 2.9 to 3.1, right across both rays.
        WorldFiles(files).write("data/doors.json", R"({"17250001": [0, 300, 0, 0, 300,
            [-100, 290, 100, 290, 100, 310, -100, 310], "outer_wall"]})");
    }
    void load_map() {
        auto& leaf = world.scene.make<MoverNode>(Vec3(10, 320, 0));
        leaf.make<Solid>().add(
            Triangles::make({{-1, 0, 3}, {1, 0, 3}, {1, 3, 3}, {-1, 3, 3}}, {0, 1, 2, 0, 2, 3}),
            "bsp", {});
        run(1.1);
    }
    bool is_closed() { return world.scene.rays().nearest({0, 1, 0}, {0, 1, 5}).has_value(); }
    bool can_be_tapped() {
        return world.scene.rays()
            .nearest({0, 1, 0}, {0, 1, 5}, {.layers = RayFilter::AREAS})
            .has_value();
    }
};

TEST_F(Gate, lets_pass_when_the_server_says_so) {
    say(DoorSpawn{GATE, OBJ});
    EXPECT_TRUE(can_be_tapped());
    say(DoorInfo{.obj_id = OBJ, .door = GATE, .closed = false});
    load_map();
    EXPECT_FALSE(is_closed()) << "it was open before its part of the map came";
    say(DoorState{.obj_id = OBJ, .closed = true, .door = GATE});
    EXPECT_TRUE(is_closed());
    EXPECT_TRUE(can_be_tapped());
    say(DoorState{.obj_id = OBJ, .closed = false, .door = GATE});
    EXPECT_FALSE(is_closed());
    EXPECT_FALSE(can_be_tapped()) << "what stands behind it can be";
    say(DeleteObject{OBJ});
    EXPECT_TRUE(is_closed()) << "as the map has it";
}

// No map is loaded, so the place to walk to comes from the table: z 3 less the distance of 40
// units gives 2.6. At 120 units a second that takes about 2.2 of the 3 seconds.
TEST_F(Gate, is_walked_up_to_and_struck) {
    UserInfo info{.obj_id = ME};
    info.run_spd = 120, info.running = 1, info.move_mult = 1;
    say(info);
    say(DoorInfo{.obj_id = OBJ, .door = GATE, .attackable = true, .closed = true});
    say(MoveToPawn{ME, OBJ, 40, {0, 0, 0}});
    run(3);
    EXPECT_NEAR(me.at().z, 2.6f, 0.05f);
    say(AttackHits{ME, {OBJ, 250}});
    run(1);
    const auto* damage = world.entities.combat.find_below<Label3D>();
    ASSERT_TRUE(damage);
    EXPECT_EQ(damage->text(), "250");
}

TEST_F(Gate, falls_when_it_is_broken) {
    load_map();
    say(DoorInfo{.obj_id = OBJ,
                 .door = GATE,
                 .attackable = true,
                 .closed = true,
                 .hp = 900,
                 .max_hp = 900,
                 .show_hp = true});
    say(TargetSelected{OBJ});
    say(DoorState{
        .obj_id = OBJ, .closed = true, .attackable = true, .door = GATE, .max_hp = 900, .hp = 450});
    frame();
    EXPECT_THAT(shown(), Contains("Ворота"));
    EXPECT_THAT(shown(), Contains("50%"));
    // The name has to follow the language on the next frame, without another message about the
    // door.
    core.i18n.set_language("en");
    frame();
    EXPECT_THAT(shown(), Contains("Gate"));
    EXPECT_TRUE(is_closed());
    // The message still says closed; zero hp alone has to clear the way.
    say(DoorState{
        .obj_id = OBJ, .closed = true, .attackable = true, .door = GATE, .max_hp = 900, .hp = 0});
    EXPECT_FALSE(is_closed());
}

}  // namespace
}  // namespace kv
