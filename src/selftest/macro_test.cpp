#include "selftest/self_test.h"

#include <fmt/ranges.h>

#include <ranges>

#include "core/game_data.h"
#include "core/i18n.h"
#include "core/power.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/engine.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "kit/shot.h"
#include "selftest/bar_driver.h"
#include "selftest/buttons.h"
#include "skills/macro_pickers.h"
#include "skills/macro_texts.h"
#include "skills/macro_window.h"

namespace kv {
namespace {

constexpr int CELL = 5;
// Untranslated: players see none of it.
constexpr const char *NAME = "Тест", *ACRONYM = "ТЕСТ", *DESCRIPTION = "умение + задержка + чат",
                     *GREETING = "Привет из макроса";

MacroWindow& window_of(const Node& root) { return *module<MacroWindow>(root); }

std::optional<SkillEntry> choose_skill(const Node& root) {
    constexpr std::int32_t PREFERRED = 7058;
    auto& data = root.service<GameData>();
    std::vector<std::int32_t> ids;
    std::optional<SkillEntry> chosen;
    for (const SkillEntry& skill : active_skills(root)) {
        ids.push_back(skill.id);
        const bool fits = !chosen && data.skill(skill.id, skill.level).operate == "active";
        if (fits || skill.id == PREFERRED) chosen = skill;
    }
    log::print("MACRO_TEST: активные умения {}", ids);
    return chosen;
}

Macro draft(const Node& root) {
    Macro macro{.name = NAME, .desc = DESCRIPTION, .acronym = ACRONYM, .icon = 4};
    const auto skill = choose_skill(root);
    if (!skill) {
        macro.commands.push_back({.type = MacroCommand::TEXT, .value = 12, .text = "/socialhello"});
    } else {
        macro.commands.push_back(
            {.type = MacroCommand::SKILL,
             .value = skill->id,
             .text = "/useskill " + skill_title(root, skill->id, skill->level)});
    }
    macro.commands.push_back({.type = MacroCommand::DELAY, .value = 2, .text = "/delay 2"});
    macro.commands.push_back({.type = MacroCommand::TEXT, .text = GREETING});
    macro.commands.push_back({.type = MacroCommand::TEXT, .text = "/loc"});
    return macro;
}

const Macro* find_macro(const Node& root) {
    for (const auto& [id, macro] : bar_of(root).shortcuts.macros.all())
        if (macro.name.starts_with(NAME)) return &macro;
    return nullptr;
}

std::string describe(const Macro* macro) {
    return macro ? fmt::format("«{}» {} команд {}", macro->name, macro->acronym,
                               macro->commands.size())
                 : "-";
}

void press(const Node& root, const char* text) {
    find_button(window_of(root), "=" + root.service<I18n>().t(text))->press();
}

void close_modals(const Node& root) {
    if (auto* modal = window_of(root).find_below<ModalFrame>()) modal->close();
}

Flow edit_new(Node& root, std::string folder) {
    auto& window = window_of(root);
    window.open();
    window.edit(draft(root));
    co_await seconds(0.8);
    co_await finished(shot(root, folder + "/46_macro_editor.png"));
    pick_command(window, {.type = MacroCommand::SKILL}, [](const MacroCommand&) {});
    co_await seconds(0.6);
    co_await finished(shot(root, folder + "/46_macro_pick_skill.png"));
    close_modals(root);
    pick_macro_icon(window, [](int) {});
    co_await seconds(0.6);
    co_await finished(shot(root, folder + "/46_macro_pick_icon.png"));
    close_modals(root);
    press(root, "Сохранить");
    co_await seconds(1.5);
}

Flow run_from_bar(Node& root, std::string folder) {
    constexpr std::int64_t LONGEST = 12'000;  // ms
    BarModel& bar = bar_of(root);
    const auto& macros = bar.shortcuts.macros;
    bar.show_page(0, 0);
    press(root, "На панель");
    bar.press(CELL);
    co_await seconds(1);
    log::print("MACRO_TEST: ярлык {}", describe(bar.shortcuts.at(CELL)));
    co_await finished(shot(root, folder + "/46_macro_panel.png"));
    bar.press(CELL);
    co_await seconds(0.9);
    co_await finished(shot(root, folder + "/46_macro_running.png"));
    const std::int64_t begin = root.tree().clock().ms();
    co_await until([&macros] { return !macros.progress(); }, LONGEST);
    log::print("MACRO_TEST: выполнен за {} мс", root.tree().clock().ms() - begin);
    co_await seconds(1);
    co_await finished(shot(root, folder + "/46_macro_done.png"));
    bar.press(CELL);
    co_await seconds(0.3);
    bar.press(CELL);
    log::print("MACRO_TEST: после остановки выполняется: {}", macros.progress().has_value());
}

Flow change(Node& root, std::string folder, std::int32_t id) {
    auto& window = window_of(root);
    Macro macro = *bar_of(root).shortcuts.macros.find(id);
    macro.name = NAME + std::string(" 2");
    macro.acronym = "T2";
    macro.icon = 20;
    macro.commands.erase(macro.commands.begin() + 1);
    window.open();
    window.edit(macro);
    press(root, "Сохранить");
    co_await seconds(1.5);
    log::print("MACRO_TEST: после правки {}", describe(bar_of(root).shortcuts.macros.find(id)));
    co_await finished(shot(root, folder + "/46_macro_edited.png"));
    window.close();
    co_await seconds(0.5);
    co_await finished(shot(root, folder + "/46_macro_panel_edited.png"));
}

void fail(const Node& root, const std::string& why) {
    log::print("MACRO_TEST: FAIL - {}", why);
    root.service<Engine>().quit();
}

// A macro is made, put on the bar, run, stopped, changed and removed.
Flow test_macros(Node& root, std::string folder) {
    constexpr std::int64_t LONGEST = 60'000;  // ms
    co_await seconds(8);
    const Power& power = root.service<Power>();
    co_await until([&power] { return !power.world.covered; }, LONGEST);
    co_await seconds(2);
    close_npc_page(root);
    MacroList& macros = bar_of(root).shortcuts.macros;
    log::print("MACRO_TEST: макросов {} {}", macros.all().size(), macros.all() | std::views::keys);
    while (const Macro* old = find_macro(root)) macros.remove(old->id);
    co_await seconds(1);
    if (macros.all().size() >= MacroList::MOST) {
        fail(root, "нет места для макроса");
        co_return;
    }

    co_await finished(edit_new(root, folder));
    const Macro* made = find_macro(root);
    log::print("MACRO_TEST: сохранён id {} {}", made ? made->id : -1, describe(made));
    co_await finished(shot(root, folder + "/46_macro_list.png"));
    if (!made) {
        fail(root, "макрос не пришёл");
        co_return;
    }
    const std::int32_t id = made->id;
    co_await finished(run_from_bar(root, folder));
    co_await finished(change(root, folder, id));
    macros.remove(id);
    co_await seconds(1.5);
    log::print("MACRO_TEST: после удаления макросов {}, ярлык {}", macros.all().size(),
               describe(bar_of(root).shortcuts.at(CELL)));
    window_of(root).open();
    co_await seconds(0.5);
    co_await finished(shot(root, folder + "/46_macro_deleted.png"));
    log::print("MACRO_TEST: готово");
    root.service<Engine>().quit();
}

constexpr SelfTest TESTS[]{{"TYV_MACRO_TEST", test_macros}};

}  // namespace

const SelfTests MACRO_TESTS = TESTS;

}  // namespace kv
