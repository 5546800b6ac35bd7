#include "core/config.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/ui/button.h"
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

std::int64_t count_of(const Node& root, std::int32_t obj) {
    const ItemRecord* item = inventory(root).find(obj);
    return item ? item->count : 0;
}

// --- skills, their cooldowns, and a target ---

Flow use_two_skills(Node& root) {
    constexpr int FIRST_CELL = 1;
    BarModel& bar = bar_of(root);
    int cell = FIRST_CELL;
    for (const SkillEntry& skill : active_skills(root)) {
        if (cell > FIRST_CELL + 1) break;
        bar.assign({Shortcut::SKILL, skill.id, skill.level}, fmt::format("#{}", skill.id));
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

Flow test_bar(Node& root, std::string) {
    const std::string folder = root.service<Config>().hook("TYV_SC_SHOTS");
    co_await finished(world_shown(root));
    close_npc_page(root);
    for (int slot = 0; slot < Shortcuts::SLOTS; ++slot)
        if (bar_of(root).shortcuts.at(slot))
            log::print("SC_TEST ярлык {}: {}", slot, at(root, slot));
    log::print("SC_TEST предметы: {}, активные умения: {}", inventory(root).size(),
               active_skills(root).size());
    co_await finished(use_two_skills(root));
    make_up_cooldown(root);
    co_await seconds(1);
    if (!folder.empty()) co_await finished(shot(root, folder + "/22_sc_cooldown.png"));
    co_await finished(attack_nearest(root));
    module<Module>(root, "31_skills")->toggle();
    co_await seconds(1);
    if (!folder.empty()) co_await finished(shot(root, folder + "/22_sc_skills.png"));
    log::print("SC_TEST готово");
    if (!folder.empty()) root.service<Engine>().quit();
}

// --- a potion and an action in the second row ---

// As the settings keep it between two runs.
constexpr auto RECORD = "sc2_test";
constexpr Shortcut SIT{Shortcut::ACTION, 0};

std::string path_of(const Node& root, const char* step) {
    const std::string folder = root.service<Config>().hook("TYV_SC2_TEST");
    const float width = root.service<Engine>().ui.size().x;
    return fmt::format("{}/52_shortcuts_{}_{:.0f}.png", folder, step, width);
}
Flow picture(Node& root, const char* step) { return shot(root, path_of(root, step)); }

Flow clean_up(Node& root) {
    auto& settings = root.service<SettingsUi>();
    const std::string name = root.service<Net>().me.name;
    const Value record = settings.char_value(name, RECORD);
    if (record.is_null()) co_return;
    Shortcuts& shortcuts = bar_of(root).shortcuts;
    const int item = static_cast<int>(record["item"].as_int()),
              action = static_cast<int>(record["action"].as_int());
    log::print("SC2_TEST после перезахода: слот {} = {} (ожидался предмет {}), слот {} = {}", item,
               at(root, item), record["obj"].as_int(), action, at(root, action));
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
    BarModel& bar = bar_of(root);
    const auto tell = [&](const char* when) {
        const Value& saved =
            root.service<SettingsUi>().char_value(root.service<Net>().me.name, "sc_pages");
        log::print("SC2_TEST {}: {} {}, сохранено {} {}", when, bar.pages()[0], bar.pages()[1],
                   saved[0].as_int(), saved[1].as_int());
    };
    for (const auto& [part, times] : {std::pair("pg2_down", 2), {"pg1_up", 1}})
        for (int i = 0; i < times; ++i) static_cast<Button&>(bar_part(root, part)).press();
    tell("после листания");
    co_await seconds(0.3);
    co_await finished(picture(root, "paged"));
    for (const auto& [part, times] : {std::pair("pg2_up", 2), {"pg1_down", 1}})
        for (int i = 0; i < times; ++i) static_cast<Button&>(bar_part(root, part)).press();
    tell("вернули");
}

Flow use(Node& root, int cell) {
    const std::int32_t obj = bar_of(root).shortcut_of(cell)->id;
    const std::int64_t before = count_of(root, obj);
    bar_of(root).press(cell);
    co_await seconds(1.5);
    log::print("SC2_TEST ячейка {}: x{} -> x{}", cell + 1, before, count_of(root, obj));
}

Flow use_first_item(Node& root) {
    for (int cell = 0; cell < ROW; ++cell) {
        const Shortcut* shortcut = bar_of(root).shortcut_of(cell);
        if (!shortcut || shortcut->type != Shortcut::ITEM || !count_of(root, shortcut->id))
            continue;
        co_await finished(use(root, cell));
        co_return;
    }
}

Flow switch_auto_on(Node& root, int cell) {
    BarModel& bar = bar_of(root);
    co_await finished(hold(root, cell));
    co_await finished(picture(root, "menu"));
    choose(root, "Авто вкл");
    co_await seconds(0.6);
    const Shortcut* shortcut = bar.shortcut_of(cell);
    log::print("SC2_TEST «Авто вкл»: авто {}", shortcut && bar.auto_use.is_on(*shortcut));
    co_await finished(picture(root, "auto"));
}

// By the menu, and back by a finger.
Flow change_places(Node& root, int cell, int other) {
    BarModel& bar = bar_of(root);
    const auto tell = [&](const char* how) {
        log::print("SC2_TEST {}: слот {} = {}, слот {} = {}", how, bar.slot_of(cell),
                   at(root, bar.slot_of(cell)), bar.slot_of(other), at(root, bar.slot_of(other)));
    };
    co_await finished(hold(root, cell));
    choose(root, "Переместить");
    co_await seconds(0.3);
    co_await finished(picture(root, "move_pick"));
    bar.press(other);
    co_await seconds(1.2);
    tell("«Переместить»");
    co_await finished(picture(root, "moved"));
    co_await finished(drag(root, find_cell(root, other).screen_rect().centre(),
                           find_cell(root, cell).screen_rect().centre(),
                           path_of(root, "finger_drag")));
    tell("перетаскивание");
}

void switch_auto_off(const Node& root, std::initializer_list<int> cells) {
    AutoUse& use = bar_of(root).auto_use;
    for (const int cell : cells)
        if (const Shortcut* shortcut = bar_of(root).shortcut_of(cell);
            shortcut && use.is_on(*shortcut))
            use.toggle(*shortcut);
}

void keep(const Node& root, std::int32_t obj, int cell, int other) {
    const BarModel& bar = bar_of(root);
    const Shortcut* shortcut = bar.shortcut_of(cell);
    if (!shortcut || shortcut->id != obj) std::swap(cell, other);
    const Value::Map record{
        {"item", bar.slot_of(cell)}, {"action", bar.slot_of(other)}, {"obj", obj}};
    root.service<SettingsUi>().set_char_value(root.service<Net>().me.name, RECORD, record);
    log::print("SC2_TEST KEEP: слот {} = {}, слот {} = {}", bar.slot_of(cell),
               describe(bar.shortcut_of(cell)), bar.slot_of(other),
               describe(bar.shortcut_of(other)));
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
    co_await finished(drag_to_cell(root, obj, cell, path_of(root, "drag")));
    log::print("SC2_TEST ряд 2 ячейка {}: {}", cell - ROW + 1, describe(bar.shortcut_of(cell)));
    if (!bar.shortcut_of(cell)) co_return;
    co_await finished(use(root, cell));
    co_await finished(switch_auto_on(root, cell));
    const int other = free_cell(root, ROW, 2 * ROW - 1, cell);
    if (other >= 0) {
        bar.assign(SIT, "Сесть");
        bar.press(other);
        co_await seconds(1);
        co_await finished(change_places(root, cell, other));
        switch_auto_off(root, {cell, other});
        if (stays) {
            keep(root, obj, cell, other);
            co_return;
        }
        bar.remove_shortcut(other);
    }
    switch_auto_off(root, {cell});
    bar.remove_shortcut(cell);
}

Flow test_rows(Node& root, std::string) {
    const auto& config = root.service<Config>();
    auto& settings = root.service<SettingsUi>();
    BarModel& bar = bar_of(root);
    co_await finished(world_shown(root));
    close_npc_page(root);
    const auto pages = bar.pages();
    if (!config.hook("TYV_SC2_CLEAN").empty()) co_await finished(clean_up(root));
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
    log::print("SC2_TEST готово");
    root.service<Engine>().quit();
}

constexpr SelfTest TESTS[]{{"TYV_SC_TEST", test_bar}, {"TYV_SC2_TEST", test_rows}};

}  // namespace

const SelfTests BAR_TESTS = TESTS;

}  // namespace kv
