/*
 * Checks buttons through simulated taps and mouse moves: a group with one button on, a button
 * freed by its own listener, and a look set for the pressed state alone.
 */
#include "engine/ui/button.h"

#include "support/test_ui.h"

namespace kv {
namespace {

TEST(Button, a_group_keeps_one_on) {
    TestUi ui;
    auto& row = ui.open<Row>();
    auto group = std::make_shared<ButtonGroup>();
    auto& first = row.make<Button>("1");
    auto& second = row.make<Button>("2");
    first.set_group(group);
    second.set_group(group);
    ui.frame();
    ui.tap(first);
    ui.tap(second);
    // A second tap on the button that is on must not switch it off and leave the group with none.
    ui.tap(second);
    EXPECT_EQ(group->on.get(), &second);
    EXPECT_FALSE(first.is_on());
}

TEST(Button, a_listener_may_free_it) {
    TestUi ui;
    const Ref<Button> button = ui.open<Button>("Close");
    // The button dies while its own signal is still being sent; the reference then turns empty,
    // which the last check reads.
    button->pressed.connect(*button, [button] { button->free_now(); });
    ui.tap(*button);
    EXPECT_FALSE(button);
}

TEST(Button, the_only_pressed_look_that_was_set_is_seen_under_the_mouse_too) {
    TestUi ui;
    ui.touch = false;
    const auto box = flat_box({.fill = WHITE}, 5);
    auto& button = ui.open<Button>("Play");
    button.set_style(Box::pressed, box);
    ui.move(button.screen_rect().centre());
    ui.down(button.screen_rect().centre());
    ui.frame();
    const int before = ui.ui.work().recordings;
    box->edit().shape.fill = BLACK;
    // Editing the shared box makes its users record again, so a higher count shows that the
    // pressed button is drawn with this box.
    ui.frame();
    EXPECT_GT(ui.ui.work().recordings, before) << "it is drawn with another one";
}

}  // namespace
}  // namespace kv
