/*
 * Tells a test world what a server would and checks who then stands where, in what state and with
 * which figure. Raw messages carry heights raised by Z_OFFSET, while the say_player and say_npc
 * helpers take the height of the ground itself. Figures arrive some frames later, so tests that
 * need one poll with eventually, whose condition plays the frames. An actor may be replaced when
 * its number is deleted or reused, and is then looked up again.
 */
#include "world/entities.h"

#include <gtest/gtest.h>

#include <limits>
#include <numbers>

#include "core/device_report.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "faces/coordinates.h"
#include "faces/figure.h"
#include "kit/settings_ui.h"
#include "scenery/gfx.h"
#include "support/figure_client.h"
#include "support/loopback_server.h"
#include "support/test_world.h"
#include "world/combat.h"
#include "world/crowd.h"
#include "world/foot_shadows.h"
#include "world/lite_figures.h"
#include "world/play_camera.h"
#include "world/targeting.h"

namespace kv {
namespace {

// The server's second number becomes z and its third the height y, and a hundred units make one:
// {300, 400, 0} is x 3, z 4, y 0. The pointer must not be used after DeleteObject, since the actor
// is gone then.
TEST(Entities, whoever_is_described_stands_there_under_his_name) {
    TestWorld play;
    play.say_player(7, {300, 400, 0});
    const Actor* actor = play.world.entities.actor(7);
    ASSERT_TRUE(actor);
    EXPECT_NEAR(actor->at().x, 3, 0.001f);
    EXPECT_NEAR(actor->at().z, 4, 0.001f);
    EXPECT_NEAR(actor->at().y, 0, 0.001f);
    EXPECT_EQ(actor->plate->text(), "Rorik");
    EXPECT_FLOAT_EQ(actor->height, 0.48f);
    play.say(DeleteObject{7});
    EXPECT_FALSE(play.world.entities.actor(7));
}

TEST(Entities, nobody_meets_himself) {
    TestWorld play;
    play.say_player(TestWorld::ME, {300, 400, 0});
    EXPECT_TRUE(play.world.entities.objects().empty());
}

TEST(Entities, are_as_wide_as_their_figures) {
    TestWorld play;
    play.say_player(7, {300, 0, 0});
    Actor& actor = *play.world.entities.actor(7);
    const float usual = actor.radius;
    // Dresses the actor in an empty node that carries nothing but a scale, so only the scale can
    // change the radius.
    const auto wear = [&](float scale) {
        auto figure = std::make_unique<Node3D>();
        figure->set_extra(Figure{.scale = scale});
        play.world.entities.dress(actor, std::move(figure));
    };
    wear(3);  // he has mounted something large
    EXPECT_FLOAT_EQ(actor.radius, 3 * usual);
    // If the scale were applied to the current radius, this would leave him at three times the
    // usual one.
    wear(1);
    EXPECT_FLOAT_EQ(actor.radius, usual);
}

TEST(Entities, no_speed_carries_anybody_out_of_the_world) {
    TestWorld play;
    UserInfo info;
    info.obj_id = TestWorld::ME;
    info.run_spd = info.walk_spd = std::numeric_limits<std::int32_t>::max();
    // Speed times this is about 2e47, more than a float can hold. However large the step, the walk
    // has to end at its goal of 5 instead of passing it.
    info.move_mult = 1e38;
    play.say(info);
    play.world.walker.move_to({5, 0, 0});
    play.run(1);
    EXPECT_NEAR(play.me.at().x, 5, 0.1f);
}

TEST(Entities, the_report_counts_them) {
    TestWorld play;
    play.say_player(7, {300, 0, 0});
    DeviceReport::World counts;
    // The listeners write into the counts they are handed, so these are filled once emit returns.
    play.core.report.counting.emit(counts);
    EXPECT_EQ(counts.objects, 1);
    EXPECT_EQ(counts.squares, 1);
}

TEST(Entities, a_player_who_comes_back_soon_has_kept_his_figure) {
    TestWorld play;
    play.say_player(7, {300, 0, 0});
    auto& entities = play.world.entities;
    const auto dressed = [&] {
        play.frame();
        return entities.actor(7)->node.get() != nullptr;
    };
    ASSERT_TRUE(eventually(dressed));
    // A Ref does not keep the node alive: the last check relies on it turning false once the
    // figure has been thrown away.
    const Ref<Node3D> figure = entities.actor(7)->node;
    play.say(DeleteObject{7});
    play.say_player(7, {500, 0, 0});
    play.run(0.5);
    // It has to be the very same node, now on a new actor at the new place.
    EXPECT_EQ(entities.actor(7)->node, figure);
    EXPECT_NEAR(entities.actor(7)->at().x, 5, 0.01f);
    play.say(DeleteObject{7});
    play.run(14);
    EXPECT_FALSE(figure) << "nobody waits for ever";
}

TEST(Entities, whoever_leaves_before_he_is_dressed_can_come_back) {
    TestWorld play;
    play.say_player(7, {300, 0, 0});
    play.say(DeleteObject{7});
    play.say_player(7, {300, 0, 0});
    EXPECT_TRUE(eventually([&] {
        play.frame();
        return play.world.entities.actor(7)->node.get() != nullptr;
    }));
}

TEST(Entities, whoever_gets_the_number_of_another_is_somebody_else) {
    constexpr std::int32_t OBJ = 7;
    TestWorld play;
    play.say_npc(OBJ, {300, 0, 0});
    play.say(Die{OBJ});
    play.say_npc(OBJ, {900, 0, 0});
    EXPECT_TRUE(play.world.entities.actor(OBJ)->dead) << "he is only told of once more";
    // Another npc_id under the same number means another creature, so the death is not taken over.
    // Later a player gets the number in the middle of a walk: he has to stay at x 4 and not be
    // carried on towards 20.
    play.say(NpcInfo{.obj_id = OBJ, .npc_id = NPC_ID_BASE + 21, .pos = {900, 0, Z_OFFSET}});
    const Actor& next = *play.world.entities.actor(OBJ);
    EXPECT_FALSE(next.dead);
    EXPECT_NEAR(next.at().x, 9, 0.01f);
    play.say(MoveToLocation{OBJ, {2000, 0, Z_OFFSET}, {900, 0, Z_OFFSET}});
    play.say_player(OBJ, {400, 0, 0});
    play.run(1);
    EXPECT_NEAR(play.world.entities.actor(OBJ)->at().x, 4, 0.01f);
}

TEST(Entities, who_has_fallen_on_his_way_lies_where_the_server_sees_him) {
    constexpr std::int32_t OBJ = 7;
    TestWorld play;
    play.say_player(OBJ, {300, 0, 0});
    play.say(MoveToLocation{OBJ, {2000, 0, Z_OFFSET}, {300, 0, Z_OFFSET}});
    play.run(0.5);
    // Breaks off the walk towards x 20. He is put at 8, as the message says, and has to lie there
    // still after another half second.
    play.say(PlayerInfo{.pos = {800, 0, Z_OFFSET}, .obj_id = OBJ, .move_mult = 1, .dead = true});
    play.run(0.5);
    EXPECT_TRUE(play.world.entities.actor(OBJ)->dead);
    EXPECT_NEAR(play.world.entities.actor(OBJ)->at().x, 8, 0.01f);
}

TEST(Entities, a_teleport_does_not_cost_the_player_his_own_figure) {
    TestWorld play;
    UserInfo info;
    info.obj_id = TestWorld::ME;
    play.say(info);
    play.say(TeleportNotice{TestWorld::ME, {5000, 0, Z_OFFSET}});
    EXPECT_TRUE(eventually([&] {
        play.frame();
        return play.me.node.get() != nullptr;
    }));
}

// Distance alone only hides him: at x 15 he is crowd_hidden but keeps his node. The figure goes
// once the memory notice comes as well, and back at x 3 he is given one again.
TEST(Entities, whoever_is_too_far_gives_his_figure_back_when_memory_is_short) {
    TestWorld play;
    play.world.service<SettingsUi>().set_value("char_view", "near");
    auto& entities = play.world.entities;
    const auto has_figure = [&] {
        play.run(0.1);
        return entities.actor(7)->node.get() != nullptr;
    };
    const auto send_to = [&](int x) {
        play.say(TeleportNotice{7, {x, 0, Z_OFFSET}});
        play.run(1);
    };
    play.say_player(7, {300, 0, 0});
    ASSERT_TRUE(eventually(has_figure));
    send_to(1500);
    EXPECT_TRUE(entities.actor(7)->crowd_hidden);
    EXPECT_TRUE(has_figure());
    play.window.input.push(Notice::memory_low);
    play.run(1);
    EXPECT_FALSE(has_figure());
    send_to(300);
    EXPECT_TRUE(eventually(has_figure));
}

TEST(LiteFigures, somebody_has_the_mesh_of_his_body_until_his_own_is_baked) {
    TestWorld play;
    play.files.mount(figure_content());
    play.say_player(7, {300, 0, 0});
    play.say_player(8, {400, 0, 0});
    auto& entities = play.world.entities;
    auto& figures = entities.make<LiteFigures>(entities);
    Actor &fair = *entities.actor(7), &bald = *entities.actor(8);
    // The hair is what has to tell the two apart in the end. It is set before a mesh is asked for,
    // so that the meshes are made for this look.
    fair.look.hair_style = 2;
    fair.look.hair_color = 1;
    MeshPtr body;
    // mesh_of gives null until there is something to draw. Its first answer is kept in body, to be
    // compared with the later ones.
    ASSERT_TRUE(eventually([&] {
        play.frame();
        return (body = figures.mesh_of(fair)) != nullptr;
    }));
    EXPECT_TRUE(eventually([&] {
        play.frame();
        return figures.mesh_of(fair) != body && figures.mesh_of(bald) != body;
    }));
    EXPECT_NE(figures.mesh_of(fair), figures.mesh_of(bald));
}

TEST(Crowd, whoever_gets_his_limbs_back_has_one_body) {
    TestWorld play;
    play.files.mount(figure_content());
    // Has to be set before the scene is changed. The entities are then taken from the tree, where
    // the world of the new scene is found.
    play.environment.variables["TYV_CROWD"] = "1";
    play.scenes.change("world");
    play.run(0.5);
    auto& entities = play.tree.root().service<World>().entities;
    play.say_player(7, {300, 0, 0});
    play.say_player(8, {400, 0, 0});
    // The mesh directly under his body, which he has as long as he is without a figure with limbs;
    // null if there is none.
    const auto plain = [&] { return entities.actor(8)->body->child<MeshNode>(); };
    ASSERT_TRUE(eventually([&] {
        play.run(0.1);
        return plain() && plain()->mesh();
    }));
    play.say(DeleteObject{7});
    EXPECT_TRUE(eventually([&] {
        play.run(0.1);
        return entities.actor(8)->node.get() != nullptr;
    }));
    // The plain mesh may stay for a moment after the figure has come, but not for a second, or two
    // bodies would be drawn in one place.
    play.run(1);
    EXPECT_FALSE(plain());
}

TEST(Crowd, whoever_comes_into_the_picture_casts_a_shadow_even_if_he_does_not_move) {
    TestWorld play;
    play.say_npc(7, {0, 3000, 0});
    play.say_npc(8, {0, -3000, 0});
    // At yaw 0 the picture shows the side of negative z, where 8 stands, and at pi the side of 7.
    // The third pass turns back, so that 8 loses his shadow and gets it again.
    for (const bool turned : {false, true, false}) {
        play.world.view.yaw = turned ? std::numbers::pi_v<float> : 0;
        play.run(1.5);
        EXPECT_EQ(play.world.entities.actor(7)->no_shadow, !turned);
        EXPECT_EQ(play.world.entities.actor(8)->no_shadow, turned);
    }
}

TEST(Crowd, the_chest_of_a_seller_goes_with_him) {
    TestWorld play;
    play.world.service<SettingsUi>().set_value("store_chest", true);
    PlayerInfo seller{.pos = {300, 0, Z_OFFSET}, .obj_id = 7};
    seller.private_store = 1;
    play.say(seller);
    play.run(0.6);
    const auto& chests = *play.world.entities.crowd.find_below<BatchNode>();
    EXPECT_EQ(chests.instances.size(), 1);
    play.say(DeleteObject{7});
    play.frame();
    // The batch itself outlives the seller and is hidden, so visible() is what tells that the
    // chest has gone.
    EXPECT_FALSE(chests.visible());
}

TEST(Entities, others_walk_to_where_the_server_sends_them) {
    TestWorld play;
    play.say_player(7, {0, 0, 0});
    Actor& actor = *play.world.entities.actor(7);
    play.say(MoveToLocation{7, {240, 0, Z_OFFSET}, {0, 0, Z_OFFSET}});
    EXPECT_TRUE(actor.moving);
    play.run(1);
    EXPECT_NEAR(actor.at().x, 1.2f, 0.15f) << "120 units a second";
    play.run(1.5);
    EXPECT_FALSE(actor.moving);
    EXPECT_NEAR(actor.at().x, 2.4f, 0.02f);
    // Other news of him were lost on the way.
    play.say(MoveToLocation{7, {460, 0, Z_OFFSET}, {440, 0, Z_OFFSET}});
    // He stood at 2.4 while the message starts at 4.4. These frames of 7 ms last about a second,
    // in which 120 units a second would bring him only 1.26 further; to cover the 2.2 he has to
    // make up for what was lost.
    for (int i = 0; i < 150; ++i) play.frame(7);
    EXPECT_NEAR(actor.at().x, 4.6f, 0.02f);
}

// The top of the floor is at 3, and from x 1 on the bank rises by 2 for every 1 forward, to 6.6 at
// the goal of 2.8. A frame of 200 ms carries him 0.24 forward and so 0.48 up, and he has to stand
// right on the slope after it. The 15 frames last 3 seconds, of which the way takes about 2.3.
TEST(Entities, who_climbs_a_steep_bank_in_few_frames_does_not_sink_into_it) {
    TestWorld play;
    play.add_wall({0, 2.95f, 0}, {2, 0.1f, 4});
    play.world.scene.make<Solid>().add(
        Triangles::make({{1, 3, -2}, {1, 3, 2}, {3, 7, -2}, {3, 7, 2}}, {0, 1, 2, 1, 3, 2}),
        "bank");
    play.say_player(7, {0, 0, 300});
    play.say(MoveToLocation{7, {280, 0, 660 + Z_OFFSET}, {0, 0, 300 + Z_OFFSET}});
    const Actor& actor = *play.world.entities.actor(7);
    for (int i = 0; i < 15; ++i) {
        play.frame(200);
        EXPECT_NEAR(actor.at().y, 3 + std::max(0.0f, 2 * (actor.at().x - 1)), 0.01f);
    }
    EXPECT_FALSE(actor.moving);
}

TEST(Entities, whoever_runs_off_a_ledge_falls_to_where_he_goes) {
    for (const float high : {0.8f, 3.0f}) {
        TestWorld play;
        play.add_wall({0, high / 2, 0}, {4, high, 4});
        // It covers x 3 to 5, with its underside 1.45 above the ledge. A search for the ground
        // that began too high up would find the roof and put him on it.
        play.add_wall({4, high + 1.5f, 0}, {2, 0.1f, 4});  // a roof
        const int z = static_cast<int>(high * 100);
        play.say_player(7, {0, 0, z});
        play.say(MoveToLocation{7, {500, 0, Z_OFFSET}, {0, 0, z + Z_OFFSET}});
        const Actor& actor = *play.world.entities.actor(7);
        while (actor.moving) {
            play.run(0.02);
            // Up to the edge at x 2 he keeps the height of the ledge, and past it he is on the
            // ground at once. He must not glide down in a straight line towards the goal.
            ASSERT_NEAR(actor.at().y, actor.at().x < 2 ? high : 0, 0.01f) << actor.at().x;
        }
    }
}

TEST(Entities, a_familiar_does_not_rise_into_the_sky_where_there_is_no_floor) {
    TestWorld play;
    // The tops are at 2 and span x -1 to 1 and 4 to 6, which leaves a gap of 3 on his way.
    for (const float x : {0.0f, 5.0f}) play.add_wall({x, 1, 0}, {2, 2, 2});
    play.say_player(7, {500, 0, 200});
    play.say_npc(8, {0, 0, 200});
    Actor& familiar = *play.world.entities.actor(8);
    familiar.hover = 0.32f;
    play.say(MoveToPawn{8, 7, 50, {0, 0, 200 + Z_OFFSET}});
    for (int i = 0; i < 200; ++i) {
        play.run(0.02);
        // The height is the top of the blocks plus a single hover, 2 + 0.32. If hover were added
        // to his own last height, he would climb with every step over the gap.
        ASSERT_NEAR(familiar.at().y, 2.32f, 0.01f) << familiar.at().x;
    }
    EXPECT_GT(familiar.at().x, 4);
}

TEST(Entities, idle_people_stand_on_new_ground_at_once) {
    TestWorld play;
    play.say_player(7, {200, 0, 0});
    play.run(1.2);
    // Its top is at 0.2 + 0.05 = 0.25, under the player at x 2 as well as the own one. Neither of
    // them moves, so the signal below has to make them look for their ground again.
    play.add_wall({0, 0.2f, 0}, {8, 0.1f, 8});
    play.world.gfx.collision_added().emit("20_20");
    play.run(0.4);
    EXPECT_NEAR(play.world.entities.actor(7)->at().y, 0.25f, 0.01f);
    EXPECT_NEAR(play.me.at().y, 0.25f, 0.01f);
}

TEST(Entities, who_sits_does_not_rise_because_he_is_described_again) {
    TestWorld play;
    play.say_npc(7, {300, 0, 0});
    play.say(WaitTypeChange{7, WaitTypeChange::SIT, {}});
    play.run(1);
    // The repeated description must not undo what WaitTypeChange has told.
    play.say_npc(7, {300, 0, 0});
    EXPECT_TRUE(play.world.entities.actor(7)->sitting);
}

TEST(Entities, a_follower_goes_on_while_the_other_one_moves) {
    TestWorld play;
    play.say_player(7, {0, 0, 0});
    play.say_player(8, {200, 0, 0});
    play.say(MoveToPawn{7, 8, 50, {0, 0, 0}});
    play.run(2);
    Actor& hunter = *play.world.entities.actor(7);
    EXPECT_NEAR(hunter.at().x, 1.5f, 0.05f);
    // Only the one who is followed gets a message. The hunter keeps his distance of 50 units by
    // himself and so ends at 4 - 0.5 = 3.5.
    play.say(MoveToLocation{8, {400, 0, Z_OFFSET}, {200, 0, Z_OFFSET}});
    play.run(3);
    EXPECT_NEAR(hunter.at().x, 3.5f, 0.05f);
}

TEST(Entities, who_runs_past_somebody_stops_when_he_is_to_approach_him) {
    constexpr int ME = TestWorld::ME, WOLF = 8;
    for (const int runner : {ME, 7}) {
        TestWorld play;
        play.say_player(7, {0, 0, 0});
        play.say_npc(WOLF, {240, 0, 0});
        play.say(MoveToLocation{runner, {800, 0, Z_OFFSET}, {0, 0, Z_OFFSET}});
        Actor& actor = *play.world.entities.actor(runner);
        // At 2.1 he is already within 40 units of the wolf at 2.4, so nothing is left to walk, and
        // the old goal at 8 has to be dropped. The bound of 500 frames ends the loop even if he
        // does not get there.
        for (int i = 0; i < 500 && actor.at().x < 2.1f; ++i) play.frame(20);
        play.say(MoveToPawn{runner, WOLF, 40, {210, 0, 0}});
        play.run(2);
        EXPECT_FALSE(actor.moving) << runner;
        EXPECT_NEAR(actor.at().x, 2.1f, 0.2f) << runner;
    }
}

TEST(Entities, who_strikes_at_once_does_not_walk_into_his_victim) {
    TestWorld play;
    play.say_player(7, {0, 0, 0});
    play.say_npc(8, {60, 0, 0});
    play.lines.back().say(write(MoveToPawn{7, 8, 40, {0, 0, 0}}));  // both within one frame
    play.say(AttackHits{7, {8, 5, 0}, {}});
    play.run(2);
    // The victim stands at 0.6 and the distance is 40 units, so the approach ends at 0.2. The blow
    // must neither cut it short nor take him further.
    EXPECT_NEAR(play.world.entities.actor(7)->at().x, 0.2f, 0.05f);
}

TEST(Entities, a_late_farewell_does_not_take_a_servant_after_the_teleport) {
    TestWorld play;
    play.say(TeleportNotice{TestWorld::ME, {5000, 0, Z_OFFSET}});
    SummonInfo pet;
    pet.obj_id = 9;
    pet.npc_id = NPC_ID_BASE + 20;
    pet.pos = {5000, 100, 0};
    pet.move_mult = 1;
    play.say(pet);
    // So soon after the teleport this is ignored, as it may be about the servant at the old place.
    // After 5.1 seconds the same message counts again.
    play.say(DeleteObject{9});
    EXPECT_TRUE(play.world.entities.actor(9));
    play.run(5.1);
    play.say(DeleteObject{9});
    EXPECT_FALSE(play.world.entities.actor(9));
}

TEST(FootShadows, are_darker_without_other_shadows) {
    TestWorld play;
    play.say_player(7, {300, 0, 0});
    EXPECT_TRUE(eventually([&] {
        play.frame();
        return play.world.entities.actor(7)->node.get() != nullptr;
    }));
    const auto dark = [&](bool shadows) {
        play.world.service<SettingsUi>().set_value("shadows", shadows);
        play.run(0.1);
        const auto& spots = play.world.entities.child<FootShadows>()->child<BatchNode>()->instances;
        // A missing spot counts as 0, so the check that beside is above 0 fails for it too.
        return spots.empty() ? 0 : spots.back().tint.a;
    };
    const float beside = dark(true);
    EXPECT_GT(beside, 0);
    EXPECT_GT(dark(false), beside);
}

TEST(Targeting, a_tap_asks_the_server_who_then_chooses) {
    TestWorld play;
    play.say_npc(7, {0, -300, 0});
    play.frame();
    auto& targeting = play.world.entities.targeting;
    const auto at = play.world.camera().to_screen(play.world.entities.actor(7)->centre());
    ASSERT_TRUE(at);
    play.world.tap(*at);
    // The tap only sends a request; the target stays 0 until the server answers with
    // TargetSelected.
    const auto asked = play.heard<ActionRequest>();
    ASSERT_EQ(asked.size(), 1);
    EXPECT_EQ(asked[0].obj_id, 7);
    EXPECT_EQ(targeting.target_id(), 0);

    // Connected after the tap, so the list begins with the server's choice. Deleting the target
    // has to be told as a change to 0.
    std::vector<std::int32_t> chosen;
    targeting.target_changed.connect(
        play.world, [&](const TargetInfo& target) { chosen.push_back(target.obj_id); });
    play.say(TargetSelected{7});
    EXPECT_TRUE(targeting.target_info().attackable);
    EXPECT_TRUE(targeting.find_below<MeshNode>()->material(0)->shader()->rules.depth_test)
        << "people and walls hide the ring";
    play.say(DeleteObject{7});
    EXPECT_EQ(chosen, (std::vector<std::int32_t>{7, 0}));
}

TEST(Targeting, nobody_is_picked_through_a_wall) {
    TestWorld play;
    play.say_npc(7, {0, -300, 0});
    // Stands halfway between the player and the wolf at z -3, and is wide and high enough to cover
    // the middle of him.
    play.add_wall({0, 1, -1.5f}, {4, 4, 0.2f});
    play.frame();
    const Actor& wolf = *play.world.entities.actor(7);
    EXPECT_EQ(play.world.entities.targeting.pick_object(
                  play.world.camera().to_screen(wolf.centre()).value()),
              0);
    EXPECT_FALSE(play.world.entities.targeting.can_see(wolf));
}

TEST(Combat, blows_bind_at_the_measured_pace) {
    TestWorld play;
    play.say_player(7, {0, 0, 0});
    play.say_npc(8, {100, 0, 0});
    const Actor& fighter = *play.world.entities.actor(7);
    const auto strike = [&] { play.say(AttackHits{7, {8, 25, 0}, {}}); };
    strike();
    play.run(0.8);
    // The pace is the time between two blows: 0.8 seconds make 800 ms. The first blow alone gives
    // nothing to measure.
    strike();
    EXPECT_NEAR(fighter.atk_ms, 800, 25);
    EXPECT_TRUE(fighter.combat);
}

TEST(Combat, the_dead_lie_still_until_they_are_revived) {
    TestWorld play;
    play.say_player(7, {0, 0, 0});
    Actor& actor = *play.world.entities.actor(7);
    play.say(MoveToLocation{7, {300, 0, Z_OFFSET}, {0, 0, Z_OFFSET}});
    play.say(Die{7, {}});
    EXPECT_TRUE(actor.dead);
    EXPECT_FALSE(actor.moving);
    // A walk that is told after the death must not set him in motion either.
    play.say(MoveToLocation{7, {300, 0, Z_OFFSET}, {0, 0, Z_OFFSET}});
    EXPECT_FALSE(actor.moving);
    play.say(Revived{7});
    EXPECT_FALSE(actor.dead);
}

TEST(Combat, a_dead_enemy_is_no_target_unless_there_is_more_to_take) {
    for (const int sweepable : {0, 1}) {
        TestWorld play;
        play.say_npc(7, {0, -300, 0});
        play.say(TargetSelected{7});
        // With 0 the target is dropped and the server is told so by one TargetCancelRequest. With
        // 1 the body stays the target and nothing is sent.
        play.say(Die{7, Die::Rest{sweepable}});
        EXPECT_EQ(play.world.entities.targeting.target_id(), sweepable ? 7 : 0);
        EXPECT_EQ(play.heard<TargetCancelRequest>().size(), sweepable ? 0 : 1);
    }
}

}  // namespace
}  // namespace kv
