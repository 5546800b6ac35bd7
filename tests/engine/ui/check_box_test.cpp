/*
 * Checks that one tap, by mouse or finger, switches a check box and signals once, while switching
 * it from code sends no signal.
 */
#include "engine/ui/check_box.h"

#include "support/test_ui.h"

namespace kv {
namespace {

TEST(CheckBox, changes_once_for_a_tap_by_finger_or_mouse) {
    for (const bool touch : {false, true}) {
        TestUi ui;
        auto& box = ui.open<CheckBox>("Names");
        int pressed = 0;
        box.pressed.connect(box, [&] { ++pressed; });
        ui.touch = touch;
        ui.tap(Vec2{2, 2});
        EXPECT_TRUE(box.is_on());
        EXPECT_EQ(pressed, 1);
        box.set_on(false);
        EXPECT_EQ(pressed, 1);
    }
}

}  // namespace
}  // namespace kv
