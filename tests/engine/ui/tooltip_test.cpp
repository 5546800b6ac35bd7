/*
 * Rests the mouse on a button and checks when its tooltip comes, what ends it and where it lies.
 * Hint looks for the tooltip as a Panel below the button, so shown() gives null while there is
 * none.
 */
#include "engine/ui/tooltip.h"

#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "support/test_ui.h"

namespace kv {
namespace {

struct Hint {
    TestUi ui;
    Button& button = ui.open<Button>("Save");

    Hint() {
        button.set_size({100, 50});
        // Two words of 100 letters are too long for one line and force the text to wrap.
        button.set_tooltip(std::string(100, 'a') + " " + std::string(100, 'b'));
    }
    void hover(Vec2 at) {
        ui.ui.input.push(PointerEvent{.screen = at});
        ui.frame();
    }
    Panel* shown() { return button.find_below<Panel>(); }
};

TEST(Tooltip, appears_where_the_mouse_rests_and_goes_when_it_leaves_or_presses) {
    Hint hint;
    const std::pair<const char*, std::function<void()>> ENDS[]{
        {"left",
         [&] {
             hint.hover({500, 500});
         }},
        {"pressed",
         [&] {
             hint.ui.tap(Vec2{50, 25});
         }},
        {"hidden", [&] { hint.button.set_visible(false); }},
    };
    // The tooltip must come after more than 400 ms and within about 600. Hiding is the last case
    // because nothing shows the button again.
    for (const auto& [name, end] : ENDS) {
        hint.hover({50, 25});
        hint.ui.advance(400);
        EXPECT_FALSE(hint.shown()) << name;
        hint.ui.advance(200);
        ASSERT_TRUE(hint.shown()) << name;
        end();
        hint.ui.advance(50);
        EXPECT_FALSE(hint.shown()) << name;
    }
}

TEST(Tooltip, is_wrapped_and_stays_on_the_screen) {
    Hint hint;
    hint.button.set_position({1180, 670});
    hint.ui.frame();
    hint.hover({1270, 710});
    hint.ui.advance(600);
    ASSERT_TRUE(hint.shown());
    const Rect place = hint.shown()->screen_rect();
    EXPECT_LE(place.size.x, 400);
    EXPECT_GT(place.size.y, 2 * 16);
    // The button fills the lower right corner, so the tooltip has to be pushed back until it ends
    // exactly there.
    EXPECT_EQ(place.end(), Vec2(1280, 720));
}

}  // namespace
}  // namespace kv
