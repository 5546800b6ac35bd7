/*
 * Drives the shortcut bar by presses, holds and drags, and logs and photographs what comes of it.
 * Two flows do the work, each waiting for the world and closing the NPC page first. test_bar puts
 * skills into cells, uses them, makes up a cooldown and attacks a foe. test_rows pages both rows,
 * uses items, and moves a potion and an action about the second row. Steps are awaited one by one,
 * since each builds on the bar that the last one left. What is put on the bar is taken off again,
 * except skills with cells of their own and shortcuts kept for a later run.
 */
#include <fmt/ranges.h>

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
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
#include "world/targeting.h"
#include "world/world.h"

// The shortcut bar as players use it; server and settings remember what they do.
namespace kv {
namespace {

constexpr int ROW = Shortcuts::CELLS;

// An empty slot gives a null pointer here, which describe takes as well.
std::string at(const World& world, int slot) { return describe(bar_of(world).shortcuts.at(slot)); }

// --- skills, their cooldowns, and a target ---

void tell_shortcuts(const World& world) {
    Value::Map all;
    // Goes by slots, not cells, so pages that are not on the screen are told too.
    for (int slot = 0; slot < Shortcuts::SLOTS; ++slot)
        if (bar_of(world).shortcuts.at(slot)) all.set(std::to_string(slot), at(world, slot));
    log::print("SC_TEST ярлыки: {}", to_text(all));
}

Flow shoot(World& world, const char* step) {
    // The hook's value is the folder; without it the test runs on and takes no pictures.
    const std::string folder = world.service<Config>().hook("TYV_SC_SHOTS");
    if (folder.empty()) co_return;
    co_await finished(
        shot(world, fmt::format("{}/22_sc_{}.png", folder, step), "SC_TEST снимок: "));
}

struct Trial {
    // A copy, so the trial does not hang on the list of active skills it was chosen from.
    SkillEntry skill;
    // Counted from 0 along the first row; the log adds 1.
    int cell;
    bool stays;
};

// Two skills have cells of their own. Who lacks both lends free ones to the first that he has.
std::vector<Trial> choose_trials(const World& world) {
    // Gives cell 1 to skill 5088 and cell 2 to 7058, whatever lies there now. If he has at least
    // one of them, the fallback below is not tried.
    const std::vector<SkillEntry> skills = active_skills(world);
    log::print("SC_TEST активные умения: {}", skills | std::views::transform(&SkillEntry::id));
    std::vector<Trial> trials;
    for (const auto& [id, cell] : {std::pair(5088, 1), std::pair(7058, 2)})
        if (const auto skill = std::ranges::find(skills, id, &SkillEntry::id);
            skill != skills.end())
            trials.push_back({*skill, cell, true});
    if (!trials.empty()) return trials;
    // At most two skills, in the order the list has them. An empty list of trials is a valid
    // result, and test_bar then only skips the steps that need one.
    for (const SkillEntry& skill : skills | std::views::take(2)) {
        // Nothing is on the bar yet while cells are chosen, so a second search from 0 would find
        // the same cell again. If the first skill got cell 3, the second looks from 4 on; if the
        // first found none, it starts from 0 too.
        const int from = trials.empty() ? 0 : trials.back().cell + 1;
        if (const int cell = free_cell(world, from, ROW - 1); cell >= 0)
            trials.push_back({skill, cell, false});
    }
    return trials;
}

Flow use(World& world, Trial trial) {
    // These names refer to the parameter, which is the flow's own copy and so lives through the
    // waits.
    const auto& [skill, cell, stays] = trial;
    BarModel& bar = bar_of(world);
    // The bar now holds the skill ready, and the next press says which cell gets it.
    bar.assign({Shortcut::SKILL, skill.id, skill.level}, fmt::format("#{}", skill.id));
    bar.press(cell);
    co_await seconds(0.7);
    log::print("SC_TEST ячейка {}: {}", cell + 1, describe(bar.shortcut_of(cell)));
    // Nothing waits to be placed any more, so the same press now uses the skill.
    bar.press(cell);
    co_await seconds(1.5);
}

// However far away.
const Actor* nearest_foe(const World& world) {
    // One pass that keeps the best so far. The first that can be attacked, lives and has a body is
    // taken as it is, and later ones must be strictly nearer. Null if nobody fits.
    const Actor* nearest = nullptr;
    // His own place is copied once, before the search.
    const auto distance = [me = world.entities.own.at()](const Actor& actor) {
        return glm::distance(actor.at(), me);
    };
    for (const auto& [obj, actor] : world.entities.objects())
        if (actor->info.attackable && !actor->dead && actor->body &&
            (!nearest || distance(*actor) < distance(*nearest)))
            nearest = actor.get();
    return nearest;
}

Flow attack_nearest(World& world) {
    const Actor* target = nearest_foe(world);
    // Nobody to attack, or no character to do it: the flow ends quietly and the test goes on with
    // its next step.
    if (!target || !world.avatar()) co_return;
    // The target is chosen first, and the attack is ordered a second later, once the log has told
    // who is the target.
    world.entities.targeting.action(target->obj);
    co_await seconds(1);
    log::print("SC_TEST цель: {}", world.entities.targeting.target_info().obj_id);
    bar_of(world).orders.attack();
    co_await seconds(1);
}

// On the bar alone, and to be seen for long enough.
void make_up_cooldown(const World& world, std::int32_t skill) {
    // Far longer than the second that test_bar waits before its picture, so the cell is still
    // cooling down there.
    constexpr int REUSE_MS = 15'000;
    const std::int32_t me = world.service<Net>().player_obj_id();
    // Handed straight to the bar's cooldowns with himself as both caster and target; nothing is
    // sent from here.
    bar_of(world).shortcuts.cooldowns.take_cast({me, me, skill, 1, 0, REUSE_MS});
}

void tell_states(const World& world) {
    const Shortcuts& shortcuts = bar_of(world).shortcuts;
    std::vector<std::int32_t> on;
    Value::Map resting;  // ms in all
    for (const SkillEntry& skill : active_skills(world)) {
        if (shortcuts.is_on(skill.id)) on.push_back(skill.id);
        // Only the time left and its share of the whole are known, so the whole is worked out: 12
        // s left at a share of 0.8 give 12 / 0.8 = 15 s, told as 15000. Skills that are ready have
        // no value and are left out.
        if (const auto left = shortcuts.cooldowns.of_skill(skill.id))
            resting.set(std::to_string(skill.id), std::lround(1000 * left->seconds / left->share));
    }
    log::print("SC_TEST тогглы: {} откаты: {}", on, to_text(resting));
}

Flow test_bar(World& world, std::string) {
    co_await finished(world_shown(world));
    close_npc_page(world);
    tell_shortcuts(world);
    log::print("SC_TEST предметы: {}", inventory(world).size());
    const std::vector<Trial> trials = choose_trials(world);
    for (const Trial& trial : trials) co_await finished(use(world, trial));
    // The last trial's skill gets the cooldown, so it must come before tell_states, which logs it,
    // and before the picture. With no trials there is no cell to show it in.
    if (!trials.empty()) make_up_cooldown(world, trials.back().skill.id);
    tell_states(world);
    co_await seconds(1);
    co_await finished(shoot(world, "cooldown"));
    co_await finished(attack_nearest(world));
    // The skills window is opened only after the cooldown picture, which it could otherwise cover.
    module<Module>(world, SkillsFace::MODULE)->toggle();
    co_await seconds(1);
    co_await finished(shoot(world, "skills"));
    // Cells that were free before are emptied again; the two fixed ones keep their skills.
    for (const Trial& trial : trials)
        if (!trial.stays) bar_of(world).remove_shortcut(trial.cell);
    // The removals above must reach the server before the game may quit.
    co_await finished(told_to_server(world));
    log::print("SC_TEST готово");
    quit_if(world, "TYV_SC_SHOTS");
}

// --- a potion and an action in the second row ---

// As the settings keep it between two runs.
constexpr auto RECORD = "sc2_test";
// Both the type and the id 0 are compared in clean_up to know this action again.
constexpr Shortcut SIT{Shortcut::ACTION, 0};
constexpr auto PICTURE = "SC2_TEST снимок: ";

std::string path_of(const World& world, const char* step) {
    // The hook that starts this test also names the folder for its pictures.
    const std::string folder = world.service<Config>().hook("TYV_SC2_TEST");
    const float width = world.service<Window>().size().x;
    // The window's width is part of the name, so runs at several widths do not overwrite each
    // other: "rows" at 1280 becomes 52_shortcuts_rows_1280.png.
    return fmt::format("{}/52_shortcuts_{}_{:.0f}.png", folder, step, width);
}
Flow picture(World& world, const char* step) { return shot(world, path_of(world, step), PICTURE); }

// It alone: all else that changes in a test is forgotten.
void keep_record(const World& world, Value record) {
    Files& files = world.service<Engine>().files;
    ConfigFile settings;
    // The file is read afresh, one value of this character is changed and the whole is written
    // back, so what the running settings hold in memory does not get in.
    settings.read(files, SettingsUi::PATH);
    settings.set("char_" + world.service<Net>().me.name, RECORD, std::move(record));
    settings.save_soon(files, SettingsUi::PATH);
}

Flow clean_up(World& world) {
    const Value record =
        world.service<SettingsUi>().char_value(world.service<Net>().me.name, RECORD);
    // No earlier run has left anything for this character, so there is nothing to compare or
    // remove.
    if (record.is_null()) co_return;
    Shortcuts& shortcuts = bar_of(world).shortcuts;
    const int item = static_cast<int>(record["item"].as_int()),
              action = static_cast<int>(record["action"].as_int());
    // Told before anything is removed, since this line shows whether the server gave back both
    // shortcuts after the new login.
    log::print(
        "SC2_TEST после перезахода: слот {} = {} (ожидался предмет obj {}), слот {} = {} "
        "(ожидалось действие 0)",
        item, at(world, item), record["obj"].as_int(), action, at(world, action));
    // Looks through the first two pages. The two recorded slots are emptied whatever they hold
    // now; the sitting action is also removed wherever it lies on the second page, but on the
    // first only from a recorded slot.
    for (int slot = 0; slot < 2 * ROW; ++slot) {
        const Shortcut* shortcut = shortcuts.at(slot);
        const bool sits = shortcut && shortcut->type == SIT.type && shortcut->id == SIT.id;
        if (shortcut && (slot == item || slot == action || (sits && slot >= ROW)))
            shortcuts.remove(slot);
    }
    // The empty value takes the place of the record, whose shortcuts are gone now.
    keep_record(world, {});
    co_await finished(told_to_server(world));
}

Flow turn_pages(World& world) {
    const BarModel& bar = bar_of(world);
    const auto press = [&world](const char* part) {
        // The casts are unchecked, so the names given here must belong to buttons, and those given
        // to sign to labels.
        static_cast<Button&>(bar_part(world, part)).press();
    };
    const auto sign = [&world](const char* part) {
        return static_cast<Label&>(bar_part(world, part)).shown_text();
    };
    // Row 2 goes two pages one way and row 1 a single page the other way, so the rows cannot be
    // mistaken for each other in the log.
    for (const char* part : {"pg2_down", "pg2_down", "pg1_up"}) press(part);
    co_await seconds(0.3);
    log::print(
        "SC2_TEST после листания: {} подписи {}/{} сохранено {}", bar.pages(), sign("pg1_label"),
        sign("pg2_label"),
        to_text(world.service<SettingsUi>().char_value(world.service<Net>().me.name, "sc_pages")));
    co_await finished(picture(world, "paged"));
    // The same number of presses the other way for each row; the next line tells whether the pages
    // came back.
    for (const char* part : {"pg1_down", "pg2_up", "pg2_up"}) press(part);
    log::print("SC2_TEST вернули: {}", bar.pages());
}

Flow use(World& world, int cell, std::string lead) {
    // The cell must not be empty, which both callers check. The id is copied before the press, so
    // the second count does not need the shortcut any more.
    const std::int32_t obj = bar_of(world).shortcut_of(cell)->id;
    const std::int64_t before = count_of(world, obj);
    bar_of(world).press(cell);
    co_await seconds(1.5);
    log::print("SC2_TEST {}: x{} -> x{}", lead, before, count_of(world, obj));
}

Flow use_first_item(World& world) {
    for (int cell = 0; cell < ROW; ++cell) {
        const Shortcut* shortcut = bar_of(world).shortcut_of(cell);
        // Passes over empty cells, skills and actions, and items of which none are left. Only the
        // first usable item is used; if there is none, nothing is logged.
        if (!shortcut || shortcut->type != Shortcut::ITEM || !count_of(world, shortcut->id))
            continue;
        co_await finished(
            use(world, cell,
                fmt::format("ряд 1 ячейка {} (слот {})", cell + 1, bar_of(world).slot_of(cell))));
        co_return;
    }
}

Flow switch_auto_on(World& world, int cell) {
    BarModel& bar = bar_of(world);
    // Looks the shortcut up anew each time instead of keeping a pointer across the waits, and an
    // emptied cell counts as off.
    const auto is_on = [&bar, cell] {
        const Shortcut* shortcut = bar.shortcut_of(cell);
        return shortcut && bar.auto_use.is_on(*shortcut);
    };
    // The finger stays down long enough to open the menu that the choice below needs. The log then
    // tells whether the shortcut survived the hold.
    co_await finished(hold(world, cell));
    const Shortcut* shortcut = bar.shortcut_of(cell);
    log::print("SC2_TEST удержание ряда 2: меню {}, ярлык цел {}, авто до {} можно {}",
               is_menu_open(world), shortcut != nullptr, is_on(),
               shortcut && bar.auto_use.can_use(*shortcut));
    co_await finished(picture(world, "menu"));
    choose(world, "Авто вкл");
    log::print("SC2_TEST «Авто вкл»: авто {}", is_on());
    co_await seconds(0.6);
    co_await finished(picture(world, "auto"));
}

// By the menu, and back by a finger.
Flow change_places(World& world, int cell, int other) {
    BarModel& bar = bar_of(world);
    // The slots are worked out once, before the moves, so both logs name the same two places,
    // whatever lies in them by then.
    const int slot = bar.slot_of(cell), other_slot = bar.slot_of(other);
    co_await finished(hold(world, cell));
    choose(world, "Переместить");
    co_await seconds(0.3);
    co_await finished(picture(world, "move_pick"));
    // After the menu's choice this press does not use the other cell but names it as the goal of
    // the move.
    bar.press(other);
    co_await seconds(1.2);
    log::print("SC2_TEST «Переместить» {} -> {}: {}", slot, other_slot,
               describe_slots(world, slot, other_slot));
    co_await finished(picture(world, "moved"));
    // Goes from the other cell to the first, the reverse of the move by menu, so a full success
    // ends with both where they began.
    co_await finished(drag(world, find_cell(world, other).screen_rect().centre(),
                           find_cell(world, cell).screen_rect().centre(),
                           path_of(world, "finger_drag"), PICTURE));
    log::print("SC2_TEST перетаскивание {} -> {}: {}", other_slot, slot,
               describe_slots(world, slot, other_slot));
}

void switch_auto_off(const World& world, std::initializer_list<int> cells) {
    // The switch is a toggle, so only what is on may be touched, or it would be turned on. The
    // shortcut is found through its cell, so this has to run before the cells are emptied.
    AutoUse& use = bar_of(world).auto_use;
    for (const int cell : cells)
        if (const Shortcut* shortcut = bar_of(world).shortcut_of(cell);
            shortcut && use.is_on(*shortcut))
            use.toggle(*shortcut);
}

void keep(const World& world, std::int32_t obj, int slot, int other) {
    const Shortcut* shortcut = bar_of(world).shortcuts.at(slot);
    // The moves may have failed half way, so the record follows what the slot holds now. With
    // slots 14 and 15 and the potion found in 14, item is 14 and action 15; otherwise the two are
    // swapped.
    const bool comes_first = shortcut && shortcut->id == obj;
    keep_record(world, Value::Map{{"item", comes_first ? slot : other},
                                  {"action", comes_first ? other : slot},
                                  {"obj", obj}});
    log::print("SC2_TEST KEEP: {}", describe_slots(world, slot, other));
}

Flow play_with_potion(World& world, bool& stays) {
    BarModel& bar = bar_of(world);
    const ItemRecord* potion = find_consumable(world);
    const int cell = free_cell(world, ROW, 2 * ROW - 1);
    if (!potion || cell < 0) {
        log::print("SC2_TEST FAIL: нет расходника или пустой ячейки ряда 2");
        co_return;
    }
    // Copied before the first wait; the record itself is not looked at again.
    const std::int32_t obj = potion->obj;
    co_await finished(drag_to_cell(world, obj, cell, path_of(world, "drag"), PICTURE));
    const int slot = bar.slot_of(cell);
    // People count from 1: cell ROW + 2 is told as cell 3 of the row, and slot ROW + 2 as page 2,
    // by whole division.
    log::print("SC2_TEST ряд 2 ячейка {} -> слот {} (стр. {}): {} obj {}", cell - ROW + 1, slot,
               slot / ROW + 1, at(world, slot), obj);
    // The drag did not land, and the steps below read the shortcut without asking.
    if (!bar.shortcut_of(cell)) co_return;
    co_await finished(use(world, cell, "ряд 2 использование"));
    co_await finished(switch_auto_on(world, cell));
    const int other = free_cell(world, ROW, 2 * ROW - 1, cell);
    // Without a second free cell the action and the moves are left out, and only the potion is
    // cleaned up.
    if (other >= 0) {
        bar.assign(SIT, "Сесть");
        bar.press(other);
        co_await seconds(1);
        co_await finished(change_places(world, cell, other));
        // Both cells are looked at, since the potion may be in either if a move failed.
        switch_auto_off(world, {cell, other});
        if (!world.service<Config>().hook("TYV_SC2_KEEP").empty()) {
            // Tells test_rows, whose variable this is, to leave the rows and pages as they are.
            // The recorded slots are checked by a run with TYV_SC2_CLEAN.
            stays = true;
            keep(world, obj, slot, bar.slot_of(other));
            co_return;
        }
        bar.remove_shortcut(other);
    }
    switch_auto_off(world, {cell});
    bar.remove_shortcut(cell);
    log::print("SC2_TEST после очистки: {} {}", at(world, slot),
               describe(other < 0 ? nullptr : bar.shortcut_of(other)));
}

Flow test_rows(World& world, std::string) {
    const auto& config = world.service<Config>();
    BarModel& bar = bar_of(world);
    co_await finished(world_shown(world));
    close_npc_page(world);
    // Taken before anything turns a page, so that the end of the test can put them back.
    const auto pages = bar.pages();
    if (!config.hook("TYV_SC2_CLEAN").empty()) co_await finished(clean_up(world));
    log::print("SC2_TEST ячейка {} px, страницы рядов (сохранённые) {}",
               find_cell(world, 0).size().x, pages);
    // Row 0 gets page 0, row 1 page 1. The steps below count on the second row showing the second
    // page, where clean_up also looks.
    for (int row = 0; row < BarModel::ROWS; ++row) bar.show_page(row, row);
    co_await seconds(0.5);
    co_await finished(picture(world, "rows"));
    co_await finished(turn_pages(world));
    co_await finished(use_first_item(world));
    bool stays = false;
    co_await finished(play_with_potion(world, stays));
    if (!stays) {
        shown_bar(world).set_rows(1);
        co_await seconds(0.4);
        co_await finished(picture(world, "one_row"));
        // The number of rows goes back to what the setting says, not to a fixed one.
        const Value& rows = world.service<SettingsUi>().value("sc_rows");
        shown_bar(world).set_rows(static_cast<int>(rows.as_int()));
        for (int row = 0; row < BarModel::ROWS; ++row) bar.show_page(row, pages[row]);
    }
    // Waited for in both cases: kept shortcuts must reach the server as surely as removed ones,
    // because the game quits next.
    co_await finished(told_to_server(world));
    if (!stays) log::print("SC2_TEST готово, страницы {}", bar.pages());
    world.service<Engine>().quit();
}

// Both flows ignore the text they are handed and read their hooks from Config.
constexpr SelfTest TESTS[]{{"TYV_SC_TEST", test_bar}, {"TYV_SC2_TEST", test_rows}};

}  // namespace

const SelfTests BAR_TESTS = TESTS;

}  // namespace kv
