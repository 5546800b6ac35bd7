/*
 * Presses Enter while a gold button is free, covered and disabled, and expects only the first to
 * count.
 */
#include <gtest/gtest.h>

#include "kit/lobby_look.h"
#include "support/test_client.h"

namespace kv {
namespace {

TEST(GoldButton, is_pressed_by_enter_unless_something_lies_upon_it) {
    TestClient client;
    auto& screen = client.open<Control>();
    int presses = 0;
    auto& button = screen.make<GoldButton>("Play", [&] { ++presses; });
    button.set_size({200, 60});
    client.frame();
    client.press(Key::enter);
    EXPECT_EQ(presses, 1);
    auto& window = screen.make<Control>();
    window.set_size({400, 400});
    window.catches = Catch::stop;
    client.frame();
    client.press(Key::enter);
    EXPECT_EQ(presses, 1);
    // With the window out of the way, only the disabled state can hold back this Enter.
    window.set_visible(false);
    button.set_disabled(true);
    client.press(Key::enter);
    EXPECT_EQ(presses, 1);
}

}  // namespace
}  // namespace kv
