/*
 * Takes one macro through its life in the real window and shortcut bar, with pictures and log
 * lines on the way. test_macros runs edit_new, run_from_bar and change in that order, each
 * building on what the one before left in the macro list and on the bar. The test knows its macro
 * by the start of its name, then by its id. Changes are followed by fixed waits before the list or
 * the bar is read again. The cell's former shortcut is kept at the start and put back at the end.
 */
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
#include "world/world.h"

namespace kv {
namespace {

// The bar cell that the test takes over. test_macros saves its content before the first press and
// restores it last.
constexpr int CELL = 5;
// Untranslated: players see none of it.
constexpr const char *NAME = "Тест", *ACRONYM = "ТЕСТ", *DESCRIPTION = "умение + задержка + чат",
                     *GREETING = "Привет из макроса";

MacroWindow& window_of(const World& world) { return *module<MacroWindow>(world); }

// The preferred skill wins wherever it stands in the list, even over one already chosen. Otherwise
// the first skill that operates as "active" is kept, and with neither the result is empty.
std::optional<SkillEntry> choose_skill(const World& world) {
    constexpr std::int32_t PREFERRED = 7058;
    auto& data = world.service<GameData>();
    std::vector<std::int32_t> ids;
    std::optional<SkillEntry> chosen;
    for (const SkillEntry& skill : active_skills(world)) {
        ids.push_back(skill.id);
        const bool fits = !chosen && data.skill(skill.id, skill.level).operate == "active";
        if (fits || skill.id == PREFERRED) chosen = skill;
    }
    log::print("MACRO_TEST: активные умения {}", ids);
    return chosen;
}

// Always builds four commands: a skill, or a social action if there is none to use, then a delay,
// a greeting and "/loc".
Macro draft(const World& world) {
    Macro macro{.name = NAME, .desc = DESCRIPTION, .acronym = ACRONYM, .icon = 4};
    const auto skill = choose_skill(world);
    if (!skill) {
        macro.commands.push_back({.type = MacroCommand::TEXT, .value = 12, .text = "/socialhello"});
    } else {
        macro.commands.push_back(
            {.type = MacroCommand::SKILL,
             .value = skill->id,
             .text = "/useskill " + skill_title(world, skill->id, skill->level)});
    }
    // Must stay second, because change erases the command at index 1 and means the delay.
    macro.commands.push_back({.type = MacroCommand::DELAY, .value = 2, .text = "/delay 2"});
    macro.commands.push_back({.type = MacroCommand::TEXT, .text = GREETING});
    macro.commands.push_back({.type = MacroCommand::TEXT, .text = "/loc"});
    return macro;
}

// Matching the start of the name also finds the renamed "Тест 2", so a macro left by a run that
// broke off after the edit is found too. Any macro whose name begins so counts as the test's own.
// The pointer leads into the list, so copy what you need before the list changes.
const Macro* find_macro(const World& world) {
    for (const auto& [id, macro] : bar_of(world).shortcuts.macros.all())
        if (macro.name.starts_with(NAME)) return &macro;
    return nullptr;
}

std::string describe(const Macro* macro) {
    return macro ? fmt::format("«{}» {} команд {}", macro->name, macro->acronym,
                               macro->commands.size())
                 : "-";
}

// The caption is translated first, so the lookup works in any interface language. The macro window
// must already hold such a button, as the result is used at once.
void press(const World& world, const char* text) {
    find_button(window_of(world), "=" + world.service<I18n>().t(text))->press();
}

void close_modals(const World& world) {
    if (auto* modal = window_of(world).find_below<ModalFrame>()) modal->close();
}

// Opens the editor with the draft, shows both pickers over it, and saves. The result is not
// returned: test_macros looks for the new macro in the list afterwards.
Flow edit_new(World& world, std::string folder) {
    auto& window = window_of(world);
    window.open();
    window.edit(draft(world));
    co_await seconds(0.8);
    co_await finished(shot(world, folder + "/46_macro_editor.png"));
    // The callback does nothing, here and for the icon, so the pickers are only shown and the
    // draft is saved as it was written.
    pick_command(window, {.type = MacroCommand::SKILL}, [](const MacroCommand&) {});
    co_await seconds(0.6);
    co_await finished(shot(world, folder + "/46_macro_pick_skill.png"));
    // Each picker is closed before the next opens, and the last before saving, so that none lies
    // over the following picture.
    close_modals(world);
    pick_macro_icon(window, [](int) {});
    co_await seconds(0.6);
    co_await finished(shot(world, folder + "/46_macro_pick_icon.png"));
    close_modals(world);
    press(world, "Сохранить");
    co_await seconds(1.5);
}

// Needs the window to still show the macro just saved. The same cell is pressed four times with
// different effects: the first press places the macro, the second runs it, the third runs it again
// and the fourth stops it.
Flow run_from_bar(World& world, std::string folder) {
    constexpr std::int64_t LONGEST = 12'000;  // ms
    BarModel& bar = bar_of(world);
    const auto& macros = bar.shortcuts.macros;
    bar.show_page(0, 0);
    press(world, "На панель");
    bar.press(CELL);
    co_await seconds(1);
    log::print("MACRO_TEST: ярлык {}", describe(bar.shortcuts.at(CELL)));
    co_await finished(shot(world, folder + "/46_macro_panel.png"));
    bar.press(CELL);
    co_await seconds(0.9);
    co_await finished(shot(world, folder + "/46_macro_running.png"));
    // Counted from after the running picture, so the logged time leaves out the first 0.9 seconds
    // and the time the shot took.
    const std::int64_t begin = world.tree().clock().ms();
    // The limit keeps a macro that never ends from holding up the test for good.
    co_await until([&macros] { return !macros.progress(); }, LONGEST);
    log::print("MACRO_TEST: выполнен за {} мс", world.tree().clock().ms() - begin);
    co_await seconds(1);
    co_await finished(shot(world, folder + "/46_macro_done.png"));
    bar.press(CELL);
    // Short enough for the macro, with its delay, to be still in progress, so the next press stops
    // it instead of starting it. The log line should then say false.
    co_await seconds(0.3);
    bar.press(CELL);
    log::print("MACRO_TEST: после остановки выполняется: {}", macros.progress().has_value());
}

Flow change(World& world, std::string folder, std::int32_t id) {
    auto& window = window_of(world);
    // A copy, so the list keeps the old macro until the edit is saved. The id must be in the list.
    Macro macro = *bar_of(world).shortcuts.macros.find(id);
    macro.name = NAME + std::string(" 2");
    macro.acronym = "T2";
    macro.icon = 20;
    // Leaves three of the four commands, which the log line below should show.
    macro.commands.erase(macro.commands.begin() + 1);
    window.open();
    window.edit(macro);
    press(world, "Сохранить");
    co_await seconds(1.5);
    // Found by id, not by name, which shows that the edit changed the same macro and made no new
    // one. A missing macro is logged as "-".
    log::print("MACRO_TEST: после правки {}", describe(bar_of(world).shortcuts.macros.find(id)));
    co_await finished(shot(world, folder + "/46_macro_edited.png"));
    window.close();
    co_await seconds(0.5);
    co_await finished(shot(world, folder + "/46_macro_panel_edited.png"));
}

// Asks the engine to quit but does not end the calling flow, so callers must return right after
// it.
void fail(const World& world, const std::string& why) {
    log::print("MACRO_TEST: FAIL - {}", why);
    world.service<Engine>().quit();
}

// A macro is made, put on the bar, run, stopped, changed and removed.
Flow test_macros(World& world, std::string folder) {
    constexpr std::int64_t LONGEST = 60'000;  // ms
    co_await seconds(8);
    const Power& power = world.service<Power>();
    co_await until([&power] { return !power.world.covered; }, LONGEST);
    co_await seconds(2);
    close_npc_page(world);
    MacroList& macros = bar_of(world).shortcuts.macros;
    log::print("MACRO_TEST: макросов {} {}", macros.all().size(), macros.all() | std::views::keys);
    while (const Macro* old = find_macro(world)) macros.remove(old->id);
    co_await seconds(1);
    // Checked only after old test macros are removed, as they free places.
    if (macros.all().size() >= MacroList::MOST) {
        fail(world, "нет места для макроса");
        co_return;
    }

    co_await finished(edit_new(world, folder));
    const Macro* made = find_macro(world);
    log::print("MACRO_TEST: сохранён id {} {}", made ? made->id : -1, describe(made));
    co_await finished(shot(world, folder + "/46_macro_list.png"));
    if (!made) {
        fail(world, "макрос не пришёл");
        co_return;
    }
    // Copied out because the edit and the removal change the list that made points into.
    const std::int32_t id = made->id;
    // Has to come before run_from_bar, which overwrites the cell.
    const auto before = held_shortcuts(world, CELL, 1);
    co_await finished(run_from_bar(world, folder));
    co_await finished(change(world, folder, id));
    macros.remove(id);
    co_await seconds(1.5);
    // The cell is logged too, to show what became of a shortcut whose macro is gone.
    log::print("MACRO_TEST: после удаления макросов {}, ярлык {}", macros.all().size(),
               describe(bar_of(world).shortcuts.at(CELL)));
    window_of(world).open();
    co_await seconds(0.5);
    co_await finished(shot(world, folder + "/46_macro_deleted.png"));
    put_back(world, CELL, before);
    // Quitting sooner could lose the restored shortcut before the server has heard of it.
    co_await finished(told_to_server(world));
    log::print("MACRO_TEST: готово");
    world.service<Engine>().quit();
}

constexpr SelfTest TESTS[]{{"TYV_MACRO_TEST", test_macros}};

}  // namespace

const SelfTests MACRO_TESTS = TESTS;

}  // namespace kv
