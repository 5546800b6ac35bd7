/*
 * Feeds the records window with pages of the contest, raid points and club points, and checks
 * tabs, texts and requests. The delicate part is which messages may open the window or change the
 * tab: an answer to a request that the player has already turned away from must not, a page that
 * the server shows by itself does. Time decides between the two, so the tests move the clock with
 * wait().
 */
#include "activities/records_window.h"

#include <gmock/gmock.h>

#include "hud/screen_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::Not;
using Status = SealContestStatus;

struct Records : WindowTest<RecordsWindow, ScreenMessages> {
    Records() { files.write("data/npcs.json", R"({"1": {"name": "Морской змей"}})"); }
    void open() { tree.service<UiRoot>().open_window("records"); }
    void wait(double ms) {
        advance(ms);
        frame();
    }
    WorldFiles files{TestSession::files};
};

// A page whose figures agree with each other: 312 + 200 = 512 and 270 + 160 = 430, which are 54%
// and 46% of 942. Side 7 lies outside the known ones on purpose.
Status state(std::uint8_t period = 0) {
    return {.page = Status::STATE,
            .period = period,
            .state = {.cycle = 14,
                      .side = 7,
                      .seal = 3,
                      .stones = 1500,
                      .money = 120'000,
                      .sides = {{{312, 200, 512, 54}, {270, 160, 430, 46}}}}};
}

TEST_F(Records, a_late_page_of_the_contest_does_not_call_the_player_back) {
    open();
    press("Фестиваль");
    EXPECT_EQ(heard<SealContestRequest>().back().page, Status::FESTIVAL);
    press("Рейд-боссы");
    // The festival page was asked for, then the player went on to the raids. Three seconds later
    // both copies count as late answers and leave his tab alone.
    wait(3000);
    say(Status{.page = Status::FESTIVAL});
    say(Status{.page = Status::FESTIVAL});
    EXPECT_TRUE(button("Рейд-боссы")->is_on());
    // Twelve seconds after the request the page no longer passes for its answer, so the same
    // message now brings the contest and its festival tab to the front.
    wait(9000);
    say(Status{.page = Status::FESTIVAL});
    EXPECT_TRUE(button("Спор приливов")->is_on()) << "after so long it is news";
    EXPECT_TRUE(button("Фестиваль")->is_on());
}

TEST_F(Records, a_page_that_is_told_again_neither_changes_the_tab_nor_opens_the_window) {
    open();
    press("Фестиваль");
    say(Status{.page = Status::FESTIVAL});
    press("Рейд-боссы");
    // The page was answered before he left the tab. Repeats one, two and three seconds later are
    // no news, and neither is the one that finds the window closed.
    for (int again = 0; again < 3; ++again) {
        wait(1000);
        say(Status{.page = Status::FESTIVAL});
        EXPECT_TRUE(button("Рейд-боссы")->is_on());
    }
    window().close();
    say(Status{.page = Status::FESTIVAL});
    EXPECT_FALSE(window().is_open());
}

TEST_F(Records, shows_every_page_of_the_contest) {
    say(state());
    EXPECT_TRUE(window().is_open()) << "the server shows it by itself";
    // Side 7 doesn't exist, so the name of the nearest valid side is shown instead of reading past
    // the list.
    EXPECT_THAT(shown(), Contains("Отлив")) << "the nearest side there is";
    EXPECT_THAT(shown(), Contains("512  (54%)"));
    picture("records_state");
    // The forecast can be opened in period 1 but not in period 2.
    say(state(2));
    EXPECT_TRUE(button("Прогноз")->disabled());
    say(state(1));
    EXPECT_FALSE(button("Прогноз")->disabled());

    // Band 9 has no name of its own and falls back to its number, as seal 7 does below. A score
    // without names and a band without scores must be accepted too.
    say(Status{.page = Status::FESTIVAL,
               .bands = {{1, 45, {{{60, {"Anna", "Rorik"}}, {31, {}}}}}, {9, 100, {}}}});
    EXPECT_THAT(shown(), Contains("60  Anna, Rorik"));
    EXPECT_THAT(shown(), Contains("Фестиваль 9"));
    picture("records_festival");
    say(Status{.page = Status::SEALS, .seals = {{1, 2, {40, 60}}, {2, 0, {5, 4}}, {7, 1, {}}}});
    EXPECT_THAT(shown(), Contains("40% / 60%"));
    EXPECT_THAT(shown(), Contains("Печать 7"));
    picture("records_seals");
    say(Status{.page = Status::FORECAST, .winner = 1, .forecasts = {{1, 1, 0}, {2, 2, 0}}});
    EXPECT_THAT(shown(), Contains("Ожидаемый победитель"));
    picture("records_forecast");
}

TEST_F(Records, puts_the_greatest_raid_first) {
    open();
    press("Рейд-боссы");
    EXPECT_EQ(heard<RaidPointsRequest>().size(), 1);
    // The points add up to 120 + 4200 + 240 = 4560. Rank 0 means no place and is shown as a dash,
    // and the raids are deliberately out of order to show the sorting.
    say(RaidPoints{0, 4560, {{1, 120}, {2, 4200}, {3, 240}}});
    EXPECT_THAT(shown(), testing::IsSupersetOf({"—", "4 560", "Морской змей"}));
    std::vector<std::string> points;
    // Picks the points of the single raids in the order in which they are shown; the total has no
    // such ending and is left out.
    for (const std::string& text : shown())
        if (text.ends_with(" очк.")) points.push_back(text);
    EXPECT_THAT(points, testing::ElementsAre("4 200 очк.", "240 очк.", "120 очк."));
    picture("records_raids");
    say(RaidPoints{});
    EXPECT_THAT(shown(), Contains("Нет побеждённых рейд-боссов."));
}

TEST_F(Records, tells_of_points_of_the_club_whatever_is_open) {
    // With nothing added there is no notice, the balance is merely taken in. The next message
    // takes 25 away, 1250 - 25 = 1225, and is announced while the window is still closed.
    say(PcClubPoints{.points = 1250, .added = 0});
    EXPECT_THAT(shown(), Not(Contains(testing::HasSubstr("PC-клуба:"))));
    say(PcClubPoints{.points = 1225, .added = -25, .hours_left = 48});
    EXPECT_THAT(shown(), Contains("Очки PC-клуба: -25"));
    open();
    press("PC-клуб");
    EXPECT_THAT(shown(), testing::IsSupersetOf({"1 225", "-25", "48"}));
    picture("records_club");
}

}  // namespace
}  // namespace kv
