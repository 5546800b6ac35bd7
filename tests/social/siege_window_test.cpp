/*
 * Tests the siege window and the banner that stands at the top of the screen while a siege goes
 * on. Lists of clans reach the window in two ways, as answers to its own requests and unasked, and
 * much here is about telling them apart: a late answer must not open a closed window, an unasked
 * list must. The banner follows numbered server messages for begin, time left and end. Castles are
 * numbers throughout, and times count from NOON, so nothing hangs on the clock of the machine.
 */
#include "social/siege_window.h"

#include <gmock/gmock.h>

#include "hud/hud.h"
#include "hud/minimap.h"
#include "hud/screen_messages.h"
#include "hud/target_panel.h"
#include "kit/hud_element.h"
#include "kit/server_message.h"
#include "social/siege_banner.h"
#include "support/test_world.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

constexpr std::int32_t NOON = 1'781'524'800;  // 2026-06-15 12:00 UTC
constexpr std::int32_t HOUR = 3600;

struct Sieges : WindowTest<SiegeWindow> {
    void open_window() {
        tree.service<UiRoot>().open_window("siege");
        frame();
    }
    // Zero leaves an argument out. With both given, the number stands before the castle, and a
    // message without a castle is one of the cases to be tested.
    void tell(std::int32_t id, std::int32_t castle, std::int32_t number = 0) {
        using Argument = ServerMessage::Argument;
        ServerMessage message{id};
        if (number) message.arguments.push_back({.kind = Argument::NUMBER, .number = number});
        if (castle) message.arguments.push_back({.kind = Argument::RESIDENCE, .number = castle});
        say(message);
        frame();
    }
    // A hidden banner counts as empty, whatever text it still holds.
    std::string banner() {
        auto* banner = window().find_below<SiegeBanner>();
        return banner->visible() ? banner->shown_text() : "";
    }
};

// One clan in each of three states: the owner gives the castle its name in the list, the waiting
// one can still be turned down, the third has been.
SiegeDefenders defenders(std::int32_t castle) {
    return {castle,
            1,
            {{{901, "Стража Гавани", "Корнилий", SiegeClan::OWNER, "Прилив"}},
             {{902, "Соляной Хор", "Эльга из Северной башни", SiegeClan::WAITING, ""}},
             {{903, "Пустые Фонари", "Тимьян", SiegeClan::REFUSED, ""}}}};
}

TEST_F(Sieges, owners_are_asked_for_in_the_background) {
    open_window();
    EXPECT_EQ(heard<SiegeDefendersRequest>().size(), 9);
    EXPECT_THAT(shown(), Contains("Владелец: загрузка…"));
    // The same answer twice must do no harm.
    for (int twice = 0; twice < 2; ++twice) say(defenders(1));
    say(CastleOverview{{{2, "Медный Клан", 15, NOON}}});
    frame();
    EXPECT_THAT(shown(), Contains("Владелец: Стража Гавани"));
    EXPECT_THAT(shown(), Contains("налог 15%"));
    // Castles whose owners were asked for without an answer count as unowned after this time, and
    // the loading text goes.
    advance(3300);
    EXPECT_THAT(shown(), Contains("Владелец: нет (NPC)"));
    tell(844, 4);
    picture("castles");
    window().close();
    open_window();
    EXPECT_TRUE(heard<SiegeDefendersRequest>().empty()) << "not again so soon";
    window().close();
    for (int twice = 0; twice < 2; ++twice) say(defenders(3));
    EXPECT_FALSE(window().is_open()) << "a late answer";
    // Castle 1 had its answers while the window was open, so this list is not owed to any request.
    say(defenders(1));
    EXPECT_TRUE(window().is_open()) << "a chamberlain shows it";
}

