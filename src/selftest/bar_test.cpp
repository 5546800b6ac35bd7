#include <fmt/ranges.h>

#include <algorithm>
#include <cmath>
#include <ranges>

#include "core/config.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/platform/window.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "faces/skills.h"
#include "kit/items.h"
#include "kit/settings_ui.h"
#include "kit/shot.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "selftest/bar_driver.h"
#include "selftest/self_test.h"
#include "selftest/stages.h"
#include "skills/macro_commands.h"
#include "world/entities.h"
#include "world/target_search.h"
#include "world/targeting.h"
#include "world/world.h"

// The shortcut bar as players use it; server and settings remember what they do.
namespace kv {
namespace {

constexpr int ROW = Shortcuts::CELLS;

std::string at(const Node& root, int slot) { return describe(bar_of(root).shortcuts.at(slot)); }

// --- skills, their cooldowns, and a target ---

void tell_shortcuts(const Node& root) {
    Value::Map all;
    for (int slot = 0; slot < Shortcuts::SLOTS; ++slot)
        if (bar_of(root).shortcuts.at(slot)) all.set(std::to_string(slot), at(root, slot));
    log::print("SC_TEST ярлыки: {}", to_text(all));
}

Flow shoot(Node& root, const char* step) {
    const std::string folder = root.service<Config>().hook("TYV_SC_SHOTS");
    if (folder.empty()) co_return;
    co_await finished(shot(root, fmt::format("{}/22_sc_{}.png", folder, step), "SC_TEST снимок: "));
}

// These two, or the first ones of a player who lacks them.
Flow use_two_skills(Node& root) {
    BarModel& bar = bar_of(root);
    const std::vector<SkillEntry> skills = active_skills(root);
    log::print("SC_TEST активные умения: {}", skills | std::views::transform(&SkillEntry::id));
    int cell = 1;
    for (const std::int32_t wanted : {5088, 7058}) {
        auto skill = std::ranges::find(skills, wanted, &SkillEntry::id);
        if (skill == skills.end() && cell <= std::ssize(skills)) skill = skills.begin() + cell - 1;
        if (skill == skills.end()) break;
        bar.assign({Shortcut::SKILL, skill->id, skill->level}, fmt::format("#{}", skill->id));
        bar.press(cell);
        co_await seconds(0.7);
        log::print("SC_TEST ячейка {}: {}", cell + 1, describe(bar.shortcut_of(cell)));
        bar.press(cell);
        co_await seconds(1.5);
        ++cell;
    }
}

Flow attack_nearest(Node& root) {
    auto& world = root.service<World>();
    const std::int32_t target = nearest_target(world);
    if (!target) co_return;
    world.entities.targeting.action(target);
    co_await seconds(1);
    log::print("SC_TEST цель: {}", world.entities.targeting.target_info().obj_id);
    bar_of(root).orders.attack();
    co_await seconds(1);
}

// As if the server had told of a cast: it is to be seen for long enough.
void make_up_cooldown(const Node& root) {
    constexpr int CELL = 2, REUSE_MS = 15'000;
    const std::int32_t me = root.service<Net>().player_obj_id();
    if (const Shortcut* shortcut = bar_of(root).shortcut_of(CELL))
        feed(root, write(MagicSkillUse{me, me, shortcut->id, 1, 0, REUSE_MS}));
}

void tell_states(const Node& root) {
    const Shortcuts& shortcuts = bar_of(root).shortcuts;
    std::vector<std::int32_t> on;
    Value::Map resting;  // ms in all
    for (const SkillEntry& skill : active_skills(root)) {
        if (shortcuts.is_on(skill.id)) on.push_back(skill.id);
        if (const auto left = shortcuts.cooldowns.of_skill(skill.id))
            resting.set(std::to_string(skill.id), std::lround(1000 * left->seconds / left->share));
    }
    log::print("SC_TEST тогглы: {} откаты: {}", on, to_text(resting));
}

Flow test_bar(Node& root, std::string) {
    co_await finished(world_shown(root));
    close_npc_page(root);
    tell_shortcuts(root);
    log::print("SC_TEST предметы: {}", inventory(root).size());
    co_await finished(use_two_skills(root));
    make_up_cooldown(root);
    tell_states(root);
    co_await seconds(1);
    co_await finished(shoot(root, "cooldown"));
    co_await finished(attack_nearest(root));
    module<Module>(root, SkillsFace::MODULE)->toggle();
    co_await seconds(1);
    co_await finished(shoot(root, "skills"));
    log::print("SC_TEST готово");
    quit_if(root, "TYV_SC_SHOTS");
}

// --- a potion and an action in the second row ---

// As the settings keep it between two runs.
constexpr auto RECORD = "sc2_test";
constexpr Shortcut SIT{Shortcut::ACTION, 0};
constexpr auto PICTURE = "SC2_TEST снимок: ";

std::string path_of(const Node& root, const char* step) {
    const std::string folder = root.service<Config>().hook("TYV_SC2_TEST");
    const float width = root.service<Window>().size().x;
    return fmt::format("{}/52_shortcuts_{}_{:.0f}.png", folder, step, width);
}
Flow picture(Node& root, const char* step) { return shot(root, path_of(root, step), PICTURE); }

Flow clean_up(Node& root) {
    auto& settings = root.service<SettingsUi>();
    const std::string name = root.service<Net>().me.name;
    const Value record = settings.char_value(name, RECORD);
    if (record.is_null()) co_return;
    Shortcuts& shortcuts = bar_of(root).shortcuts;
    const int item = static_cast<int>(record["item"].as_int()),
              action = static_cast<int>(record["action"].as_int());
    log::print(
        "SC2_TEST после перезахода: слот {} = {} (ожидался предмет obj {}), слот {} = {} "
        "(ожидалось действие 0)",
        item, at(root, item), record["obj"].as_int(), action, at(root, action));
    for (int slot = 0; slot < 2 * ROW; ++slot) {
        const Shortcut* shortcut = shortcuts.at(slot);
        const bool sits = shortcut && shortcut->type == SIT.type && shortcut->id == SIT.id;
        if (shortcut && (slot == item || slot == action || (sits && slot >= ROW)))
            shortcuts.remove(slot);
    }
    settings.set_char_value(name, RECORD, {});
    co_await finished(told_to_server(root));
}

Flow turn_pages(Node& root) {
    const BarModel& bar = bar_of(root);
    const auto press = [&root](const char* part) {
        static_cast<Button&>(bar_part(root, part)).press();
    };
    const auto sign = [&root](const char* part) {
        return static_cast<Label&>(bar_part(root, part)).shown_text();
    };
    for (const char* part : {"pg2_down", "pg2_down", "pg1_up"}) press(part);
    co_await seconds(0.3);
    log::print(
        "SC2_TEST после листания: {} подписи {}/{} сохранено {}", bar.pages(), sign("pg1_label"),
        sign("pg2_label"),
        to_text(root.service<SettingsUi>().char_value(root.service<Net>().me.name, "sc_pages")));
    co_await finished(picture(root, "paged"));
    for (const char* part : {"pg1_down", "pg2_up", "pg2_up"}) press(part);
    log::print("SC2_TEST вернули: {}", bar.pages());
}

Flow use(Node& root, int cell, std::string lead) {
    const std::int32_t obj = bar_of(root).shortcut_of(cell)->id;
    const std::int64_t before = count_of(root, obj);
    bar_of(root).press(cell);
    co_await seconds(1.5);
    log::print("SC2_TEST {}: x{} -> x{}", lead, before, count_of(root, obj));
}

Flow use_first_item(Node& root) {
    for (int cell = 0; cell < ROW; ++cell) {
        const Shortcut* shortcut = bar_of(root).shortcut_of(cell);
        if (!shortcut || shortcut->type != Shortcut::ITEM || !count_of(root, shortcut->id))
            continue;
        co_await finished(
            use(root, cell,
                fmt::format("ряд 1 ячейка {} (слот {})", cell + 1, bar_of(root).slot_of(cell))));
        co_return;
    }
}

Flow switch_auto_on(Node& root, int cell) {
    BarModel& bar = bar_of(root);
    const auto is_on = [&bar, cell] {
        const Shortcut* shortcut = bar.shortcut_of(cell);
        return shortcut && bar.auto_use.is_on(*shortcut);
    };
    co_await finished(hold(root, cell));
    const Shortcut* shortcut = bar.shortcut_of(cell);
    log::print("SC2_TEST удержание ряда 2: меню {}, ярлык цел {}, авто до {} можно {}",
               is_menu_open(root), shortcut != nullptr, is_on(),
               shortcut && bar.auto_use.can_use(*shortcut));
    co_await finished(picture(root, "menu"));
    choose(root, "Авто вкл");
    log::print("SC2_TEST «Авто вкл»: авто {}", is_on());
    co_await seconds(0.6);
    co_await finished(picture(root, "auto"));
}

// By the menu, and back by a finger.
Flow change_places(Node& root, int cell, int other) {
    BarModel& bar = bar_of(root);
    const int slot = bar.slot_of(cell), other_slot = bar.slot_of(other);
    co_await finished(hold(root, cell));
    choose(root, "Переместить");
    co_await seconds(0.3);
    co_await finished(picture(root, "move_pick"));
    bar.press(other);
    co_await seconds(1.2);
    log::print("SC2_TEST «Переместить» {} -> {}: {}", slot, other_slot,
               describe_slots(root, slot, other_slot));
    co_await finished(picture(root, "moved"));
    co_await finished(drag(root, find_cell(root, other).screen_rect().centre(),
                           find_cell(root, cell).screen_rect().centre(),
                           path_of(root, "finger_drag"), PICTURE));
    log::print("SC2_TEST перетаскивание {} -> {}: {}", other_slot, slot,
               describe_slots(root, slot, other_slot));
}

void switch_auto_off(const Node& root, std::initializer_list<int> cells) {
    AutoUse& use = bar_of(root).auto_use;
    for (const int cell : cells)
        if (const Shortcut* shortcut = bar_of(root).shortcut_of(cell);
            shortcut && use.is_on(*shortcut))
            use.toggle(*shortcut);
}

void keep(const Node& root, std::int32_t obj, int slot, int other) {
    const Shortcut* shortcut = bar_of(root).shortcuts.at(slot);
    const bool comes_first = shortcut && shortcut->id == obj;
    const Value::Map record{
        {"item", comes_first ? slot : other}, {"action", comes_first ? other : slot}, {"obj", obj}};
    root.service<SettingsUi>().set_char_value(root.service<Net>().me.name, RECORD, record);
    log::print("SC2_TEST KEEP: {}", describe_slots(root, slot, other));
}

// Whether it is to stay.
Flow play_with_potion(Node& root, bool stays) {
    BarModel& bar = bar_of(root);
    const ItemRecord* potion = find_consumable(root);
    const int cell = free_cell(root, ROW, 2 * ROW - 1);
    if (!potion || cell < 0) {
        log::print("SC2_TEST FAIL: нет расходника или пустой ячейки ряда 2");
        co_return;
    }
    const std::int32_t obj = potion->obj;
    co_await finished(drag_to_cell(root, obj, cell, path_of(root, "drag"), PICTURE));
    const int slot = bar.slot_of(cell);
    log::print("SC2_TEST ряд 2 ячейка {} -> слот {} (стр. {}): {} obj {}", cell - ROW + 1, slot,
               slot / ROW + 1, at(root, slot), obj);
    if (!bar.shortcut_of(cell)) co_return;
    co_await finished(use(root, cell, "ряд 2 использование"));
    co_await finished(switch_auto_on(root, cell));
    const int other = free_cell(root, ROW, 2 * ROW - 1, cell);
    if (other >= 0) {
        bar.assign(SIT, "Сесть");
        bar.press(other);
        co_await seconds(1);
        co_await finished(change_places(root, cell, other));
        switch_auto_off(root, {cell, other});
        if (stays) {
            keep(root, obj, slot, bar.slot_of(other));
            co_return;
        }
        bar.remove_shortcut(other);
    }
    switch_auto_off(root, {cell});
    bar.remove_shortcut(cell);
    log::print("SC2_TEST после очистки: {} {}", at(root, slot),
               describe(other < 0 ? nullptr : bar.shortcut_of(other)));
}

Flow test_rows(Node& root, std::string) {
    const auto& config = root.service<Config>();
    auto& settings = root.service<SettingsUi>();
    BarModel& bar = bar_of(root);
    co_await finished(world_shown(root));
    close_npc_page(root);
    const auto pages = bar.pages();
    if (!config.hook("TYV_SC2_CLEAN").empty()) co_await finished(clean_up(root));
    log::print("SC2_TEST ячейка {} px, страницы рядов (сохранённые) {}",
               find_cell(root, 0).size().x, pages);
    for (int row = 0; row < BarModel::ROWS; ++row) bar.show_page(row, row);
    co_await seconds(0.5);
    co_await finished(picture(root, "rows"));
    co_await finished(turn_pages(root));
    co_await finished(use_first_item(root));
    const bool stays = !config.hook("TYV_SC2_KEEP").empty();
    co_await finished(play_with_potion(root, stays));
    if (!stays) {
        const Value rows = settings.value("sc_rows");
        settings.set_value("sc_rows", 1);
        co_await seconds(0.4);
        co_await finished(picture(root, "one_row"));
        settings.set_value("sc_rows", rows);
        for (int row = 0; row < BarModel::ROWS; ++row) bar.show_page(row, pages[row]);
    }
    co_await finished(told_to_server(root));
    if (!stays) log::print("SC2_TEST готово, страницы {}", bar.pages());
    root.service<Engine>().quit();
}

constexpr SelfTest TESTS[]{{"TYV_SC_TEST", test_bar}, {"TYV_SC2_TEST", test_rows}};

}  // namespace

const SelfTests BAR_TESTS = TESTS;

}  // namespace kv
