/*
 * Plays server packets into a small world and looks at which effects live there, where they are
 * and whether they are hidden. The tests share one rhythm: say() hands over a packet, run() lets
 * time pass, and read_all() finishes the files that were asked for. What is prefetched beforehand
 * therefore decides whether an effect can show at once. Later tests cover cubics, the fishing
 * float, the quest arrow and the earthquake.
 */
#include <gtest/gtest.h>

#include "effects/actor_fx.h"
#include "effects_world.h"
#include "engine/scene/camera.h"
#include "faces/coordinates.h"
#include "figures/visual_states.h"
#include "kit/settings_ui.h"

namespace kv {
namespace {

using Names = std::vector<std::string>;

TEST(EngineFx, shows_what_the_server_tells) {
    struct Case {
        const char* what;
        Packet packet;
        Names shown;
    };
    const auto drop = [](std::int32_t item) {
        return write(DropItem{.item_id = item, .pos = {0, -200, 16}});
    };
    const Case cases[]{
        {"first of a range", drop(50), {"e_u056_a"}},
        {"last of a range", drop(60), {"e_u056_a"}},
        {"between ranges", drop(65), {}},
        {"a range of one", drop(70), {"e_u056_a"}},
        {"level up", write(SocialAction{TestWorld::ME, 15}), {"e_u004_a"}},
        {"a bow", write(SocialAction{TestWorld::ME, 2}), {}},
        {"a skill at once", write(MagicSkillUse{TestWorld::ME, TestWorld::ME, 5}), {"spark"}},
        {"a cubic's skill", write(MagicSkillUse{TestWorld::ME, TestWorld::ME, 4050}), {"s_u013_x"}},
    };
    for (const Case& c : cases) {
        EffectsWorld play;
        // No time runs between the packet and the look at live(), so the spark has to be read
        // beforehand. The other names in the table appear without being asked for here.
        play.effects.store.prefetch_fx(Names{"spark"}, FxStore::Keep::always);
        play.read_all();
        play.say(c.packet);
        EXPECT_EQ(play.live(), c.shown) << c.what;
    }
}

TEST(EngineFx, a_staged_skill_flies_to_its_target_and_bursts_there) {
    constexpr std::int32_t WOLF = 7, GATE = 8, KIND = 17'250'001;
    // The flight has to end at a creature as well as at a door. The door's outline is centred on
    // 0, -300, where the wolf stands, so the same 0.4 seconds are enough for both.
    for (const std::int32_t target : {WOLF, GATE}) {
        EffectsWorld play;
        WorldFiles(play.files).write("data/doors.json", R"({"17250001": [0, -300, 0, 0, 300,
            [-100, -310, 100, -310, 100, -290, -100, -290], "outer_wall"]})");
        play.say_npc(WOLF, {0, -300, 0});
        play.say(DoorSpawn{KIND, GATE});
        play.effects.store.prefetch_fx(Names{"glow", "spark", "blast"}, FxStore::Keep::always);
        play.read_all();
        play.say(MagicSkillUse{TestWorld::ME, target, 6, 1, 500});
        EXPECT_EQ(play.live(), Names{"glow"});
        // The glow lasts through the cast; only the launch sends the spark off. Once it arrives
        // the blast must be alone, with neither glow nor spark left over.
        play.say(MagicSkillLaunched{TestWorld::ME, 6, 1, {target}});
        EXPECT_TRUE(play.find("spark"));
        play.run(0.4);
        EXPECT_EQ(play.live(), Names{"blast"}) << target;
    }
}

TEST(EngineFx, a_shot_that_is_still_to_be_read_never_hangs_in_the_air) {
    EffectsWorld play;
    play.say_npc(7, {0, -300, 0});
    // Only the blast is read ahead, so the bolt isn't ready when the second skill, with a time of
    // 0, goes off. The blast shows at once, and when read_all() has brought in the rest, the bolt
    // must not turn up for a shot that is already over.
    play.effects.store.prefetch_fx(Names{"blast"}, FxStore::Keep::always);
    play.read_all();
    play.say(MagicSkillUse{TestWorld::ME, 7, 6, 1, 3000});
    play.say(MagicSkillUse{TestWorld::ME, 7, 10, 1, 0});
    EXPECT_TRUE(play.find("blast"));
    play.read_all();
    play.run(0.1);
    EXPECT_FALSE(play.find("bolt"));
}

