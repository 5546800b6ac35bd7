/*
 * Opens a module with two windows in a full interface and checks where they stand, which one lies
 * in front and when they accept taps. A drag is stored in the settings as an offset from the place
 * that the program chose, under a key for each window, and so outlives the module. The later tests
 * change the safe area, the content or the screen size and expect the window to fit again.
 */
#include "kit/game_window.h"

#include <gtest/gtest.h>

#include "kit/ui_root.h"
#include "kit/widgets.h"
#include "kit/window_module.h"
#include "support/test_client.h"

namespace kv {
namespace {

struct Friends : WindowModule {
    static constexpr std::string_view MODULE = "66_friends";

    Friends() : WindowModule("Friends") {
        // Default member initialisers run before this body, so second already exists here.
        for (GameWindow* each : {&window, &second}) each->body.set_min_size({400, 300});
    }
    using WindowModule::window;
    GameWindow& second = make<GameWindow>("Blocked");
};

class GameWindowTest : public testing::Test {
protected:
    Friends& start() {
        // Static, so that the table outlives each interface opened with it, also when a test calls
        // start twice.
        static const Modules MODULES = modules_of<Friends>();
        auto& module = *kv::module<Friends>(client.open<UiRoot>(MODULES));
        module.open();
        client.frame(300);  // the player has seen it
        return module;
    }
    // Grabs the title bar 20 pixels inside its corner; the frame afterwards puts the new position
    // into effect.
    void drag(const GameWindow& window, Vec2 way) {
        const Vec2 from = window.bar.screen_rect().at + Vec2(20);
        client.drag(from, from + way);
        client.frame();
    }
    Vec2 stored(const char* id) { return client.kit.settings.win_offset(id); }

    TestClient client;
};

TEST_F(GameWindowTest, stays_where_the_player_has_dragged_it) {
    Friends& first = start();
    const Vec2 base = first.window.position();
    drag(first.window, {120, -30});
    EXPECT_EQ(stored("66_friends"), Vec2(120, -30));
    EXPECT_EQ(first.window.screen_rect().at, base + Vec2(120, -30));

    // Frees the node that holds the module, so first dangles from here on and the place can only
    // come from the settings in client.kit.
    first.parent()->free_now();
    Friends& again = start();
    EXPECT_EQ(again.window.screen_rect().at, base + Vec2(120, -30));
    // The stored offset is added to the new base: (10, 50) + (120, -30) = (130, 20). After
    // reset_layout only the base remains.
    again.window.dock({0, 0}, {10, 50});
    client.frame();
    EXPECT_EQ(again.window.screen_rect().at, Vec2(130, 20)) << "wherever the program places it";
    client.kit.settings.reset_layout();
    client.frame();
    EXPECT_EQ(again.window.screen_rect().at, Vec2(10, 50));
}

TEST_F(GameWindowTest, each_window_of_a_module_has_a_place_of_its_own) {
    Friends& module = start();
    module.second.open();
    client.frame(300);
    drag(module.second, {0, 40});
    EXPECT_EQ(stored("66_friends"), Vec2(0));
    // The first window uses the bare module name as its key, the second one the name with "#2".
    EXPECT_EQ(stored("66_friends#2"), Vec2(0, 40));
}

TEST_F(GameWindowTest, the_pressed_window_of_a_module_comes_to_the_front) {
    Friends& module = start();
    module.second.open();
    client.frame();
    EXPECT_GT(module.second.index(), module.window.index());
    // Moves the second window aside, so that the tap near the left edge of the first one is not
    // caught by it.
    module.second.shift = {200, 0};
    client.tap(module.window.screen_rect().at + Vec2(5, 100));
    client.frame();
    EXPECT_GT(module.window.index(), module.second.index());
}

TEST_F(GameWindowTest, takes_no_tap_that_was_meant_for_what_it_covers) {
    Friends& module = start();
    int pressed = 0;
    auto& button = module.window.body.make<PushButton>("Buy", [&] { ++pressed; });
    const auto tap = [&] { client.tap(button.screen_rect().centre()); };
    module.close();
    module.open();  // as the server does
    client.hasty = true;
    client.frame();
    tap();
    EXPECT_EQ(pressed, 0);
    // The tap right after opening was swallowed; once the window has been visible for 300 ms the
    // same tap counts.
    client.frame(300);
    tap();
    EXPECT_EQ(pressed, 1);

    module.close();
    // Opening from within an input event marks the window as the player's own doing, so a tap
    // after only 50 ms is accepted.
    client.ui.input.listen_unhandled(module, [&](Event&) { module.open(); });
    client.advance(400);
    client.press(Key::f1);
    client.frame(50);
    tap();
    EXPECT_EQ(pressed, 2) << "the player has opened it himself and knows what he does";
}

TEST_F(GameWindowTest, never_leaves_the_safe_part_of_the_screen) {
    // Left 50 and bottom 20 are kept free, so the window dragged far to the lower left ends at x =
    // 50 and y = 720 - 20 = 700.
    client.environment.variables["TYV_SAFE"] = "50,0,0,20";
    client.advance(600);
    GameWindow& window = start().window;
    drag(window, {-2000, 2000});
    EXPECT_EQ(window.screen_rect(), (Rect{{50, 700 - window.size().y}, window.size()}));
}

TEST_F(GameWindowTest, is_shown_smaller_when_the_screen_has_too_little_room) {
    GameWindow& window = start().window;
    // A body of 900 cannot fit into 720, so the whole window is scaled down until it reaches from
    // the upper to the lower edge.
    window.body.set_min_size({400, 900});
    client.frame();
    EXPECT_EQ(window.screen_rect().at.y, 0);
    EXPECT_NEAR(window.screen_rect().end().y, 720, 0.1);
    EXPECT_EQ(window.screen_rect().centre().x, 640);
    drag(window, {30, 0});
    // The drag counts in screen pixels although the window is scaled: 640 + 30 = 670.
    EXPECT_EQ(window.screen_rect().centre().x, 670);
    window.body.set_min_size({400, 300});
    client.frame();
    EXPECT_EQ(window.screen_rect().size, window.size());
}

TEST_F(GameWindowTest, uses_the_height_of_the_screen_also_when_it_is_too_wide) {
    auto& window = start().make<GameWindow>("Talents", GameWindow::Size::screen);
    window.open();
    client.frame();
    const Rect room = window.screen_rect();
    // One width is beyond the 1280 of the screen and one far below; neither may change the area
    // that the window fills.
    for (const float width : {1500.0f, 100.0f}) {
        window.body.set_min_size({width, 0});
        client.frame();
        EXPECT_NEAR(window.screen_rect().size.x, room.size.x, 1);
        EXPECT_NEAR(window.screen_rect().size.y, room.size.y, 1);
    }
}

TEST_F(GameWindowTest, follows_a_screen_that_becomes_lower_again) {
    auto& window = start().make<GameWindow>("Settings", GameWindow::Size::whole);
    window.open();
    client.frame();
    const Rect before = window.screen_rect();
    client.resize({1280, 960});
    client.frame();
    client.resize({1280, 720});
    client.frame();
    client.frame();
    EXPECT_EQ(window.screen_rect(), before);
    // A scale of 1 proves that the window was laid out anew for the lower screen and not merely
    // shrunk to fit.
    EXPECT_EQ(window.scale.x, 1);
}

}  // namespace
}  // namespace kv
