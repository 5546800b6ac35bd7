/*
 * Checks which clip a figure plays, and how far into it, as packets tell of movement, blows,
 * death, fishing and petrifaction. Stage puts three actors into a test world and dresses them in
 * figures with a known set of clips, so names and positions can be compared exactly. Each test
 * says packets, lets time run and looks at the actor's player. Some dress an actor anew or
 * describe him again, as what he was doing must survive that.
 */
#include "world/clips.h"

#include <gtest/gtest.h>

#include "activities/fishing.h"
#include "faces/coordinates.h"
#include "faces/figure.h"
#include "figures/visual_states.h"
#include "support/test_world.h"
#include "support/wait_until.h"

namespace kv {
namespace {

// The player, a friend and a wolf, whose clips take a second each.
class Stage : public TestWorld {
public:
    static constexpr std::int32_t FRIEND = 7, WOLF = 8;

    // Modules go to the world before the first packet is said. The player needs a UserInfo of his
    // own; the other two come by their usual packets.
    explicit Stage(Modules others = {}) : TestWorld(std::move(others)) {
        UserInfo info{.obj_id = ME};
        info.run_spd = 120, info.move_mult = 1, info.running = 1;
        say(info);
        say_player(FRIEND, {0, 0, 0});
        say_npc(WOLF, {100, 0, 0});
        for (const std::int32_t obj : {ME, FRIEND, WOLF}) {
            wait_until([&] {  // his own figure would take the place of this one
                frame();
                return actor(obj).node.get() != nullptr;
            });
            dress(actor(obj));
        }
    }

    Actor& actor(std::int32_t obj) { return *world.entities.actor(obj); }
    const std::string& clip(std::int32_t obj) { return actor(obj).player->clip()->name; }