// --- cubics ---

void give_cubics(EffectsWorld& play, std::int32_t obj, std::vector<std::uint16_t> ids) {
    // Replaces the object's whole visual state, not just its cubics, so a second call drops the
    // earlier ids.
    VisualState state;
    state.npc = false;
    state.cubics = std::move(ids);
    play.world.entities.vis.states.set(obj, state);
}
// Cubics are told apart by place alone: whatever effect is within 1.2 of the actor counts. Players
// must stand further apart than that, and no other effect may be near them.
int orbs_near(const EffectsWorld& play, std::int32_t obj) {
    const Vec3 at = play.world.entities.actor(obj)->at();
    return static_cast<int>(std::ranges::count_if(play.effects.children(), [&](const auto& child) {
        return glm::distance(static_cast<const Fx&>(*child).position(), at) < 1.2f;
    }));
}

TEST(ActorFx, the_nearest_keep_their_cubics_when_there_are_too_many) {
    EffectsWorld play;
    for (const int obj : {7, 8, 9}) play.say_player(obj, {0, -300 * (obj - 6), 0});
    for (const int obj : {7, 8, 9}) give_cubics(play, obj, {1, 3, 9, 2, 5});
    play.run(0.3);
    for (const int obj : {7, 8, 9}) EXPECT_EQ(orbs_near(play, obj), 4) << "four of five";
    // Three players with four orbs make 12, which still fit. The player's own three come first and
    // raise the sum to 15, so the furthest, 9, loses all four and doesn't keep one. When 7 dies
    // the sum is 3 + 4 + 4 = 11, and 9 gets his back.
    give_cubics(play, TestWorld::ME, {1, 12, 2, 3});
    play.run(0.3);
    EXPECT_EQ(orbs_near(play, TestWorld::ME), 3) << "12 is no cubic";
    EXPECT_EQ(orbs_near(play, 8), 4);
    EXPECT_EQ(orbs_near(play, 9), 0) << "all or none";
    play.say(Die{7, {}});
    play.run(0.3);
    EXPECT_EQ(orbs_near(play, 7), 0);
    EXPECT_EQ(orbs_near(play, 9), 4);
}

TEST(ActorFx, a_cubic_casts_from_its_own_place) {
    EffectsWorld play;
    give_cubics(play, TestWorld::ME, {4, 1});  // nobody can see the first: its file is missing
    play.run(0.3);
    play.say(MagicSkillUse{TestWorld::ME, TestWorld::ME, 4049});
    // The flash must start at the cubic and not at the player's body, even though the cubic listed
    // before it never appeared.
    const Fx *cubic = play.find("s_u013_a"), *flash = play.find("s_u013_x");
    ASSERT_TRUE(cubic && flash);
    EXPECT_LT(glm::distance(cubic->position(), flash->position()), 0.05f);
}

TEST(ActorFx, nothing_hangs_in_the_air_where_a_player_is_hidden) {
    constexpr int FAR = 7, NEAR = 8;
    EffectsWorld play;
    play.say_player(FAR, {0, -1500, 0});
    play.say_player(NEAR, {0, -300, 0});
    play.effects.store.prefetch_fx(Names{"glow", "bolt", "blast"}, FxStore::Keep::always);
    play.read_all();
    for (const int obj : {FAR, NEAR}) {
        give_cubics(play, obj, {1, 3});
        // The time of 5000 keeps the spell going through both runs below, so that a count of 0
        // means hidden and not finished.
        play.say(MagicSkillUse{obj, obj, 1, 1, 5000});
    }
    play.run(0.2);
    const auto shown = [&](std::int32_t obj) {
        // Counts by bearer and not by distance, and leaves out hidden effects, which may still be
        // among the children.
        return std::ranges::count_if(play.effects.children(), [&](const auto& child) {
            const auto& fx = static_cast<const Fx&>(*child);
            return fx.bearer == play.world.entities.actor(obj) && !fx.hidden;
        });
    };
    EXPECT_EQ(shown(FAR), 3) << "two cubics and a spell";

    play.world.service<SettingsUi>().set_value("char_view", "near");
    play.run(0.6);
    EXPECT_EQ(shown(FAR), 0);
    EXPECT_EQ(shown(NEAR), 3);
    // Skills that begin while their caster is hidden must stay unseen too, and the cubic's flash
    // isn't there at all.
    for (const int skill : {1, 4050}) play.say(MagicSkillUse{FAR, FAR, skill, 1, 1000});
    EXPECT_EQ(shown(FAR), 0);
    EXPECT_FALSE(play.find("s_u013_x"));

    give_cubics(play, TestWorld::ME, {1, 3});
    play.run(0.3);
    EXPECT_EQ(shown(TestWorld::ME), 2);
    play.me.body->set_visible(false);  // he watches a fight
    play.run(0.1);
    EXPECT_EQ(shown(TestWorld::ME), 0);
}

