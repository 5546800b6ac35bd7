/*
 * Checks that a press counts for what the player could have seen before touching it. Time is moved
 * by hand between the moment a control appears, goes or is replaced and the moment a finger comes
 * down, and the count of presses tells whether the touch was accepted. Screen sets up a window
 * that has been on show for a second and adds buttons centred on a given point. HERE is where the
 * finger taps, and ELSEWHERE is for what happens apart from it.
 */
#include "engine/ui/label.h"
#include "engine/ui/tooltip.h"
#include "support/test_ui.h"

namespace kv {
namespace {

constexpr Vec2 HERE{100, 100}, ELSEWHERE{600, 400};

// Two buttons of a window, and one that lies in the world; all count their presses.
struct Screen : TestUi {
    Screen() {
        window.catches = Catch::stop;
        window.set_size({800, 600});
        advance(1000);
        hasty = true;
    }
    // The button counts into the caller's variable, which must outlive it. The centre is taken in
    // the parent's coordinates.
    Button& add(Node& parent, const std::string& text, Vec2 centre, int& count) {
        auto& button = parent.make<Button>(text, [&count] { ++count; });
        button.set_size({80, 60});
        button.set_position(centre - button.size() / 2.0f);
        return button;
    }
    // As fast as a finger does it.
    void touch_at(Vec2 at) {
        down(at);
        frame(16);
        up();
    }

