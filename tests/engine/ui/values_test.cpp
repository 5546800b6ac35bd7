/*
 * Checks sliders and check boxes for the values they take and for signalling the player's acts but
 * not the program's. The pointer events go through TestUi, and the answers are read directly
 * afterwards.
 */
#include "engine/ui/check_box.h"
#include "engine/ui/slider.h"
#include "support/test_ui.h"

namespace kv {
namespace {

TEST(Slider, counts_its_steps_from_the_least_value_and_tells_only_of_the_player) {
    TestUi ui;
    auto& slider = ui.open<Slider>(7, 100, 10);
    slider.set_size({200, 20});
    ui.frame();
    std::vector<double> told;
    slider.changed.connect(slider, [&](double value) { told.push_back(value); });

    const std::pair<double, double> SET[]{{-5, 7}, {20, 17}, {99, 97}, {1e9, 100}};
    for (const auto& [asked, got] : SET) {
        slider.set_value(asked);
        EXPECT_EQ(slider.value(), got);
    }
    EXPECT_TRUE(told.empty());

    ui.drag({100, 10}, {-50, 10});
    ASSERT_FALSE(told.empty());
    // Pressing in the middle asks for 53.5, which is 4.65 steps above 7; rounded to 5 steps that
    // gives 57. Beyond the left edge the value stops at 7.
    EXPECT_EQ(told.front(), 57);
    EXPECT_EQ(told.back(), 7);
}

TEST(CheckBox, changes_once_for_a_tap_by_finger_or_mouse) {
    for (const bool touch : {false, true}) {
        TestUi ui;
        auto& box = ui.open<CheckBox>("Names");
        int pressed = 0;
        box.pressed.connect(box, [&] { ++pressed; });
        // One tap must switch the box once, not on both down and up.
        for (const auto kind : {PointerEvent::Kind::down, PointerEvent::Kind::up})
            ui.ui.input.push(
                PointerEvent{.kind = kind, .pointer = 0, .touch = touch, .screen = {2, 2}});
        EXPECT_TRUE(box.is_on());
        EXPECT_EQ(pressed, 1);
        box.set_on(false);
        EXPECT_EQ(pressed, 1);
    }
}

}  // namespace
}  // namespace kv
