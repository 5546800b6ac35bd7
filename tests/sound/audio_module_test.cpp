/*
 * Sends server packets to a whole world and checks which sounds begin, and when. The fixture
 * stores a tone for the refs it expects and places a wolf and another player beside the player's
 * own character; after() sends a packet, lets time pass and returns the names heard since the last
 * look. Because begun() empties its list, each look covers just the time since the one before. The
 * last test covers the audio self-test, which must stop when the scene changes.
 */
#include "sound/audio_module.h"

#include <gmock/gmock.h>

#include "net/sound_messages.h"
#include "selftest/self_test.h"
#include "sound/audible_world.h"

namespace kv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Refs = std::vector<std::string>;

constexpr std::string_view INDEX = R"({
    "ui": {"click": "click"},
    "events": {"levelup": "cheer", "death_fall_light": "fall"},
    "npcs": {"20": 0}, "npc_sets": [{"atk": "growl", "def": ["hide"], "dmg": "howl"}],
    "weapons": {"7": 0}, "weapon_sets": [{"hit": ["sword"], "t": 1, "h": 1}],
    "chars": {"mfighter": {"attack": "fist", "defense": "guard", "death": "last_breath"}},
    "skills": {"3": {"se": ["gather", "strike"], "exp": "burst"}},
    "music": {"tracks": {"victory": "music/victory.ogg"}}})";

class SoundsOfTheWorld : public testing::Test {
protected:
    AudibleWorld test{INDEX};
    static constexpr std::int32_t ME = TestWorld::ME, WOLF = 50, RORIK = 60;

    SoundsOfTheWorld() {
        test.add_sounds({"click", "cheer", "fall", "growl", "hide", "howl", "sword", "fist",
                         "guard", "last_breath", "gather", "strike", "burst", "gong/loud",
                         "skillsound/critical_hit"});
        test.say_npc(WOLF, {0, 200, 0});
        test.say_player(RORIK, {200, 0, 0});
        // Throws away what the set-up itself may have started, so that the tests begin with an
        // empty list.
        test.begun();
    }
    Refs after(const Packet& packet, double seconds) {
        test.say(packet);
        test.run(seconds);
        return test.begun();
    }
    static Packet attack(std::int32_t who, std::int32_t whom, std::uint8_t flags = 0) {
        return write(AttackHits{.attacker = who, .first = {whom, 1, flags}});
    }
};

TEST_F(SoundsOfTheWorld, a_blow_is_heard_when_it_lands) {
    // The packet announces the blow, but 0.2 seconds later it has not landed yet.
    EXPECT_THAT(after(attack(RORIK, WOLF), 0.2), IsEmpty());
    test.run(1);
    const Refs landed = test.begun();
    // A blow gives two sounds, one of the attacker and one of the target: the fighter's "attack"
    // and the wolf's "def". The check allows others beside them.
    EXPECT_THAT(landed, testing::IsSupersetOf({"fist", "hide"}));
    EXPECT_THAT(after(attack(WOLF, RORIK), 1.5), testing::IsSupersetOf({"growl", "guard"}));
    EXPECT_THAT(after(attack(RORIK, WOLF, AttackHits::MISS), 1.5), IsEmpty());
    test.say(attack(WOLF, RORIK));
    // The target is gone before the blow lands, so the blow that is already on its way must fall
    // silent.
    test.say(DeleteObject{RORIK});
    test.run(1.5);
    EXPECT_THAT(test.begun(), IsEmpty());
}

TEST_F(SoundsOfTheWorld, late_news_of_others_are_silent) {
    for (const std::int32_t who : {WOLF, ME}) {
        test.lines.back().say(attack(who, RORIK));
        // The packet is taken in first and the clock moved on by 900 afterwards, so the news is
        // old by the time the world handles it. The wolf's blow is then dropped, while the
        // player's own is still heard.
        test.lines.back().turn();
        test.clock.advance(900);
        test.run(1.5);
        EXPECT_EQ(test.begun().empty(), who == WOLF);
    }
}