    // This is initialised before the constructor's body runs, which already uses it.
    Control& window = open<Control>();
    int pressed = 0, other = 0;
};

TEST(Sight, what_comes_under_a_finger_takes_no_press_until_it_was_seen) {
    // A button that came 280 ms ago still takes no press; after 330 ms it does.
    const std::tuple<double, int> CASES[]{{16, 0}, {150, 0}, {280, 0}, {330, 1}};
    for (const auto& [ms, presses] : CASES) {
        Screen screen;
        screen.add(screen.tree.root(), "Да", HERE, screen.pressed);
        screen.advance(ms);
        screen.touch_at(HERE);
        EXPECT_EQ(screen.pressed, presses) << ms;
    }
}

TEST(Sight, what_goes_leaves_no_press_to_what_lay_below) {
    Screen screen;
    screen.add(screen.window, "Купить", HERE, screen.pressed);
    auto& above = screen.add(screen.tree.root(), "Нет", HERE, screen.other);
    screen.advance(1000);
    above.set_visible(false);
    // The lower button has been there for a second but was covered. It counts as new from the
    // moment it is uncovered, so 150 ms are too few and 400 more are enough.
    screen.advance(150);
    screen.touch_at(HERE);
    EXPECT_EQ(screen.pressed, 0);
    screen.advance(400);
    screen.touch_at(HERE);
    EXPECT_EQ(screen.pressed, 1);
}

TEST(Sight, a_line_that_is_made_anew_stays_the_same_and_another_one_does_not) {
    // The line before was "Лук (13)". With another number it is the same line and keeps the time
    // it was seen; with another name it starts anew, and 50 ms are too few.
    const std::tuple<const char*, int> CASES[]{{"Лук (12)", 1}, {"Меч (12)", 0}};
    for (const auto& [name, presses] : CASES) {
        Screen screen;
        const auto show = [&](const std::string& text) {
            auto& line = screen.window.make<Control>();
            line.set_size({800, 60});
            line.set_position({0, 70});
            line.make<Label>(text).set_size({50, 60});
            // At (100, 30) in a line that begins at y = 70, the button's centre is at HERE.
            screen.add(line, "Купить", {100, 30}, screen.pressed);
            return Ref<Control>(line);
        };
        const Ref<Control> before = show("Лук (13)");
        screen.advance(1000);
        before->free();
        show(name);
        screen.advance(50);
        screen.touch_at(HERE);
        EXPECT_EQ(screen.pressed, presses) << name;
    }
}

TEST(Sight, a_line_that_is_made_anew_under_the_finger_is_pressed) {
    const std::tuple<const char*, int> CASES[]{{"Лук (12)", 1}, {"Меч (12)", 0}};
    for (const auto& [name, presses] : CASES) {
        Screen screen;
        Button& before = screen.add(screen.window, "Лук (13)", HERE, screen.other);
        screen.advance(1000);
        screen.down(HERE);
        // The pressed button goes while the finger is down. The release counts for its successor
        // if that differs just in its number, and is lost otherwise.
        before.free();
        screen.add(screen.window, name, HERE, screen.pressed);
        screen.advance(50);
        screen.up();
        EXPECT_EQ(screen.pressed, presses) << name;
    }
}

TEST(Sight, two_quick_taps_press_once) {
    for (const double ms : {60, 150, 280}) {
        Screen screen;
        screen.add(screen.window, "Создать", HERE, screen.pressed);
        screen.advance(1000);
        screen.touch_at(HERE);
        // A touch lasts 16 ms, so the two presses come ms apart.
        screen.advance(ms - 16);
        screen.touch_at(HERE);
        EXPECT_EQ(screen.pressed, 1) << ms;
    }
}

TEST(Sight, a_second_tap_is_not_for_what_has_come_there) {
    Screen screen;
    auto& first = screen.add(screen.window, "Отменить", HERE, screen.pressed);
    // The successor has the very same text and place, yet the second tap is not its own, since the
    // first has already pressed its forerunner.
    first.pressed.connect(first, [&] {
        first.free();
        screen.add(screen.window, "Отменить", HERE, screen.other);
    });
    screen.advance(1000);
    screen.touch_at(HERE);
    screen.advance(100);
    screen.touch_at(HERE);
    EXPECT_EQ(std::pair(screen.pressed, screen.other), std::pair(1, 0));
}

TEST(Sight, quick_fingers_go_on_where_they_know_their_way) {
    Screen screen;
    auto& more = screen.add(screen.window, "+", HERE, screen.pressed);
    auto& menu = screen.add(screen.tree.root(), "Меню", {1000, 100}, screen.pressed);
    menu.pressed.connect(menu,
                         [&] { screen.add(screen.tree.root(), "Карта", ELSEWHERE, screen.other); });
    screen.advance(1000);
    // Six taps on "+" come 66 ms apart and all count, unlike the quick pairs on "Создать" above.
    for (int i = 0; i < 6; ++i) {
        screen.touch_at(HERE);
        screen.advance(50);
    }
    EXPECT_EQ(screen.pressed, 6);
    more.free();
    screen.touch_at({1000, 100});
    // The tile is about 100 ms old, less than other new buttons need, but it came by the player's
    // own press on the menu.
    screen.advance(100);
    screen.touch_at(ELSEWHERE);
    EXPECT_EQ(screen.other, 1) << "a tile of the menu that he has just opened";
}

// The player was doing something else all the time.
TEST(Sight, neither_a_key_nor_the_other_thumb_calls_up_what_has_come_before) {
    for (const char* deed : {"key", "tap", "let go"}) {
        Screen screen;
        screen.add(screen.tree.root(), "Атака", ELSEWHERE, screen.other);
        screen.advance(1000);
        if (deed == std::string("let go")) screen.down(ELSEWHERE, 1);
        screen.advance(500);
        screen.add(screen.tree.root(), "Да", HERE, screen.pressed);
        // The button is 48 ms old at the deed and 112 ms old at the touch. A key, a tap or a
        // release elsewhere did not call it up, so it gets no shorter wait.
        screen.advance(48);
        if (deed == std::string("key")) screen.press(Key{'1'});
        if (deed == std::string("tap")) screen.down(ELSEWHERE, 1);
        screen.up(1);
        screen.advance(64);
        screen.touch_at(HERE);
        EXPECT_EQ(screen.pressed, 0) << deed;
    }
}

TEST(Sight, what_steers_may_be_held_at_once_but_not_tapped) {
    Screen screen;
    auto& stick = screen.tree.root().make<Control>();
    stick.set_size({200, 200});
    stick.catches = Catch::stop;
    stick.steers = true;
    int moves = 0, taps = 0;
    stick.input.connect(stick, [&](PointerEvent& e) {
        moves += e.kind == PointerEvent::Kind::move;
        taps += e.kind == PointerEvent::Kind::up && !e.cancelled;
    });
    screen.frame();
    screen.down(HERE);
    screen.move(HERE + Vec2(20, 0));
    screen.up();
    // After a single frame the stick already follows the finger, but the release reaches it as
    // cancelled and so is no tap.
    EXPECT_EQ(std::pair(moves, taps), std::pair(1, 0));
}

TEST(Sight, a_tooltip_changes_nothing_about_its_button) {
    Screen screen;
    Tooltip tips{screen.tree, screen.ui};
    screen.touch = false;
    auto& button = screen.add(screen.window, "Купить", {200, 200}, screen.pressed);
    button.set_size({400, 100});
    button.set_tooltip("Нож");
    screen.advance(1000);
    screen.ui.input.push(PointerEvent{.screen = {200, 200}});
    // The mouse rests on the button for 600 ms before the click. Whatever the tooltip does in that
    // time must neither cover the button nor make it count as new.
    screen.advance(600);
    screen.touch_at({200, 200});
    EXPECT_EQ(screen.pressed, 1);
}

}  // namespace
}  // namespace kv
