#include "selftest/self_test.h"

#include "core/config.h"
#include "core/i18n.h"
#include "core/power.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/engine.h"
#include "kit/items.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "kit/window_module.h"
#include "selftest/buttons.h"
#include "trade/preview_messages.h"
#include "trade/recipe_messages.h"

namespace kv {
namespace {

void press(const Node& window, const std::string& text) {
    if (Button* button = find_button(window, "=" + window.service<I18n>().t(text))) button->press();
}

std::vector<ItemCell*> cells(Node& below) {
    std::vector<ItemCell*> found;
    for (const auto& child : below.children()) {
        if (auto* cell = dynamic_cast<ItemCell*>(child.get())) found.push_back(cell);
        for (ItemCell* cell : cells(*child)) found.push_back(cell);
    }
    return found;
}

// Things to try on, which the server has never offered.
Flow test_preview(Node& root, std::string prefix) {
    auto& window = *module<WindowModule>(root, "85_preview");
    co_await seconds(7);
    while (root.service<Power>().world.covered) co_await frames(1);
    feed(root, write(PreviewList{500'000,
                                 1,
                                 {{806, 1, 0x8000, 300},
                                  {2381, 1, 0x8000, 1200},
                                  {396, 1, 0x40, 200},
                                  {120, 0, 0x80, 500},
                                  {397, 1, 0x200, 100}}}));
    cells(window).at(1)->press();
    cells(window).at(2)->press();
    co_await seconds(0.5);
    co_await finished(shot(root, prefix + "_list.png"));
    press(window, "Примерить");
    feed(root, write(PreviewStart{}));
    window.close();
    co_await seconds(2.5);
    co_await finished(shot(root, prefix + "_worn.png"));
    if (!root.service<Config>().hook("TYV_PREVIEW_QUIT").empty()) root.service<Engine>().quit();
}

Flow test_recipes(Node& root, std::string prefix) {
    const std::string at = root.service<Config>().hook("TYV_TEST_AT");
    co_await seconds(at.empty() ? 35 : leading_real(at));
    root.service<UiRoot>().open_window("recipes");
    co_await seconds(2);
    auto& window = *module<WindowModule>(root, "68_recipes");
    if (!window.find_below<ItemRow>()) {
        log::print("[recipes] тест: синтетическая книга");
        feed(root, write(RecipeBook{RecipeKind::dwarven, 420, {{1}, {2}, {3}, {20}, {25}, {43}}}));
        co_await seconds(1);
    }
    co_await finished(shot(root, prefix + "book.png"));
    auto& rows = window.find_below<List>()->rows.children();
    if (rows.size() > 1) static_cast<ItemRow&>(*rows[1]).press();
    co_await seconds(1);
    co_await finished(shot(root, prefix + "detail.png"));
    if (root.service<Config>().hook("TYV_RECIPE_TEST_MAKE").empty()) co_return;
    press(window, "Создать");
    co_await seconds(2.5);
    co_await finished(shot(root, prefix + "make.png"));
}

constexpr SelfTest TESTS[]{{"TYV_PREVIEW_TEST", test_preview}, {"TYV_RECIPE_TEST", test_recipes}};

}  // namespace

const SelfTests TRADE_TESTS = TESTS;

}  // namespace kv
