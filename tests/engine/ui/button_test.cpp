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
    ui.tap(second);
    EXPECT_EQ(group->on.get(), &second);
    EXPECT_FALSE(first.is_on());
}

TEST(Button, a_listener_may_free_it) {
    TestUi ui;
    const Ref<Button> button = ui.open<Button>("Close");
    button->pressed.connect(*button, [button] { button->free_now(); });
    ui.tap(*button);
    EXPECT_FALSE(button);
}

}  // namespace
}  // namespace kv