TEST_F(Sieges, the_owner_decides_when_and_with_whom) {
    say(SiegeInfo{.castle = 3,
                  .leads = 1,
                  .owner_id = 901,
                  .owner = "Стража Гавани",
                  .leader = "Корнилий",
                  .now = NOON,
                  .offered = {NOON + 24 * HOUR, NOON + 30 * HOUR}});
    frame();
    picture("own_castle");
    EXPECT_THAT(shown(), Contains("не назначено"));
    // Both offers, 24 and 30 hours after NOON, fall on Tuesday the 16th. The search goes by the
    // day alone, and the first button found must send the first offer.
    std::vector<std::string> times;
    for (const auto& text : shown())
        if (text.starts_with("вт 16.06")) times.push_back(text);
    ASSERT_FALSE(times.empty());
    press(times[0]);
    EXPECT_EQ(heard<SiegeTimeRequest>().at(0).time, NOON + 24 * HOUR);

    say(defenders(3));
    frame();
    picture("defenders");
    // Clan 902 is the one that waits, so the refusal has to name it and not the owner or the clan
    // already refused.
    press("Отказ");
    EXPECT_EQ(heard<SiegeApproveRequest>().at(0).clan, 902);
    press("Записать клан (защита)");
    const auto wishes = heard<SiegeJoinRequest>();
    ASSERT_EQ(wishes.size(), 1);
    EXPECT_EQ(wishes[0].attacks, 0);
    EXPECT_EQ(wishes[0].joins, 1);
}

TEST_F(Sieges, others_see_when_it_begins) {
    say(SiegeInfo{.castle = 3, .owner = "NPC", .now = NOON, .start = NOON + 26 * HOUR});
    frame();
    EXPECT_THAT(shown(), Contains("нет (NPC)"));
    // The start is 26 hours after the time the server itself gives, one day and two hours.
    EXPECT_THAT(shown(), Contains("1 д 2 ч"));
    press("Нападающие");
    EXPECT_EQ(heard<SiegeAttackersRequest>().at(0).castle, 3);
    say(SiegeAttackers{3, 0, {}});
    frame();
    EXPECT_THAT(shown(), Contains("Кланов нет."));
}

