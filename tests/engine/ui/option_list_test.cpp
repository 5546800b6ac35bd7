/*
 * Opens a drop-down list, closes it by a choice or without one, and checks its place on the
 * screen. Options sets up a list of three items and counts its chosen signal. Whether the menu is
 * open is told by looking for a button with the text of an item.
 */
#include "engine/ui/option_list.h"

#include "engine/ui/scroll_area.h"
#include "support/test_ui.h"

namespace kv {
namespace {

struct Options {
    TestUi ui;
    // The list is made through ui, so ui has to be declared before it.
    OptionList& list = ui.open<OptionList>(std::vector<std::string>{"Щит", "Меч", "Посох"});
    int chosen = 0;

    Options() {
        list.set_size({200, 40});
        list.chosen.connect(list, [this] { ++chosen; });
        ui.frame();
    }
    void open() {
        ui.tap(list);
        ui.frame();
    }
};

TEST(OptionList, shows_what_the_player_chooses) {
    Options options;
    EXPECT_EQ(options.list.selected_text(), "Щит");
    // A selection made by code sends no signal, so the count stays 0 until the player taps.
    options.list.select(1);
    EXPECT_EQ(options.chosen, 0);
    options.open();
    options.ui.tap(*options.ui.button("Посох"));
    options.ui.frame();
    EXPECT_EQ(options.list.selected(), 2);
    EXPECT_EQ(options.list.selected_text(), "Посох");
    EXPECT_EQ(options.chosen, 1);
    EXPECT_FALSE(options.ui.button("Меч"));
}

TEST(OptionList, closes_without_a_choice) {
    const std::pair<const char*, std::function<void(TestUi&)>> WAYS[]{
        {"press elsewhere",
         [](TestUi& ui) {
             ui.tap(Vec2{900, 600});
         }},
        {"Escape", [](TestUi& ui) { ui.press(Key::escape); }},
        {"its list goes", [](TestUi& ui) { ui.tree.root().free_children(); }},
    };
    for (const auto& [name, close] : WAYS) {
        Options options;
        int below = 0;
        options.ui.ui.input.listen_unhandled(options.ui.tree.root(), [&](Event&) { ++below; });
        options.open();
        EXPECT_TRUE(options.ui.button("Меч")) << name;
        close(options.ui);
        options.ui.frame();
        EXPECT_FALSE(options.ui.button("Меч")) << name;
        // The tap or key that closes the menu is used up by it: nothing is chosen, and nothing
        // gets to the unhandled listener.
        EXPECT_EQ(options.chosen + below, 0) << name;
    }
}

TEST(OptionList, opens_inside_the_screen_however_long_it_is) {
    for (const int count : {3, 300}) {
        Options options;
        std::vector<std::string> items;
        for (int i = 0; i < count; ++i) items.push_back("Предмет " + std::to_string(i));
        options.list.set_items(items);
        // The list ends at x = 1300, past the screen's 1280, and at y = 710, with 10 left below. A
        // menu simply hung under it would not fit.
        options.list.set_position({1100, 670});
        options.open();
        const Button& row = *options.ui.button("Предмет 1");
        const Rect menu = row.ancestor<ScrollArea>()->screen_rect();
        // What the menu shares with the screen equals the menu itself just when it lies wholly
        // inside.
        EXPECT_EQ(menu.common({{0, 0}, {1280, 720}}), menu) << count;
        options.ui.tap(row);
        EXPECT_EQ(options.chosen, 1);
    }
}

}  // namespace
}  // namespace kv
