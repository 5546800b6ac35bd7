/*
 * Opens the window of actions over a small table of its own and presses buttons by their labels. A
 * press either sends the action to the server or, after the switch to the bar, hands it to the
 * shortcut bar, which stores it in the next cell pressed.
 */
#include "skills/actions_window.h"

#include <gmock/gmock.h>

#include "net/world_messages.h"
#include "skills/shortcut_bar.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

struct Actions : WindowTest<ActionsWindow, ShortcutBar> {
    Actions() {
        files.write("data/pet_actions.json", "{}");
        // The entry without an icon is expected not to be shown at all, and the one of category 3
        // only under the emotes. The files are written before the window opens.
        files.write("data/actions.json", R"({
            "40": {"name": "Рекомендовать", "category": 1, "icon": "action_evaluate.png"},
            "0": {"name": "Сесть/Встать", "category": 1, "icon": "action_sit.png"},
            "20": {"name": "Никому", "category": 1},
            "12": {"name": "Приветствие", "category": 3, "icon": "action_socialhello.png"}})");
        window().open();
        frame();
    }
    std::vector<int> used() {
        std::vector<int> actions;
        for (const auto& use : heard<ActionUse>()) actions.push_back(use.action);
        return actions;
    }

    // Hides the member of the same name in the base, so that files.write in the constructor goes
    // through this helper.
    WorldFiles files{TestSession::files};
};

TEST_F(Actions, are_carried_out_by_a_press) {
    EXPECT_THAT(shown(), AllOf(Not(Contains("Никому")), Not(Contains("Приветствие"))));
    picture("actions");
    press("Сесть/Встать");
    press("Эмоции");
    press("Приветствие");
    picture("actions_emotes");
    EXPECT_THAT(used(), ElementsAre(0, 12));
}

TEST_F(Actions, are_put_on_the_bar_instead_when_the_player_wants_that) {
    auto& bar = module<ShortcutBar>(window())->model();
    press("На панель");
    frame();
    picture("actions_to_bar");
    press("Сесть/Встать");
    // The window closes to leave the bar free for the choice of a cell; the action itself is not
    // sent.
    EXPECT_FALSE(window().is_open());
    bar.press(5);
    ASSERT_TRUE(bar.shortcuts.at(5));
    EXPECT_EQ(*bar.shortcuts.at(5), (Shortcut{Shortcut::ACTION, 0}));
    window().open();
    press("Сесть/Встать");
    EXPECT_THAT(used(), ElementsAre(0)) << "the next one is carried out again";
}

}  // namespace
}  // namespace kv
