/*
 * Sends packets about spells, deaths and departures to a prepared world and checks which effects
 * live at given moments. A full spell shows a light during the cast, then a shot towards the
 * target and a blast on arrival. The moments follow from the cast time, the speed of the bolt,
 * which is 10, and the one second that a spark lasts. The last cases turn to the store, which
 * reads effects ahead and forgets them again.
 */
#include "effects/effects.h"

#include <gtest/gtest.h>

#include "effects/fx_store.h"
#include "effects_world.h"
#include "engine/scene/camera.h"
#include "kit/settings_ui.h"
#include "world/combat.h"

namespace kv {
namespace {

using Names = std::vector<std::string>;

constexpr int BOTH_WAYS[]{1, 6};  // spells of either file of the content

// A player who casts at a wolf three metres away.
class Casting : public EffectsWorld {
public:
    // The effects of the spells are read ahead, because one whose files are still unread does not
    // appear at once and would upset the timings.
    Casting() {
        say_npc(7, {0, -300, 0});
        effects.store.prefetch_fx(Names{"glow", "bolt", "blast", "spark"}, FxStore::Keep::always);
        read_all();
    }
    void cast(std::int32_t skill, int ms) { say(MagicSkillUse{ME, 7, skill, 1, ms}); }
    void release(std::int32_t skill) { say(MagicSkillLaunched{ME, skill, 1, {7}}); }
};

TEST(Effects, a_spell_shines_flies_and_bursts) {
    Casting play;
    play.cast(1, 1000);
    EXPECT_EQ(play.live(), Names{"glow"});
    // The word comes at 0.9 s and the bolt leaves about 0.2 s later. Three metres at speed 10 take
    // 0.3 s, so by 1.5 s only the blast is left.
    play.run(0.9);
    play.release(1);
    play.run(0.25);
    const Fx* bolt = play.find("bolt");
    ASSERT_TRUE(bolt);
    EXPECT_TRUE(bolt->flying);
    EXPECT_FALSE(play.find("blast"));
    play.run(0.35);
    EXPECT_EQ(play.live(), Names{"blast"});
    const Actor& wolf = *play.world.entities.actor(7);
    EXPECT_LT(glm::distance(play.find("blast")->position(), wolf.centre()), 0.01f);
    play.run(3);
    EXPECT_TRUE(play.live().empty());
    EXPECT_EQ(play.effects.particle_count(), 0);
}

TEST(Effects, other_modules_show_them_at_any_place) {
    Casting play;
    module<EffectsFace>(play.world)->play_at({1, 0, -2}, "spark", 0.5f);
    const Fx* spark = play.find("spark");
    ASSERT_TRUE(spark);
    EXPECT_EQ(spark->position(), Vec3(1, 0, -2));
    EXPECT_EQ(spark->scale, 0.5f);
}

TEST(Effects, a_spell_is_released_at_its_time) {
    struct Case {
        const char* what;
        int launched_ms;  // 0: never
        // With a cast of 2 s the bolt leaves 0.2 s after the word but not before 2.2, or at 2.5 if
        // no word about this spell comes.
        double flies_at;  // seconds
        std::int32_t about = 1;
    };
    for (const Case& c :
         {Case{"early word waits", 100, 2.2}, Case{"late word counts", 1500, 1.7},
          Case{"no word at all", 0, 2.5}, Case{"word about a potion", 1500, 2.5, 2031}}) {
        Casting play;
        play.cast(1, 2000);
        double waited = 0;
        if (c.launched_ms) {
            play.run(waited = c.launched_ms / 1000.0);
            play.release(c.about);
        }
        // Stops 0.08 s before the expected moment; the next run ends 0.12 s after it.
        play.run(c.flies_at - waited - 0.08);
        EXPECT_FALSE(play.find("bolt")) << c.what;
        play.run(0.2);
        EXPECT_TRUE(play.find("bolt")) << c.what;
    }
}

TEST(Effects, another_spell_a_cancel_or_death_ends_the_first_one) {
    // A new cast brings its own light, so one is expected, and none after a cancel or death. The
    // new casts take 5 s and cannot burst before the test ends at 2.3 s.
    const std::pair<Packet, std::size_t> ENDS[]{
        {write(MagicSkillUse{TestWorld::ME, 7, 2, 1, 5000}), 1},
        {write(MagicSkillUse{TestWorld::ME, 7, 6, 1, 5000}), 1},
        {write(SkillCastCancelled{TestWorld::ME}), 0},
        {write(Die{TestWorld::ME, {}}), 0}};
    for (const int spell : BOTH_WAYS)
        for (const auto& [end, lights] : ENDS) {
            Casting play;
            play.cast(spell, 1000);
            play.run(0.5);
            play.say(end);
            play.run(0.3);
            EXPECT_EQ(play.live().size(), lights) << "the old light has faded away";
            play.run(1.5);
            EXPECT_FALSE(play.find("blast")) << spell;
        }
}

TEST(Effects, a_potion_takes_nothing_away_from_a_spell) {
    struct Case {
        int spell, potion;
        double drunk_at;  // seconds; the light of the spell lasts for one
    };
    for (const Case& c : {Case{1, 1, 0.5}, Case{1, 6, 0.5}, Case{6, 1, 0.5}, Case{6, 6, 0.5},
                          Case{1, 6, 1.5}, Case{6, 6, 1.5}}) {
        SCOPED_TRACE(fmt::format("{}, {}, {}", c.spell, c.potion, c.drunk_at));
        Casting play;
        play.cast(c.spell, 3000);
        play.run(c.drunk_at);
        const Ref<Fx> light = play.find("glow");
        // The potion is a skill used on oneself without a cast time, so its blast shows while the
        // spell is still being cast.
        play.say(MagicSkillUse{TestWorld::ME, TestWorld::ME, c.potion, 1, 0});
        play.say(MagicSkillLaunched{TestWorld::ME, c.potion, 1, {TestWorld::ME}});
        play.run(0.2);
        EXPECT_TRUE(play.find("blast"));
        // At 0.5 s the light must live on without fading, which a negative fade_from tells; at 1.5
        // s it has already ended by itself.
        EXPECT_EQ(light && light->fade_from < 0, c.drunk_at < 1);
        play.run(1.5);
        EXPECT_FALSE(play.find("blast"));
        // Brings the time to 4.2 s whatever drunk_at is. A cast of 3 s without a word shoots at
        // 3.5 and bursts at about 3.8, and that blast lasts until 4.8.
        play.run(2.5 - c.drunk_at);
        EXPECT_TRUE(play.find("blast")) << "of the spell";
    }
}

TEST(Effects, a_spell_for_many_shows_on_the_nearest_of_them) {
    Casting play;
    // The main target is named twice but must get a single blast.
    std::vector<std::int32_t> targets{7, 7};
    for (int obj = 10; obj < 22; ++obj) {
        play.say_npc(obj, {0, -300 - 20 * obj, 0});
        targets.push_back(obj);
    }
    play.cast(3, 100);
    play.say(MagicSkillLaunched{TestWorld::ME, 3, 1, targets});
    play.run(0.25);
    EXPECT_EQ(play.live(), Names(9, "blast")) << "his target and eight more";
    // A hundred units of a packet are one metre: the eighth of the others, number 17, stands at z
    // = -6.4, and the next one at -6.6 is already left out.
    for (const auto& fx : play.effects.children())
        EXPECT_GT(static_cast<Fx&>(*fx).position().z, -6.6f);
}

TEST(Effects, a_shot_may_fly_later) {
    Casting play;
    play.cast(4, 0);
    play.run(0.4);
    EXPECT_TRUE(play.live().empty());
    play.run(0.2);
    const Fx* bolt = play.find("bolt");
    EXPECT_TRUE(bolt && bolt->flying && play.live().size() == 1);
    play.run(0.35);
    EXPECT_EQ(play.live(), Names{"blast"});
    play.cast(4, 0);
    // The target leaves while the shot is still waiting for its 0.5 s. A blast at 0.8 s would
    // still show when the run ends at 1.5.
    play.say(DeleteObject{7});
    play.run(1.5);
    EXPECT_TRUE(play.live().empty());
}

TEST(Effects, a_shot_whose_target_is_gone_fades_without_a_blast) {
    Casting play;
    play.cast(1, 0);
    ASSERT_TRUE(play.find("bolt"));
    play.say(DeleteObject{7});
    // A blast set off at 0.3 s would last until 1.3, so an empty scene at 1.2 shows that there was
    // none.
    play.run(1.2);
    EXPECT_TRUE(play.live().empty());
}

TEST(Effects, some_skills_only_show_a_charge_in_the_hand) {
    Casting play;
    play.cast(9, 500);
    // The content gives skill 9 a glow, but its entry under "shots" wins and leads to "spark".
    EXPECT_EQ(play.live(), Names{"spark"});
}

TEST(Effects, players_choose_whose_skills_they_see) {
    struct Case {
        const char* choice;
        std::int32_t caster;
        bool shown;
    };
    for (const Case& c : {Case{"all", 8, true}, Case{"own", 8, false},
                          Case{"own", TestWorld::ME, true}, Case{"off", TestWorld::ME, false}}) {
        Casting play;
        play.say_npc(8, {100, -300, 0});
        play.kit.settings.set_value("fx_skills", c.choice);
        play.say(MagicSkillUse{c.caster, 7, 1, 1, 1000});
        EXPECT_EQ(!play.live().empty(), c.shown) << c.choice << c.caster;
    }
}

TEST(Effects, lasting_ones_end_with_their_owner_and_by_the_players_choice) {
    Casting play;
    const auto start = [&] {
        Fx* fx = play.effects.play_state_fx({.act = {.fx = "s_u013_a", .attach = FxAction::body},
                                             .owner = play.world.entities.actor(7)});
        return Ref(fx);
    };
    // A Ref becomes empty when its effect is freed, so it can still be asked after the end.
    const Ref first = start();
    play.run(5);
    ASSERT_TRUE(first);
    play.say(DeleteObject{7});
    play.run(1.5);
    EXPECT_FALSE(first) << "even out of sight";
    play.say_npc(7, {0, -300, 0});
    const Ref second = start();
    play.kit.settings.set_value("fx_states", false);
    EXPECT_FALSE(second);
    EXPECT_FALSE(start());
}

TEST(Effects, a_light_on_a_weapon_is_drawn_where_the_weapon_is) {
    Casting play;
    auto& weapon = play.world.make<Node3D>();
    Fx* fx = play.effects.play_state_fx({.act = {.fx = "s_u013_a"}, .owner = play.me});
    ASSERT_TRUE(fx);
    play.effects.attach_fx_to_node(*fx, weapon, Transform3::moved({0, 0, 1}));
    // Bones move after the updates of nodes.
    play.world.defer([&] { weapon.set_place({Mat3(2), {0, 1, -1}}); });
    play.frame();
    // This is (0, 1, -1) plus the offset (0, 0, 1); if the offset grew with the weapon, z would be
    // 1.
    EXPECT_EQ(fx->position(), Vec3(0, 1, 0)) << "without the scale of the weapon";
    const Ref light = fx;
    weapon.free_now();
    play.run(1.2);
    EXPECT_FALSE(light);
}

TEST(Effects, far_places_show_nothing) {
    Casting play;
    EXPECT_TRUE(play.effects.play_at({0, 0, -20}, "spark"));
    EXPECT_FALSE(play.effects.play_at({0, 0, -60}, "spark"));
}

TEST(Effects, what_is_still_to_be_read_follows) {
    EffectsWorld play;
    EXPECT_FALSE(play.effects.play_at({0, 0, -2}, "blast")) << "its files are still to be read";
    play.read_all();
    EXPECT_TRUE(play.find("blast"));
    // An unknown name must not keep the store waiting, or the next read_all would not come to its
    // end.
    play.effects.play_at({0, 0, -2}, "no such thing");
    play.read_all();
}

TEST(FxStore, a_fight_builds_no_programs) {
    Casting play;
    play.run(0.2);
    const int programs = play.graphics.statistics().programs;
    play.cast(1, 0);
    play.run(1);
    EXPECT_EQ(play.graphics.statistics().programs, programs);
}

TEST(FxStore, warms_all_effects_in_batches_that_it_forgets_again) {
    EffectsWorld play;
    FxStore& store = play.effects.store;
    // The two indexes lead to these five; other effects in the folder, such as s_u013_a, are not
    // listed.
    const Names all = store.all_fx_names();
    EXPECT_EQ(all, (Names{"glow", "bolt", "blast", "hit", "spark"}));
    const FxStore::Names unknown{"glow", "bolt", "blast"};
    // The second round gets the same three names because the first one has forgotten them.
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(store.warm_batch(all), unknown) << "the others are always kept";
        EXPECT_FALSE(store.warm_idle());
        play.read_all();
        EXPECT_TRUE(store.warm_idle());
        EXPECT_EQ(store.warm_trim(unknown), 3);
    }
    EXPECT_EQ(store.warm_trim({}), 0);
    EXPECT_TRUE(store.fx_data("spark"));
}

TEST(FxStore, forgets_what_was_only_read_for_a_while) {
    EffectsWorld play;
    FxStore& store = play.effects.store;
    store.prefetch_fx(Names{"glow", "blast", "none"}, FxStore::Keep::while_used);
    store.prefetch_fx(Names{"bolt"}, FxStore::Keep::always);
    play.read_all();
    play.effects.play_at({0, 0, -2}, "blast");
    EXPECT_EQ(store.trim_cache(1000), 0) << "just read";
    EXPECT_EQ(store.trim_cache(0), 1) << "one plays, one stays for good, and one was never there";
    // Asking for a forgotten effect gives nothing now but has it read again, which the next
    // read_all waits for.
    EXPECT_FALSE(store.fx_data("glow"));
    play.read_all();
    EXPECT_TRUE(store.fx_data("glow")) << "read again";
}

}  // namespace
}  // namespace kv
