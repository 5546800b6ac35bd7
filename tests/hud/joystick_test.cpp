/*
 * Drives the on-screen stick with simulated touches and looks at the move requests that come out
 * of it. The fixture plays the server too: it steps the world in frames of 20 ms, answers each
 * request by moving the character or refusing, and hands back the ways asked for. Silence matters
 * as much as requests here, since a needless one would call the character back from an attack. The
 * last test takes the search for detours by itself, without a world.
 */
#include "hud/joystick.h"

#include <gmock/gmock.h>
#include <glm/geometric.hpp>

#include "faces/chat.h"
#include "faces/coordinates.h"
#include "hud/detours.h"
#include "hud/height_buttons.h"
#include "hud/stick.h"
#include "kit/hud_element.h"
#include "kit/widgets.h"
#include "support/test_world.h"
#include "world/targeting.h"

namespace kv {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// Stands in for the chat, whose top edge limits the room for the stick. Screen y grows downwards,
// so the default 720 - 151 = 569 leaves room below, and a smaller number takes it away.
struct TallChat : Module, ChatFace {
    float line = 720 - 151;
    bool open = false;
    bool is_open() const override { return open; }
    float top() const override { return line; }
    void send_text(const std::string&) override {}
    void add_line(const std::string&, Colour) override {}
};

// A card with a button, drawn before the stick.
struct Card : Module {
    static constexpr std::string_view MODULE = "12_card";
    int pressed = 0;
    PushButton& button = make<PushButton>(
        "×", [this] { ++pressed; }, Vec2(60));
    Card() { button.set_position({450, 300}); }
};

// The camera looks along -z.
class JoystickTest : public testing::Test, protected TestWorld {
protected:
    JoystickTest() : TestWorld(modules_of<Card, Joystick, TallChat>()) {
        say(info());
        frame();
    }
    static UserInfo info() {
        UserInfo info;
        info.obj_id = ME;
        info.run_spd = 200;
        info.move_mult = 1;
        info.col_height = 25;
        info.running = 1;
        return info;
    }
    // Two frames pass so that the controls have taken up the new value before the test touches
    // them.
    void set(const char* key, Value value) {
        kit.settings.set_value(key, std::move(value));
        frame();
        frame();
    }

    // The way is in radii of the stick, with y downwards, so {0, -1} is full tilt straight ahead.
    // A finger that is already down is only moved, so pushes in a row are one long touch until
    // up() is called.
    void push(Vec2 way) {
        const Vec2 centre = stick.screen_rect().centre();
        if (!ui.input.is_down(0)) down(centre);
        move(centre + way * Stick::RADIUS);
    }

    // As a server with these rules would answer. Gives the ways that were asked for.
    enum class Rule { free, refuses };
    // Requests are collected under either rule, also those that are refused. A granted one is
    // answered with both points raised by Z_OFFSET, and only then does the character move. Results
    // of earlier calls are not repeated, so a call whose result is dropped also clears the way for
    // the next check.
    std::vector<Vec3> play(double seconds, Rule rule = Rule::free) {
        std::vector<Vec3> ways;
        for (double t = 0; t < seconds; t += 0.02) {
            frame(20);
            for (const MoveRequest& wish : heard<MoveRequest>()) {
                ways.push_back(server_to_scene(Vec3(wish.target - wish.origin)));
                if (rule == Rule::refuses) say(ActionRefused{});
                const Vec3i up(0, 0, Z_OFFSET);
                if (rule == Rule::free) say(MoveToLocation{ME, wish.target + up, wish.origin + up});
            }
        }
        return ways;
    }

    // Straight ahead is (0, 0, -1) and gives 0. To the right, (1, 0, 0) gives atan2(-1, 0), which
    // is -90.
    static int angle(Vec3 way) {  // to the left of the camera, in degrees
        return static_cast<int>(std::lround(glm::degrees(std::atan2(-way.x, -way.z))));
    }