    // Swaps in a new figure that keeps the rest of the old look, so an actor needs a node with a
    // Figure on it first. It may be called again at any time, as some tests do.
    void dress(Actor& actor) {
        auto figure = std::make_unique<Node3D>();
        Figure look = *actor.node->extra<Figure>();
        look.model = "somebody";
        look.player = figure->make<AnimationPlayer>(clips_);
        // Picks the clips that end in _Hand; those without a stance, such as Death, serve as they
        // are.
        look.anim_suffix = "Hand";
        figure->set_extra(look);
        world.entities.dress(actor, std::move(figure));
    }

private:
    static std::vector<Clip> clips() {
        std::vector<Clip> all;
        for (const char* name : {"Atk01_Hand", "Cast", "Death", "Fishing_end", "Fishing_fly",
                                 "Fishing_wait", "Rebirth", "Run_Hand", "Wait_Hand", "Walk_Hand"})
            all.push_back({name, 1, {}});
        return all;
    }
    // Set up before the constructor's body runs, which already dresses the actors with it.
    const ClipSetPtr clips_ = std::make_shared<ClipSet>(std::vector<std::string>{}, clips());
};

TEST(Clips, death_and_actions_are_seen_to_their_end) {
    for (const std::int32_t obj : {Stage::ME, Stage::FRIEND}) {
        const Packet goes = write(MoveToLocation{obj, {300, 0, Z_OFFSET}, {0, 0, Z_OFFSET}}),
                     strikes = write(AttackHits{obj, {Stage::WOLF, 25, 0}, {}}),
                     dies = write(Die{obj, {}}), rises = write(Revived{obj}),
                     feigns = write(WaitTypeChange{obj, WaitTypeChange::FEIGN_DEATH, {}}),
                     stops = write(StopMove{obj, {0, 0, 0}}),
                     leaves = write(TeleportNotice{obj, {500, 0, Z_OFFSET}});
        // The packets in told are said in order; seen is the clip right after the last of them,
        // later the one after four seconds.
        struct Case {
            const char* what;
            std::vector<Packet> told;
            const char *seen, *later;
        };
        for (const Case& c :
             {Case{"a corpse", {dies, stops}, "Death", "Death"},
              Case{"a corpse elsewhere", {dies, leaves}, "Death", "Death"},
              Case{"a corpse that is sent away", {dies, goes}, "Death", "Death"},
              Case{"who feigns death", {feigns, stops}, "Death", "Death"},
              Case{"who rises elsewhere", {dies, rises, leaves}, "Rebirth", "Wait_Hand"},
              Case{"a blow on arrival", {goes, strikes, stops}, "Atk01_Hand", "Wait_Hand"},
              Case{"a blow before he goes on", {strikes, goes}, "Run_Hand", "Wait_Hand"}}) {
            // A fresh stage for each case, so that no corpse or blow is left over from the last.
            Stage play;
            for (const Packet& packet : c.told) play.say(packet);
            // Who is sent elsewhere may be unknown here afterwards, and clip would follow a null
            // pointer.
            if (!play.world.entities.actor(obj)) continue;
            EXPECT_EQ(play.clip(obj), c.seen) << c.what << obj;
            // Four times the length of a clip: a blow or a rising is over by then, while a corpse
            // must still lie.
            play.run(4);
            EXPECT_EQ(play.clip(obj), c.later) << c.what << obj;
        }
    }
}

TEST(Clips, an_angler_fishes_until_he_dies) {
    constexpr std::int32_t LATE = 9;
    Stage play(modules_of<Fishing>());
    // LATE is not in the world yet. His fishing has to be remembered until he appears.
    for (const std::int32_t obj : {LATE, Stage::FRIEND})
        play.say(FishingStart{obj, 1, {200, 0, 0}, false});
    play.say_player(LATE, {0, 100, 0});  // whom one sees only now
    wait_until([&] {
        play.frame();
        return play.actor(LATE).node.get() != nullptr;
    });
    play.dress(play.actor(LATE));
    play.run(2);
    for (const std::int32_t obj : {LATE, Stage::FRIEND}) {
        EXPECT_EQ(play.clip(obj), "Fishing_wait") << obj;
        play.say(Die{obj, {}});
        play.run(1);
        EXPECT_EQ(play.clip(obj), "Death") << obj;
        // The end of the fishing comes after his death, and its own clip must not raise the
        // corpse.
        play.say(FishingEnd{obj, 0});
        play.run(1);
        EXPECT_EQ(play.clip(obj), "Death") << obj;
    }
}

TEST(Clips, a_figure_takes_none_of_another_stance) {
    const ClipSet clips({}, {{"Wait_1HS", 1, {}}, {"Wait_Hand", 1, {}}, {"wait_bow_a", 1, {}}});
    // Wait_1HS only begins like Wait_1H and is another stance, so the next name on the list is
    // taken.
    EXPECT_EQ(pick_whole_clip(clips, {"Wait_1H", "Wait_Hand"}), "Wait_Hand");
    // Case does not matter, and a further part after an underscore may follow. The first name that
    // fits wins, even over an exact match further on.
    EXPECT_EQ(pick_whole_clip(clips, {"Wait_Bow", "Wait_Hand"}), "wait_bow_a");
    EXPECT_EQ(pick_whole_clip(clips, {"Wait_Pole"}), "");
}

TEST(Clips, who_rises_again_has_left_the_fight_in_which_he_fell) {
    Stage play;
    play.say(Die{Stage::ME, {}});
    // Comes while he is dead and belongs to the old fight, so rising clears it. Only a stance told
    // after that counts.
    play.say(CombatStanceOn{Stage::ME});
    play.say(Revived{Stage::ME});
    EXPECT_FALSE(play.actor(Stage::ME).combat);
    play.say(CombatStanceOn{Stage::ME});
    EXPECT_TRUE(play.actor(Stage::ME).combat);
}

TEST(Clips, a_new_figure_does_what_the_last_one_was_doing) {
    Stage play;
    Actor& actor = play.actor(Stage::FRIEND);
    play.say(AttackHits{Stage::FRIEND, {Stage::WOLF, 25, 0}, {}});
    play.run(0.3);
    const float position = actor.player->position();
    // Makes sure the blow is well under way; at 0 a clip begun anew would pass as well.
    ASSERT_GT(position, 0.1f);
    play.dress(actor);
    EXPECT_EQ(play.clip(Stage::FRIEND), "Atk01_Hand");
    // The new figure goes on at the very same place in the clip, not from its beginning.
    EXPECT_EQ(actor.player->position(), position);

    play.say(WaitTypeChange{Stage::FRIEND, WaitTypeChange::FEIGN_DEATH, {}});
    // No time has passed since he fell, yet the new figure is put at 1, the end of the clip, and
    // does not fall a second time.
    play.dress(actor);
    EXPECT_EQ(play.clip(Stage::FRIEND), "Death");
    EXPECT_EQ(actor.player->position(), 1) << "he lies already";
}

TEST(Clips, who_is_turned_to_stone_stands_still_until_he_is_freed) {
    constexpr std::int32_t STONE = 2048;
    Stage play;
    auto& states = play.world.entities.vis;
    for (const std::int32_t obj : {Stage::ME, Stage::FRIEND}) {
        const auto passed = [&] {
            const float before = play.actor(obj).player->position();
            play.run(0.3);
            // A clip of one second may start over in between: from 0.9 to 0.2 gives 0.2 - 0.9 + 1
            // = 0.3. Standing still gives exactly 1, which fmod turns into 0.
            return std::fmod(play.actor(obj).player->position() - before + 1, 1.0f);
        };
        EXPECT_GT(passed(), 0.2f);
        states.set_state(obj, VisualState(PlayerInfo{.obj_id = obj, .abnormal = STONE}));
        // Gives the new state time to take hold before anything is measured.
        play.run(0.3);
        EXPECT_EQ(passed(), 0);
        // Being told to go must not set a statue in motion either.
        play.say(MoveToLocation{obj, {900, 0, Z_OFFSET}, {0, 0, Z_OFFSET}});
        EXPECT_EQ(passed(), 0);
        states.set_state(obj, VisualState(PlayerInfo{.obj_id = obj}));
        play.run(0.3);
        EXPECT_GT(passed(), 0.2f);
    }
}

TEST(Clips, a_statue_that_vanishes_for_a_moment_is_still_one) {
    Stage play;
    PlayerInfo info{.pos = {0, 0, Z_OFFSET}, .obj_id = Stage::FRIEND, .abnormal = 2048};
    play.say(info);
    play.run(0.3);
    ASSERT_TRUE(play.actor(Stage::FRIEND).vis_frozen);
    // He is deleted and described again by the same packet, with no change of state to go by, and
    // must be frozen all the same.
    play.say(DeleteObject{Stage::FRIEND});
    play.say(info);
    play.run(0.5);
    EXPECT_TRUE(play.actor(Stage::FRIEND).vis_frozen);
}

TEST(Clips, a_repeated_description_changes_the_gait_and_moves_the_dead) {
    Stage play;
    PlayerInfo info{.pos = {0, 0, Z_OFFSET}, .obj_id = Stage::FRIEND};
    info.run_spd = 120, info.walk_spd = 80, info.move_mult = 1;
    info.standing = info.running = true;
    play.say(MoveToLocation{Stage::FRIEND, {900, 0, Z_OFFSET}, {0, 0, Z_OFFSET}});
    EXPECT_EQ(play.clip(Stage::FRIEND), "Run_Hand");
    info.running = false;
    // He is still on his way; only running has changed, so the gait must change without a new
    // order to move.
    play.say(info);
    EXPECT_EQ(play.clip(Stage::FRIEND), "Walk_Hand");
    play.say(Die{Stage::FRIEND, {}});
    info.pos = {0, 500, Z_OFFSET};
    play.say(info);
    // World units are a hundred to one in the scene, and the world's second axis is the scene's z:
    // 500 becomes 5.
    EXPECT_NEAR(play.actor(Stage::FRIEND).at().z, 5, 0.01f);
}

TEST(Clips, an_npc_with_any_clip_of_casting_casts) {
    Stage play;
    // The wolf's set has a plain Cast and nothing more specific, which must be enough.
    play.say(MagicSkillUse{Stage::WOLF, Stage::ME, 1, 1, 1000});
    EXPECT_EQ(play.clip(Stage::WOLF), "Cast");
}

}  // namespace
}  // namespace kv
