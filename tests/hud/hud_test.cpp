/*
 * Feeds the heads-up panel with server messages and raw packets and checks the texts it then
 * shows. Each check runs a frame first, because the shown texts are gathered from the live
 * controls. Touch tests go the other way: a tap on the panel must come out as a request to the
 * server, and emptying the list of requests beforehand keeps older ones out of the count.
 */
#include "hud/hud.h"

#include <gmock/gmock.h>

#include "engine/files/config_file.h"
#include "hud/experience_lock.h"
#include "support/shown_texts.h"
#include "support/test_world.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Not;

class HudTest : public testing::Test, protected TestWorld {
protected:
    HudTest() : TestWorld(modules_of<Hud>()) {}

    void say_info(int level, std::int64_t exp) {
        say(UserInfo{.obj_id = ME,
                     .name = "Anna",
                     .level = level,
                     .exp = exp,
                     .max_hp = 300,
                     .hp = 120,
                     .max_mp = 80,
                     .mp = 80});
    }
    std::vector<std::string> shown() {
        frame();
        return shown_texts(hud);
    }

    Hud& hud = *module<Hud>(world);
};

TEST_F(HudTest, follows_the_characters_level_and_points) {
    EXPECT_THAT(shown(), Contains("Anna"));  // as the entry has told
    say_info(80, 5'250'000'000);
    EXPECT_THAT(shown(),
                ElementsAre("Anna", "ур. 80", "HP", "120 / 300", "MP", "80 / 80", "EXP", "50.00%"));
    // Three pairs of field and value follow the count. 9 with 60 takes HP from 120 to 60, while 34
    // with 90 and 33 with 45 bring up a CP gauge that was not there before.
    say(Packet(0x0E).d(ME).d(3).d(9).d(60).d(34).d(90).d(33).d(45));
    EXPECT_THAT(shown(), ElementsAre("Anna", "ур. 80", "CP", "45 / 90", "HP", "60 / 300", "MP",
                                     "80 / 80", "EXP", "50.00%"));
    say(Packet(0x0E).d(ME + 1).d(1).d(9).d(10));
    EXPECT_THAT(shown(), Contains("60 / 300"));
    // This message sets no CP, so the 45 / 90 from the earlier packet must outlive it. HP goes
    // back to 120.
    say_info(80, 5'250'000'000);
    EXPECT_THAT(shown(), Contains("45 / 90")) << "some servers tell it apart from the rest";
}

TEST_F(HudTest, runs_the_gauges_that_the_server_starts) {
    say(Packet(0x6D).d(1).d(5000));  // of no kind that is known
    EXPECT_THAT(shown(), Not(Contains("CAST")));
    const Rect before = hud.panel().screen_rect();
    say(Packet(0x6D).d(0).d(1000));
    run(0.5);
    EXPECT_THAT(shown(), IsSupersetOf({"0.5", "EXP"}));
    // The panel must keep its place and size when a gauge appears, or a tap would land on
    // something else.
    EXPECT_EQ(hud.panel().screen_rect(), before) << "what stands below it is being tapped";
    say(Packet(0x49).d(ME + 1));
    EXPECT_THAT(shown(), Contains("CAST"));
    say(Packet(0x49).d(ME));
    EXPECT_THAT(shown(), Not(Contains("CAST")));

    // 1500 ms reads as 2 s, so a begun second is not cut off. The gauge stays at 0 when its time
    // is up, and a new start with length 0 takes it away.
    say(Packet(0x6D).d(2).d(1500));
    EXPECT_THAT(shown(), Contains("2 с"));
    run(3);
    EXPECT_THAT(shown(), Contains("0 с"));  // he is drowning
    say(Packet(0x6D).d(2).d(0));
    EXPECT_THAT(shown(), Not(Contains("AIR")));
}

TEST_F(HudTest, tells_what_holds_the_character_up) {
    say(Packet(0xF3).d(2).d(3).d(0).d(1).d(0).d(0).d(0));
    EXPECT_THAT(shown(), Contains("Заряды 2  Перегруз 3  Опасная зона"));
    core.i18n.set_language("en");
    EXPECT_THAT(shown(), IsSupersetOf({"Lv. 1", "Charges 2  Overload 3  Danger zone"}));
    core.i18n.set_language("ru");
    say(Packet(0xF3).d(0).d(0).d(0).d(0).d(0).d(0).d(0));
    // With all values at zero the line is gone, not just empty, so the experience is the last text
    // again.
    EXPECT_EQ(shown().back(), "0.00%");
}

TEST_F(HudTest, makes_the_player_the_target_by_a_press) {
    frame();
    heard<ActionRequest>();
    tap(hud.panel().screen_rect().at + Vec2(60, 20));
    frame();
    const auto asked = heard<ActionRequest>();
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0].obj_id, ME);
}

TEST_F(HudTest, keeps_for_each_name_whether_experience_is_withheld) {
    frame();
    tap(*hud.find_below<ExperienceLock>());
    frame();
    const auto asked = heard<BypassRequest>();
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0].command, "interface?exp_off");

    // Loads the file afresh at each call, so it sees what was really written and not what the
    // switch remembers. The key is the character's name.
    const auto stored = [this] {
        ConfigFile file;
        file.load(files, "user:/exp_lock.cfg");
        return file.get("lock", "Anna").as_bool();
    };
    EXPECT_TRUE(stored());
    net.close();
    tap(*hud.find_below<ExperienceLock>());
    EXPECT_TRUE(stored());  // nobody has heard
}

}  // namespace
}  // namespace kv
