/*
 * Plays server messages into the Olympiad window and checks what is shown, which requests go out
 * and where the camera and the character end up. The first tests use the Olympiad fixture, where
 * say() delivers a message, shown() gives the visible texts and advance() moves the clock by
 * milliseconds. The later ones run a TestWorld for some seconds, since there positions and held
 * buttons matter. What they share is a mode that starts with BLUE or SPECTATOR and ends with a
 * default OlympiadMode, so the order of messages decides what a test proves.
 */
#include "activities/olympiad_window.h"

#include <gmock/gmock.h>

#include "activities/observer.h"
#include "engine/scene/camera.h"
#include "faces/coordinates.h"
#include "hud/controls.h"
#include "hud/joystick.h"
#include "hud/stick.h"
#include "kit/effect_row.h"
#include "kit/server_message.h"
#include "kit/settings_ui.h"
#include "support/test_world.h"
#include "support/window_test.h"
#include "support/world_files.h"
#include "world/dest_marker.h"
#include "world/play_camera.h"

namespace kv {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::Not;
using Argument = ServerMessage::Argument;

// The two tables are written empty in the constructor, before a test says its first message, so no
// case depends on the contents of real data files.
struct Olympiad : WindowTest<OlympiadWindow> {
    Olympiad() {
        for (const char* table : {"skills_index", "debuffs"})
            files.write(fmt::format("data/{}.json", table), "{}");
    }
    void open() {
        window().open();
        frame();
    }
    // Anna has object id 1, which the window takes for the player himself: she is hidden in BLUE
    // mode and listed for a spectator. Her rival has id 8, the id that effect messages name later,
    // and a long name in mixed scripts to strain the layout in the pictures.
    void say_fighters() {
        say(OlympiadFighter{1, 1, "Anna", 0, 900, 1000, 300, 400});
        say(OlympiadFighter{2, 8, "Rorik Длиннобородый из Северных земель", 1, 700, 1000, 10, 400});
    }
    WorldFiles files{TestSession::files};
};

// An empty name or a zero number adds no argument, so message(1492, "", 15) carries a single
// NUMBER. When both are given the text comes first. A number that is really zero can't be sent
// with this helper.
ServerMessage message(std::int32_t id, std::string who, std::int64_t number = 0) {
    ServerMessage message{id};
    if (!who.empty()) message.arguments.push_back({.kind = Argument::TEXT, .text = std::move(who)});
    if (number) message.arguments.push_back({.kind = Argument::NUMBER, .number = number});
    return message;
}

TEST_F(Olympiad, leads_through_a_fight) {
    say(message(1492, "", 15));
    EXPECT_THAT(shown(), Contains("Перенос на стадион через 15 с"));
    say(OlympiadMode{OlympiadMode::BLUE});
    say_fighters();
    EXPECT_THAT(shown(), Not(Contains("Anna"))) << "one knows oneself";
    say(OlympiadFighterEffects{8, {{1, 3, 59}, {2, 1, 0}}});
    say(message(1496, "", 7));
    // The clock stands at the full five minutes here although the message carried 7.
    EXPECT_THAT(shown(), Contains("Бой: 5:00"));
    picture("olympiad_fight");
    say(message(1497, "Anna"));
    frame();
    EXPECT_THAT(shown(), Contains("Победа: Anna"));
    say(message(1657, "Anna", 12));
    say(message(1658, "Rorik", 12));
    // A repeated mode must not start a new fight: the result and both changes of points gathered
    // above still have to be in the summary when the window opens.
    say(OlympiadMode{OlympiadMode::BLUE});  // again: nothing new
    open();
    EXPECT_THAT(shown(), Contains(HasSubstr("Итог: Победа: Anna; Anna +12 очк.; Rorik -12 очк.")));
    EXPECT_THAT(shown(), Contains(HasSubstr("Anna  (")));
    picture("olympiad_window");
    // The end of the mode starts the countdown to the return, while the result stays on the screen
    // for a while. After 21 s the result is gone and the countdown shows 0; another 3.5 s later
    // that line has gone too.
    say(OlympiadMode{});
    EXPECT_THAT(shown(), Contains(testing::StartsWith("Возврат в город"))) << "it goes on";
    advance(21'000);
    EXPECT_THAT(shown(), Not(Contains("Победа: Anna")));
    EXPECT_THAT(shown(), Contains("Возврат в город через 0 с"));
    advance(3500);
    frame();
    EXPECT_THAT(shown(), Not(Contains("Возврат в город через 0 с")));
}

TEST_F(Olympiad, effects_go_on_when_another_fighter_comes) {
    say(OlympiadMode{OlympiadMode::BLUE});
    say(OlympiadFighter{2, 8, "Rorik", 1, 700, 1000, 10, 400});
    say(OlympiadFighterEffects{8, {{1, 3, 59}, {2, 1, 0}}});
    advance(30'000);
    // The newcomer takes side 2 from object 8, yet no new effects are sent for object 9, so the
    // row that is checked must be the one filled before.
    say(OlympiadFighter{2, 9, "Ysolde", 1, 700, 1000, 10, 400});
    const auto* effects = window().find_below<EffectRow>();
    ASSERT_TRUE(effects);
    // The effect came with 59 s and 30 s have passed, which leaves 0:29. The second effect came
    // with a time of 0, which means no end at all, hence no end_ms.
    EXPECT_EQ(effects->cell(0).effect().exact_time_left(*effects), "0:29");
    EXPECT_FALSE(effects->cell(1).effect().end_ms) << "it stays";
}

TEST_F(Olympiad, who_looks_on_sees_both_sides_and_may_leave) {
    say(OlympiadMode{OlympiadMode::SPECTATOR});
    say_fighters();
    EXPECT_THAT(shown(), IsSupersetOf({"Anna", "Камера: бойцы"}));
    picture("olympiad_observer");
    say(message(1497, "Anna"));
    // The same label serves two ways of watching. In Olympiad mode it sends
    // OlympiadObserverLeaveRequest, in plain observer mode ObserverLeaveRequest, so the test
    // presses it once in each.
    press("Выйти");
    EXPECT_EQ(heard<OlympiadObserverLeaveRequest>().size(), 1);
    say(OlympiadMode{});
    EXPECT_THAT(shown(), Not(Contains("Выйти")));
    EXPECT_THAT(shown(), Not(Contains(testing::StartsWith("Возврат в город")))) << "he is there";
    say(ObserverModeEnter{});
    press("Выйти");
    EXPECT_EQ(heard<ObserverLeaveRequest>().size(), 1);
    say(ObserverModeLeave{});
    open();
    EXPECT_THAT(shown(), Contains(testing::StartsWith("Вы не участвуете в матче.")));
    picture("olympiad_idle");
    press("Список матчей");
    EXPECT_EQ(heard<OlympiadMatchListRequest>().size(), 1);
}

TEST_F(Olympiad, who_watches_a_fight_keeps_his_camera) {
    say(ObserverModeEnter{});
    EXPECT_THAT(shown(), Contains("Камера: свободная"));
    say(OlympiadMode{OlympiadMode::SPECTATOR});
    // Entering observer mode gives a free camera by itself, but a repeat during the Olympiad must
    // not undo the view of the fighters.
    say(ObserverModeEnter{});  // again
    EXPECT_THAT(shown(), Contains("Камера: бойцы"));
}

TEST_F(Olympiad, another_arena_has_its_own_fighters_side_by_side) {
    say(OlympiadMode{OlympiadMode::SPECTATOR});
    say_fighters();
    // Object 1 is the player, so this is his own move to another arena, and it has to clear the
    // fighters of the old one.
    say(TeleportNotice{1, {9000, 0, 0}});
    for (const std::int32_t obj : {21, 22}) {
        // Ids 21 and 22 become sides 1 and 2. The half second after each lets them arrive apart,
        // and the second must join the first, not replace it.
        say(OlympiadFighter{static_cast<std::uint8_t>(obj - 20), obj, fmt::format("Ysolde {}", obj),
                            1, 700, 1000, 10, 400});
        advance(500);
    }
    EXPECT_THAT(shown(), Not(Contains("Anna")));
    const auto top = [this](const char* name) {
        return find_label(window(), name)->screen_rect().at.y;
    };
    EXPECT_EQ(top("Ysolde 21"), top("Ysolde 22"));
}

// --- in the world ---

TEST(Observer, looks_from_where_the_player_likes) {
    TestWorld play(modules_of<OlympiadWindow>());
    const auto at = [&] { return play.me.at(); };
    play.say_player(7, {600, 0, 0});
    play.say_player(8, {1000, 0, 0});
    play.run(0.5);
    play.say(OlympiadMode{OlympiadMode::SPECTATOR});
    for (const std::int32_t obj : {7, 8})
        play.say(OlympiadFighter{static_cast<std::uint8_t>(obj - 6), obj, "Rorik"});
    play.run(3);
    // A scene unit is 100 server units: the fighters stand at 600 and 1000, the middle is 800, and
    // that is 8 in the scene.
    EXPECT_NEAR(at().x, 8, 0.1) << "between them";
    EXPECT_FALSE(play.world.avatar()->visible());
    play.world.walker.move_to(Vec3(0));
    EXPECT_TRUE(play.heard<MoveRequest>().empty()) << "his character stays where it is";

    play.press("Камера: бойцы");
    play.world.view.yaw = 0;  // -z lies ahead
    // Two pointers, 0 and 1, hold both buttons at once, as two fingers would.
    play.down(play.button("▲")->screen_rect().centre(), 0);
    play.down(play.button("▶")->screen_rect().centre(), 1);
    play.run(1.5);  // it sets out gently
    const Vec3 from = at();
    play.run(1);
    // Speed is the same along a diagonal: 3 units in a second in all, so about 2.1 along each axis
    // and not 3 along both. The next check shows that the two shares are equal, +x for the right
    // and -z for ahead.
    EXPECT_NEAR(glm::distance(from, at()), 3, 0.1) << "whatever the way";
    EXPECT_NEAR(at().x - from.x, from.z - at().z, 0.01);
    // The mode changes while both buttons are down and they are released in the other mode. Once
    // the fighters are looked at again, a way still remembered as held would make the camera
    // drift.
    play.press("Камера: свободная");  // with both ways held
    play.up(0);
    play.up(1);
    play.press("Камера: бойцы");
    play.run(1.5);
    const Vec3 rests = at();
    play.run(0.5);
    EXPECT_NEAR(glm::distance(rests, at()), 0, 0.05) << "no way is held any more";
    play.say(OlympiadMode{});
    EXPECT_TRUE(play.world.avatar()->visible());
}

// Looks at whom he likes, while the server has him where it said last.
struct Watcher : testing::Test, TestWorld {
    static constexpr std::int32_t FIGHTER = 7;

    Watcher() : TestWorld(modules_of<OlympiadWindow, Controls>()) {
        UserInfo info{.obj_id = ME};
        info.run_spd = 120, info.move_mult = 1, info.running = 1;
        say(info);
    }
    // Checks that the character stands at the given server place once watching is over. Older
    // reports are thrown away first, as they may tell of other places. After three seconds his
    // position must fit within 5 units, and a move ordered from there must start at exactly that
    // position. The reports sent meanwhile have to agree in x.
    void expect_at(Vec3i place) {
        heard<PositionReport>();
        run(3);
        const Vec3i now = scene_to_server(me.at());
        EXPECT_NEAR(now.x, place.x, 5);
        EXPECT_NEAR(now.y, place.y, 5);
        world.walker.move_to(me.at() + Vec3(1, 0, 0));
        EXPECT_EQ(heard<MoveRequest>().at(0).origin, now);
        for (const auto& report : heard<PositionReport>()) EXPECT_NEAR(report.pos.x, place.x, 5);
    }
};

TEST_F(Watcher, is_where_the_last_teleport_has_led) {
    say(OlympiadMode{OlympiadMode::SPECTATOR});
    run(1);
    say(TeleportNotice{ME, {9000, 9000, Z_OFFSET}});  // another arena
    run(3);
    const Vec3 arena = server_to_scene(Vec3(9000, 9000, 0));
    EXPECT_LT(glm::distance(world.camera().eye().at(), arena), 20);
    // The mode ends 0.3 s after this second teleport. The place to return to is the last one told,
    // not the arena where the camera has just been.
    say(TeleportNotice{ME, {5000, 0, Z_OFFSET}});
    run(0.3);
    say(OlympiadMode{});
    expect_at({5000, 0, 0});
}

TEST_F(Watcher, stands_still_when_he_is_back) {
    // A walk towards x = 2000 is under way when the watching begins. If it were taken up again
    // afterwards, the three seconds in expect_at would carry him well past the 5 units allowed.
    say(MoveToLocation{ME, {2000, 0, Z_OFFSET}, {0, 0, Z_OFFSET}});
    run(0.5);
    say(ObserverModeEnter{{5000, 5000, 0}});
    run(2);
    say(ObserverModeLeave{{60, 0, 0}});
    expect_at({60, 0, 0});
}

TEST_F(Watcher, is_home_also_when_the_mode_ends_later) {
    say_player(FIGHTER, {1000, 0, 0});
    say(OlympiadMode{OlympiadMode::SPECTATOR});
    say(OlympiadFighter{1, FIGHTER, "Rorik"});
    run(1);
    // The observer mode ends while the Olympiad mode still holds. The place told here wins over
    // the fighter at 1000: x becomes 300 / 100 = 3, and the later end of the mode must not move
    // him again.
    say(ObserverModeLeave{{300, 0, 0}});
    run(1);
    EXPECT_NEAR(me.at().x, 3, 0.1f) << "he does not look at them any more";
    say(OlympiadMode{});
    expect_at({300, 0, 0});
}

TEST_F(Watcher, turns_the_camera_himself) {
    // With this setting the camera could turn by itself, so the exact comparison of yaw below
    // shows that it doesn't while he watches.
    kit.settings.set_value("cam_auto", "fast");
    say_player(FIGHTER, {1000, 0, 0});
    say(OlympiadMode{OlympiadMode::SPECTATOR});
    say(OlympiadFighter{1, FIGHTER, "Rorik"});
    const float yaw = world.view.yaw;
    run(1);
    EXPECT_EQ(world.view.yaw, yaw);
    const float at = me.at().x;
    // The server still speaks of the character, who is at 0. That must not pull the point of view
    // back from the fighter, but it is where he stands once the mode is over.
    say(StopMove{ME, {0, 0, 0}});
    run(0.1);
    EXPECT_GE(me.at().x, at);
    world.tap({100, ui.size().y - 100});
    EXPECT_FALSE(world.marker.visible()) << "he goes nowhere";
    say(OlympiadMode{});
    expect_at({0, 0, 0});
}

TEST(Observer, leaves_the_stick_free) {
    TestWorld play(modules_of<OlympiadWindow, Joystick>());
    play.say(OlympiadMode{OlympiadMode::SPECTATOR});
    play.run(0.2);
    const auto* stick = play.tree.root().find_below<Stick>();
    const auto* buttons = play.tree.root().find_below<Observer>()->child<Column>();
    // Both have to be shown first, as the rectangles of hidden controls would prove nothing about
    // an overlap.
    ASSERT_TRUE(stick->shown() && buttons->shown());
    EXPECT_FALSE(buttons->screen_rect().overlaps(stick->screen_rect()));
}

}  // namespace
}  // namespace kv