TEST_F(Sieges, lists_of_clans_that_come_late_do_not_open_the_window_again) {
    say(SiegeInfo{.castle = 3, .owner = "NPC", .now = NOON, .start = NOON + 26 * HOUR});
    frame();
    press("Нападающие");
    press("Защитники");
    window().close();
    // Both lists were asked for before the window closed, so neither is news.
    say(defenders(3));
    say(SiegeAttackers{3, 0, {}});
    EXPECT_FALSE(window().is_open());

    open_window();
    press("Замки");
    press("Медный Рог");
    press("Защитники");
    window().close();
    // Two answers are on their way for castle 2, one for the owner's name in the list and one for
    // the page just pressed. Neither may open the window.
    for (int answer = 0; answer < 2; ++answer) say(defenders(2));
    EXPECT_FALSE(window().is_open()) << "the owners were asked for, too";

    advance(11'000);
    // Enough time has passed, so this list opens the window, and the next press needs it open.
    // Withdrawing then makes the window expect a list again.
    say(SiegeAttackers{3, 0, {}});
    frame();
    press("Отменить запись");
    window().close();
    say(SiegeAttackers{3, 0, {}});
    EXPECT_FALSE(window().is_open());
    advance(11'000);
    say(defenders(3));
    EXPECT_TRUE(window().is_open()) << "after so long it is news";
}

TEST_F(Sieges, a_list_that_nobody_has_asked_for_opens_the_window) {
    say(SiegeInfo{.castle = 3, .owner = "NPC", .now = NOON, .start = NOON + 26 * HOUR});
    frame();
    press("Нападающие");
    say(SiegeAttackers{3, 0, {}});
    window().close();
    say(SiegeAttackers{3, 0, {}});
    EXPECT_FALSE(window().is_open()) << "told twice";
    // Defenders were not asked for, so no waiting is needed here, unlike the second list of
    // attackers.
    say(defenders(3));
    EXPECT_TRUE(window().is_open());
}

TEST_F(Sieges, why_a_clan_may_not_join_stands_in_the_window) {
    constexpr std::int32_t ONLY_CLANS = 688, TEXT_ALONE = 1983;
    WorldFiles(files).write(
        "data/sysmsg.json",
        R"({"688": {"text": "Записаться может только клан."}, "1983": {"text": "$s1"}})");
    say(SiegeAttackers{3, 1, {}});
    frame();
    press("Записать клан (нападение)");
    // Another message gets in between the wish and its refusal. It must not use up the wish, or
    // the reason after it would be lost.
    say(ServerMessage{TEXT_ALONE, {{.kind = ServerMessage::Argument::TEXT, .text = "Premium=1"}}});
    say(ServerMessage{ONLY_CLANS});
    frame();
    picture("siege_refusal");
    EXPECT_THAT(shown(), Contains("Записаться может только клан."));
    press("Защитники");
    frame();
    EXPECT_THAT(shown(), Not(Contains("Записаться может только клан.")));
}

TEST_F(Sieges, what_else_happens_meanwhile_does_not_stand_in_the_window) {
    constexpr std::int32_t HURT = 36;
    WorldFiles(files).write("data/sysmsg.json", R"({"36": {"text": "Вас ударили."}})");
    say(SiegeAttackers{3, 1, {}});
    frame();
    for (const char* const wish : {"Обновить", "Записать клан (нападение)"}) {
        press(wish);
        // The list answers the wish. What the server says after it has nothing to do with joining
        // and stays out of the window.
        say(SiegeAttackers{3, 1, {}});
        say(ServerMessage{HURT});
        frame();
        EXPECT_THAT(shown(), Not(Contains("Вас ударили."))) << wish;
    }
}

TEST_F(Sieges, those_that_go_on_stand_at_the_top_of_the_screen) {
    tell(844, 3);
    EXPECT_THAT(banner(), HasSubstr("2 ч 00 мин"));
    // The 87 are minutes, so 1 h 27 min are left and the two hours from the beginning are
    // corrected.
    tell(359, 3, 87);
    EXPECT_EQ(banner(), "⚔ Осада: Семь Причалов - до конца 1 ч 27 мин");
    picture("siege_banner");
    open_window();
    EXPECT_EQ(banner(), "");
    window().close();
    tell(844, 4);
    // Sieges go on at castles 3 and 4, and an end without a castle may mean either, so both stay.
    // Once castle 3 is over by name, the nameless end can mean only castle 4.
    tell(843, 0);
    EXPECT_THAT(banner(), HasSubstr("Старая Ольха")) << "nobody knows which one is over";
    tell(843, 3);
    tell(846, 0);
    EXPECT_EQ(banner(), "");

    // This one counts in seconds. After 10 of them the 2 are long over, yet the banner waits at
    // zero for the end and gives up a minute later.
    tell(360, 5, 2);
    advance(10'000);
    EXPECT_THAT(banner(), HasSubstr("0 мин 00 с"));
    advance(60'000);
    EXPECT_EQ(banner(), "");
}

TEST_F(Sieges, the_banner_stays_where_it_is_when_somebody_is_chosen) {
    // An empty control takes the place of the target panel. It is marked while still hidden, so
    // the banner can keep clear of it from the start and need not jump when it appears.
    auto& target = window().make<Control>();
    target.set_position({500, 10});
    target.set_size({300, 100});
    target.set_visible(false);
    mark_hud(target, {.id = "target"});
    tell(844, 3);
    const auto place = [this] {
        advance(600);
        return window().find_below<SiegeBanner>()->screen_rect();
    };
    const Rect before = place();
    target.set_visible(true);
    EXPECT_EQ(place(), before);
    EXPECT_FALSE(before.overlaps(target.screen_rect()));
    tap(before.centre());
    frame();
    EXPECT_TRUE(window().is_open());
}

// Here the real modules share one screen. A chosen wolf, a siege and a long message are there at
// once, and the message must find a place that does not cover the banner.
TEST(Siege, leaves_room_for_messages_of_the_server) {
    TestWorld play{modules_of<Hud, TargetPanel, ScreenMessages, Minimap, SiegeWindow>()};
    constexpr std::int32_t BEGINS = 844, WOLF = 7;
    play.say(ServerMessage{BEGINS, {{.kind = ServerMessage::Argument::RESIDENCE, .number = 3}}});
    play.say_npc(WOLF, {0, -200, 0});
    play.say(TargetSelected{WOLF});
    play.say(ScreenMessage{.type = 1, .ms = 9000, .text = "Вы победили в дуэли"});
    play.run(0.6);
    play.picture("siege_message");
    const Rect line = play.world.find_below<SiegeBanner>()->screen_rect();
    const auto* message = module<Module>(play.world, ScreenMessages::MODULE)->find_below<Label>();
    EXPECT_FALSE(message->screen_rect().overlaps(line));
}

}  // namespace
}  // namespace kv
