/*
 * Tells a small world of skills, blows and feigned death by packets and checks which clip the
 * fighter's figure plays. A module supplies the skill animations, and Duel sets up the player and
 * the wolf and waits until the figure can play. Tests then say a packet, let time run and compare
 * clip names, as the order of packets decides what ends what.
 */
#include "world/casts.h"

#include <gtest/gtest.h>

#include "engine/files/files.h"
#include "engine/scene/animation_player.h"
#include "faces/coordinates.h"
#include "kit/module.h"
#include "support/figure_client.h"
#include "support/loopback_server.h"
#include "support/test_world.h"

namespace kv {
namespace {

constexpr std::int32_t THREE_BLOWS = 7, NOT_SHOWN = 9;

struct Skills : Module {
    static constexpr std::string_view MODULE = "skills";
    // Doubled braces are how fmt writes single ones, so the keys of the object become "7" and "9".
    void ready() override {
        WorldFiles(service<Files>())
            .write("data/skill_anims.json",
                   fmt::format(R"({{"{}": [3, 0, "MS01"], "{}": [0, 0, ""]}})", THREE_BLOWS,
                               NOT_SHOWN));
    }
};

// A dressed player with a wolf to fight.
class Duel : public TestWorld {
public:
    Duel() : TestWorld(modules_of<Skills>()) {
        files.mount(figure_content());
        say_player(7, {0, 0, 0});
        say_npc(8, {100, 0, 0});
        // Figures take some frames to load. Both fighter and clip follow pointers unchecked, so no
        // test may run before there is a player of animations.
        EXPECT_TRUE(eventually([&] {
            frame();
            return fighter().player.get() != nullptr;
        }));
    }
    const Actor& fighter() const { return *world.entities.actor(7); }
    std::string clip() const { return fighter().player->clip()->name; }
};

// The first place is where he goes, the second where he is.
const Packet WALK = write(MoveToLocation{7, {0, 400, Z_OFFSET}, {0, 0, Z_OFFSET}});

TEST(Casts, the_blows_of_a_skill_end_with_whatever_follows) {
    for (const Packet& next :
         {write(AttackHits{.attacker = 7, .first = {8, 25, 0}}), WALK, write(SocialAction{7, 2})}) {
        Duel play;
        play.say(MagicSkillUse{7, 8, THREE_BLOWS, 1, 300});
        play.run(0.4);
        EXPECT_EQ(play.clip(), "Atk02_Hand_MFighter");
        play.say(next);
        // Whatever has begun right after the packet must still play later; a blow left over from
        // the skill would cut in within that time.
        const std::string clip = play.clip();
        play.run(0.5);
        EXPECT_EQ(play.clip(), clip);
    }
}

// A potion, say.
TEST(Casts, another_skill_does_not_end_a_long_one) {
    constexpr std::int32_t SPELL = 100, POTION = 101;
    Duel play;
    play.say(MagicSkillUse{7, 8, SPELL, 1, 3000});
    const std::string clip = play.clip();
    // Only the launch of the skill being cast ends its clip; the potion's comes from the same
    // player but bears another id.
    play.say(MagicSkillLaunched{7, POTION, 1, {7}});
    EXPECT_EQ(play.clip(), clip);
    play.say(MagicSkillLaunched{7, SPELL, 1, {8}});
    EXPECT_NE(play.clip(), clip);
}

TEST(Casts, whoever_stops_for_a_spell_that_is_not_shown_waits) {
    Duel play;
    play.say(WALK);
    play.run(0.5);
    EXPECT_EQ(play.clip(), "Run_Hand_MFighter");
    // He stops to cast, yet there is no clip for it. Without a change to waiting he would run on
    // the spot.
    play.say(MagicSkillUse{7, 8, NOT_SHOWN, 1, 1000});
    EXPECT_EQ(play.clip(), "Wait_Hand_MFighter");
}

TEST(Combat, whoever_has_feigned_death_rises_once_and_waits) {
    Duel play;
    for (const auto kind : {WaitTypeChange::FEIGN_DEATH, WaitTypeChange::STOP_FEIGNING,
                            WaitTypeChange::STOP_FEIGNING}) {
        play.say(WaitTypeChange{7, kind, {}});
        play.run(0.3);
    }
    // The second STOP_FEIGNING comes while he is rising. He must neither start again nor break
    // off, and waits once the clip is over.
    EXPECT_EQ(play.clip(), "Rebirth");
    play.run(4);
    EXPECT_EQ(play.clip(), "Wait_Hand_MFighter");
}

}  // namespace
}  // namespace kv