TEST_F(SoundsOfTheWorld, a_spell_sounds_at_its_start_and_at_its_hit_unless_it_is_cancelled) {
    // The cast takes 1000 ms. The first "se" sounds at its start; the second one and "exp" sound
    // at the hit, which falls between the looks at 0.9 and 1.1 seconds.
    const Packet cast = write(MagicSkillUse{RORIK, WOLF, 3, 1, 1000});
    EXPECT_THAT(after(cast, 0.9), ElementsAre("gather"));
    test.run(0.2);
    EXPECT_THAT(test.begun(), ElementsAre("strike", "burst"));

    EXPECT_THAT(after(cast, 0.5), ElementsAre("gather"));
    EXPECT_THAT(after(write(SkillCastCancelled{RORIK}), 1), IsEmpty());
    // A cancelled cast must leave nothing behind that would silence or double the next one.
    EXPECT_THAT(after(cast, 1.5), ElementsAre("gather", "strike", "burst"));
}

TEST_F(SoundsOfTheWorld, the_server_tells_what_happens) {
    const auto sound = [](std::int32_t type, const char* file, bool bound = false) {
        return write(PlaySound{type, file, bound, WOLF});
    };
    // The names are compared in order, so a death must give the cry before the fall. Names sent by
    // the server are put in lower case and cut down to their first and last parts: "Gong.x.LOUD"
    // becomes "gong/loud".
    const struct {
        Packet packet;
        Refs heard;
    } cases[] = {{write(Die{WOLF}), {"howl", "fall"}},
                 {write(Die{RORIK}), {"last_breath", "fall"}},
                 {write(SocialAction{ME, 15}), {"cheer"}},
                 {write(SocialAction{RORIK, 15}), {"cheer"}},
                 {write(SocialAction{ME, 2}), {}},
                 {Packet(0x64).d(44), {"skillsound/critical_hit"}},
                 {Packet(0x64).d(45), {}},
                 {sound(0, "Gong.x.LOUD"), {"gong/loud"}},
                 {sound(0, "gong.loud", true), {"gong/loud"}},
                 {sound(0, "../../secret.loud"), {}}};
    for (const auto& [packet, heard] : cases) EXPECT_EQ(after(packet, 0.1), heard);

    test.add_sound("music/victory.ogg", 440, 5);
    // Type 1 goes to the music instead of the effects, and its name is looked up among the tracks
    // without regard to case.
    test.say(sound(1, "Victory"));
    EXPECT_EQ(test.audio->music.current(), "victory");
}

TEST_F(SoundsOfTheWorld, a_button_clicks_once_for_each_press) {
    auto& button = test.world.ui.make<Button>("X");
    button.set_min_size({100, 100});
    test.frame();
    // The second round shows that neither the abandoned press nor the first click leaves anything
    // that would make a later tap click twice.
    for (int i = 0; i < 2; ++i) {
        test.drag({50, 50}, {700, 700});  // let go elsewhere
        EXPECT_THAT(test.begun(), IsEmpty());
        test.tap(button);
        EXPECT_THAT(test.begun(), ElementsAre("click"));
    }
}

TEST(SoundSelfTest, ends_with_the_world) {
    AudibleWorld test{INDEX};
    int reports = 0;
    const log::Catcher catcher(
        [&](const log::Entry& entry) { reports += entry.text.starts_with("audio test: "); });
    // The variable must be set before run_self_tests is called.
    test.environment.variables["TYV_AUDIO_TEST"] = "1";
    run_self_tests(test.tree.root());
    test.run(11);
    EXPECT_EQ(reports, 3);
    test.scenes.add("login", [] { return std::make_unique<Node>(); });
    test.scenes.change("login");
    // Six more seconds would give an unfinished self-test time to report again; the count must
    // stay at three.
    test.run(6);
    EXPECT_EQ(reports, 3);
}

}  // namespace
}  // namespace kv