TEST(WaterFx, a_float_shines_at_night_until_the_fishing_ends) {
    EffectsWorld play;
    const Names glow{"etc_noctilucence_bait"};
    const FishingStart by_day{TestWorld::ME, 1, {0, -200, 0}, false};
    FishingStart by_night = by_day;
    by_night.night = true;
    play.say(by_day);
    EXPECT_TRUE(play.live().empty());
    play.say(by_night);
    play.run(5);
    EXPECT_EQ(play.live(), glow);
    play.say(by_night);
    EXPECT_EQ(play.live(), glow) << "in place of the old one";
    // Each of the three ends gets a float of its own, as the one before has already put the last
    // float out.
    for (const Packet& end : {write(FishingEnd{TestWorld::ME, true}), write(Die{TestWorld::ME}),
                              write(TeleportNotice{TestWorld::ME, {10, 0, 0}})}) {
        play.say(by_night);
        EXPECT_EQ(play.live(), glow);
        play.say(end);
        EXPECT_TRUE(play.live().empty());
    }
}

// --- the way to a quest ---

TEST(QuestArrow, stays_until_the_player_arrives_or_the_server_takes_it_back) {
    EffectsWorld play;
    auto& pointer = *play.world.find_below<EffectsModule>();
    // Refused requests signal nothing, so the first arrow makes this 1. Putting another in its
    // place signals twice, which makes 3.
    int changes = 0;
    pointer.quest_changed.connect(play.world, [&] { ++changes; });
    // In these packets a show of 0 puts a mark up and 1 takes it back; type 1 is the arrow and 2
    // only marks the map. The run gives the check for arrival time to act before the answer is
    // read.
    const auto say = [&](std::int32_t show, std::int32_t type, std::optional<Vec3i> pos) {
        play.say(RadarControl{show, type, pos});
        play.run(0.3);
        return pointer.has_quest_arrow();
    };
    EXPECT_FALSE(say(0, 2, Vec3i(900, 0, 0))) << "a mark on the map";
    EXPECT_FALSE(say(0, 1, {}));
    EXPECT_TRUE(say(0, 1, Vec3i(900, 500, 0)));
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(say(0, 1, Vec3i(900, 900, 0)));
    EXPECT_EQ(changes, 3);
    // While he looks on, the body stands exactly on the goal and still doesn't count as arrived.
    play.world.walker.look_on();
    play.me.body->set_position(server_to_scene({900, 900, 0}));
    play.run(0.3);
    EXPECT_TRUE(pointer.has_quest_arrow()) << "only his camera is there";
    play.world.walker.come_back();
    EXPECT_FALSE(say(1, 1, {}));
    EXPECT_FALSE(say(0, 1, Vec3i(60, 0, 0))) << "he is there";
}

TEST(ScreenFx, an_earthquake_shakes_the_picture_and_leaves_it_as_it_was) {
    EffectsWorld play;
    // Compared with exactly zero, so a lens that only comes close to its old place after the
    // shaking still fails.
    const auto shaken = [&] { return play.world.camera().lens.offset != Vec2(0); };
    play.say(Earthquake{{0, 6000, 0}, 100, 5});
    play.run(0.1);
    EXPECT_FALSE(shaken()) << "too far";
    play.say(Earthquake{{0, 0, 0}, 100, 1});
    play.run(0.1);
    EXPECT_TRUE(shaken());
    play.run(1);
    EXPECT_FALSE(shaken());
}

}  // namespace
}  // namespace kv