    Joystick& joystick = *module<Joystick>(world);
    const Stick& stick = joystick.stick();
};

TEST_F(JoystickTest, runs_where_it_points_until_it_is_let_go) {
    push({0, -1});
    const auto ways = play(1);
    ASSERT_GE(ways.size(), 4u);
    EXPECT_LE(ways.size(), 6u);  // five a second
    for (const Vec3 way : ways) {
        EXPECT_EQ(angle(way), 0);
        EXPECT_NEAR(glm::length(way), 2.5f, 0.05f);
    }
    EXPECT_LT(me.at().z, -1.5f);

    push({1, 0});
    // Two frames are far less than the fifth of a second between requests, so a turn may not wait
    // for the next one.
    EXPECT_EQ(angle(play(0.03).at(0)), -90);  // at once
    up();
    const auto stop = play(0.5);
    // The stop is itself a move request, to a point less than 1 away, and it is sent once.
    ASSERT_EQ(stop.size(), 1u);
    EXPECT_LT(glm::length(stop[0]), 1);
    play(2);
    EXPECT_FALSE(me.moving);
}

TEST_F(JoystickTest, calls_nobody_back_from_an_attack) {
    constexpr std::int32_t WOLF = 7;
    auto& targeting = world.entities.targeting;
    say_npc(WOLF, {0, -900, 0});
    say(TargetSelected{WOLF});
    push({0, -1});
    play(0.5);
    targeting.attack();
    EXPECT_THAT(play(0.3), IsEmpty()) << "the thumb is still there";
    // Letting go would normally send the stop, but that is a move and would end the attack.
    up();
    EXPECT_THAT(play(1), IsEmpty());

    push({0, -1});
    play(0.5);
    targeting.attack();
    // The thumb was never lifted, so it is the change of direction that takes the character back
    // from the attack.
    push({1, 0});
    EXPECT_EQ(angle(play(0.1).at(0)), -90) << "the player has changed his mind";
    targeting.action(WOLF, false, true);
    EXPECT_THAT(play(0.5), Not(IsEmpty())) << "whoever is chosen again is not attacked";
    targeting.attack();
    EXPECT_THAT(play(2), Not(IsEmpty())) << "he stays on the stick";
    up();
    EXPECT_EQ(play(1).size(), 1) << "that is the stop";
}

TEST_F(JoystickTest, lets_an_attack_wait_for_the_server) {
    constexpr std::int32_t WOLF = 7;
    auto& targeting = world.entities.targeting;
    say_npc(WOLF, {0, -900, 0});
    push({0, 1});
    play(0.5);
    targeting.choose(WOLF);
    targeting.attack();
    play(0.25);
    // Throws away what was asked before the server confirmed the target. The one request counted
    // below is therefore the answer to TargetSelected, and the held stick has not cancelled the
    // waiting attack.
    heard<AttackRequest>();
    say(TargetSelected{WOLF});
    EXPECT_EQ(heard<AttackRequest>().size(), 1);
}

TEST_F(JoystickTest, rests_in_the_middle) {
    // A tenth of the radius is too little to count as a push.
    push({0, -0.1f});
    EXPECT_THAT(play(0.5), IsEmpty());
    push({0, -1});
    play(0.5);
    push({0, 0});
    // Two frames in the middle must not bring a stop. The next request is still longer than 2,
    // whereas a stop is shorter than 1. Only resting there for longer sends the stop, and just
    // one.
    play(0.04);
    push({0, -1});  // the thumb has only passed it
    play(0.2);
    EXPECT_GT(glm::length(play(0.3).at(0)), 2);
    push({0, 0});
    EXPECT_EQ(play(1).size(), 1u);
}

TEST_F(JoystickTest, stops_when_the_finger_is_lost) {
    const std::function<void()> losses[]{[&] { window.input.push(Notice::focus_lost); },
                                         [&] { set("joystick", false); },
                                         [&] { ui.input.cancel_all(); }};
    // The setting is switched on in each round because the second loss turns it off. The 0.1 s
    // after the loss may still bring the stop and is left unchecked; after that there must be
    // silence. The closing up() frees the finger, so that the next push starts a new touch.
    for (const auto& lose : losses) {
        set("joystick", true);
        push({0, -1});
        play(0.5);
        lose();
        play(0.1);
        EXPECT_EQ(stick.value(), Vec2(0));
        EXPECT_THAT(play(0.5), IsEmpty());
        up();
    }
    push({0, -1});
    play(0.5);
    leave();  // with the thumb still on it
}

TEST_F(JoystickTest, slides_along_walls_and_stands_before_them) {
    // The wall is 0.2 thick around z = -1, so its near side is at -0.9, which he may not pass. The
    // slanting push must still carry him sideways along it.
    add_wall({0, 1, -1}, {40, 3, 0.2f});
    push({0.7f, -0.7f});
    play(2);
    EXPECT_GT(me.at().x, 1.5f);
    EXPECT_GT(me.at().z, -0.9f);

    up();
    play(1);
    push({0, -1});
    play(0.5);
    const Vec3 there = me.at();
    // Facing the wall he asks just once in four seconds, for a short step of 0.5, and does not
    // move by himself when it is refused.
    const auto asked = play(4, Rule::refuses);  // the server may know of a door
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_NEAR(glm::length(asked[0]), 0.5f, 0.03f);
    EXPECT_LT(glm::distance(me.at(), there), 0.05f);
}

TEST_F(JoystickTest, tries_other_ways_when_the_server_refuses) {
    push({0, -1});
    std::vector<int> angles;
    // Repeats of an angle are folded into one. Two refusals turn to the next angle, and at about
    // five requests a second the five angles take about 2 s, so 2.1 s is just enough to see 0 come
    // round again.
    for (const Vec3 way : play(2.1, Rule::refuses))
        if (angles.empty() || angles.back() != angle(way)) angles.push_back(angle(way));
    EXPECT_THAT(angles, ElementsAre(0, 45, -45, 80, -80, 0));
}

TEST_F(JoystickTest, waits_while_the_character_casts_or_feigns_death) {
    push({0, -1});
    play(0.5);
    me.cast_end = clock.ms() + 1000;
    EXPECT_THAT(play(0.9), IsEmpty());
    // The cast ends 1 s after it began, so this stretch from 0.9 to 1.4 s sees the running resume
    // without a new touch.
    EXPECT_FALSE(play(0.5).empty());
    me.fake_dead = true;
    EXPECT_THAT(play(0.5), IsEmpty());
    up();
    EXPECT_THAT(play(0.5), IsEmpty());
}

TEST_F(JoystickTest, comes_to_the_finger_and_leaves_taps_to_the_world) {
    set("joy_type", "dynamic");
    const Vec2 place{300, 600};
    // A short touch where the stick would appear is still a tap on the world, unless walking by
    // taps is switched off.
    tap(place);
    EXPECT_EQ(heard<MoveRequest>().size(), 1u);  // to the ground there
    set("tap_move", false);
    tap(place);
    EXPECT_THAT(heard<MoveRequest>(), IsEmpty());

    down(place);
    EXPECT_EQ(stick.value(), Vec2(0));
    move(place + Vec2(100, 0));
    EXPECT_EQ(stick.value(), Vec2(1, 0));
    // A finger pulled 100 away drags the ring along by 28, which leaves the radius of 72. At 64
    // the finger is then 64 - 28 = 36 from the centre, and 36 / 72 is 0.5.
    move(place + Vec2(64, 0));  // the ring has come 28 after it
    EXPECT_NEAR(stick.value().x, 0.5f, 0.001f);
    // A second finger on the stick neither takes it over nor, when lifted, lets it go.
    down(stick.screen_rect().centre(), 1);
    up(1);
    EXPECT_NEAR(stick.value().x, 0.5f, 0.001f);

    up();
    set("lefty", true);
    // The same place as before, mirrored on a screen 1280 wide.
    down({1280 - 300, 600});
    EXPECT_TRUE(stick.is_held_by(0));
}

TEST_F(JoystickTest, takes_touches_that_nobody_else_wants) {
    set("joy_type", "float");
    tap(module<Card>(world)->button);
    EXPECT_EQ(module<Card>(world)->pressed, 1);
    EXPECT_EQ(stick.value(), Vec2(0));
}

TEST_F(JoystickTest, lets_go_when_the_chat_leaves_no_room_for_it) {
    set("joy_type", "float");
    down({300, 600});
    move({300, 500});
    play(0.5);
    // The top of the chat jumps from 569 to 200 while the thumb is down, and the touch has to end
    // without being lifted.
    module<TallChat>(world)->line = 200;
    play(0.5);
    EXPECT_EQ(stick.value(), Vec2(0));
    EXPECT_THAT(play(0.5), IsEmpty());
}

TEST_F(JoystickTest, gives_way_to_others_only_when_an_open_chat_pushes_it) {
    auto& map = world.find_below<Joystick>()->make<Control>();
    // The map lies right on the stick. That alone does not hide the stick; it only gives way once
    // the chat is open as well.
    map.set_position(stick.screen_rect().at);
    map.set_size({50, 50});
    mark_hud(map, {.id = "minimap"});
    play(0.1);
    EXPECT_TRUE(stick.visible());
    module<TallChat>(world)->open = true;
    play(0.1);
    EXPECT_FALSE(stick.visible());
}

TEST_F(JoystickTest, raises_those_who_fly) {
    auto flying = info();
    flying.mount_type = 2;
    say(flying);
    frame();
    frame();
    ASSERT_TRUE(button("Вверх"));
    down(button("Вверх")->screen_rect().centre());
    const auto ways = play(1);
    ASSERT_GE(ways.size(), 4u);
    EXPECT_GT(ways[0].y, 1);
    up();
    EXPECT_EQ(play(1).size(), 1u);
    EXPECT_GT(me.at().y, 1);

    auto& belt = world.find_below<Joystick>()->make<Control>();
    // The belt starts at the stick's far corner, so the button has to move past its right end
    // instead of lying on it.
    belt.set_position(stick.screen_rect().end());
    belt.set_size({300, 50});
    mark_hud(belt, {.id = "belt", .part = "c12"});
    frame();
    frame();
    EXPECT_GE(button("Вверх")->screen_rect().at.x, belt.screen_rect().end().x);
}

TEST(Detours, remember_the_way_that_worked) {
    Detours detours;
    // Two refusals in a row move on to the next angle.
    const auto refuse = [&] {
        for (int i = 0; i < 2; ++i) detours.note(true);
        return detours.angle();
    };
    EXPECT_EQ(refuse(), 45);
    EXPECT_EQ(refuse(), -45);
    detours.note(false);
    EXPECT_TRUE(detours.goes_on(true));
    EXPECT_FALSE(detours.goes_on(false));
    EXPECT_TRUE(detours.straight());
    // The accepted -45 is tried first now, ahead of 45. A rest keeps that memory and only forget()
    // starts again from 45.
    EXPECT_EQ(refuse(), -45);
    // A detour ends by itself after enough accepted steps, even if goes_on() is told true every
    // time.
    for (int i = 0; i < 15; ++i) detours.goes_on(true), detours.note(false);
    EXPECT_TRUE(detours.straight());
    detours.rest();
    EXPECT_EQ(refuse(), -45);
    detours.forget();
    EXPECT_EQ(refuse(), 45);
}

}  // namespace
}  // namespace kv
