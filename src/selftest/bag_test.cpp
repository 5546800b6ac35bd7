/*
 * Plays through the bag window by script and leaves its findings in log lines and screenshots. One
 * script takes a weapon off and on, brings a potion to the shortcut bar by card and by drag, and
 * feeds in made-up items and symbols; the other opens the card of each item and measures where it
 * lies. Both start with the same wait for the world, and each step is a coroutine awaited to its
 * end, because the steps share one bag, one bar and one character. Shortcuts, symbols, load and
 * item list are saved before they are changed and put back afterwards.
 */
#include "selftest/self_test.h"

#include <fmt/ranges.h>

#include <algorithm>

#include "core/config.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "core/power.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/ui/button.h"
#include "items/inventory_window.h"
#include "items/item_card.h"
#include "items/worn_panel.h"
#include "kit/bag.h"
#include "kit/bag_messages.h"
#include "kit/items.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "net/net.h"
#include "selftest/bar_driver.h"
#include "selftest/buttons.h"
#include "world/own_character.h"
#include "world/world.h"

namespace kv {
namespace {

// --- the bag ---

constexpr std::uint32_t RIGHT_HAND = 0x80, BOTH_HANDS = 0x4000;

InventoryWindow& bag_of(const World& world) { return *module<InventoryWindow>(world); }

const ItemRecord* find_weapon(const Items& items) {
    const ItemRecord* found = nullptr;
    // A worn weapon beats one that only lies in the bag, and the first of equals stays. With an
    // unworn sword first and a worn bow after it, the bow replaces the sword, and nothing later
    // replaces the bow.
    for (const auto& [obj, item] : items)
        if (item.type2 == 0 && (item.body == RIGHT_HAND || item.body == BOTH_HANDS) &&
            (!found || (item.equipped && !found->equipped)))
            found = &item;
    return found;
}

std::string describe(const ItemRecord* item) {
    return item ? fmt::format("{} x{} eq={} body={:x}", item->id, item->count, item->equipped,
                              item->body)
                : "нет";
}

void show_card(const World& world, std::int32_t obj) {
    bag_of(world).find_below<ItemCard>()->show(obj);
}

// The word is translated before the search, so the script works in the language the client shows.
// Without such a button nothing is pressed, and only the shortcut logged later tells of it.
void press_on_card(const World& world, const char* button) {
    if (Button* found = find_button(*bag_of(world).find_below<ItemCard>(),
                                    "=" + world.service<I18n>().t(button)))
        found->press();
}

Flow begin(World& world, double after) {
    constexpr std::int64_t LONGEST = 30'000;  // ms
    co_await seconds(after);
    const Power& power = world.service<Power>();
    // The wait has a limit, so a world that stays covered does not hold up the script for good.
    co_await until([&power] { return !power.world.covered; }, LONGEST);
    co_await seconds(1);
    close_npc_page(world);
    bag_of(world).open();
}

// --- a weapon is taken off and put on again ---

Flow change_weapon(World& world, std::string prefix) {
    auto& bag = bag_of(world);
    const ItemRecord* weapon = find_weapon(inventory(bag));
    if (!weapon) co_return;
    // Only the id is kept across the waits below. The record belongs to the inventory, which may
    // change meanwhile, so each check looks the item up again.
    const std::int32_t obj = weapon->obj;
    // An item that has left the bag counts as not worn.
    const auto worn = [&bag, obj] {
        const ItemRecord* item = inventory(bag).find(obj);
        return item && item->equipped;
    };
    show_card(world, obj);
    co_await seconds(0.5);
    co_await finished(shot(world, prefix + "menu.png"));
    const bool before = worn();
    // The same call takes off a worn weapon and puts on one that is not, so the picture taken
    // afterwards gets its name from the state before.
    bag.service<Bag>().use(obj);
    bag.find_below<ItemCard>()->set_visible(false);
    co_await seconds(1.5);
    log::print("inv test: weapon equipped {} -> {}", before, worn());
    co_await finished(shot(world, prefix + (before ? "unequipped.png" : "equipped.png")));
    bag.service<Bag>().use(obj);
    co_await seconds(1.5);
    log::print("inv test: weapon equipped -> {}", worn());
    // Whichever way it began, the weapon is meant to end up worn. One worn at the start is on
    // again after two uses and stops here; one that was not is off again and gets a third use. If
    // the item is gone, nothing more is done.
    if (worn() || !inventory(bag).find(obj)) co_return;
    bag.service<Bag>().use(obj);
    co_await seconds(1);
}

// --- a potion comes to the bar, once by its card and once by a finger ---

// Those that the player had before, and others as in "119:2:1177,5:1:268470000": slot, type, id.
void restore(const World& world, Shortcuts& shortcuts,
             OrderedMap<int, std::optional<Shortcut>> saved) {
    for (const auto& entry :
         text::split(world.service<Config>().hook("TYV_INV_SC_RESTORE").c_str(), ",")) {
        const auto parts = text::split(entry, ":");
        // Entries without exactly three parts are passed over.
        if (parts.size() != 3) continue;
        const auto part = [&parts](int i) {
            return saturated<std::int32_t>(leading_int(parts[static_cast<std::size_t>(i)]));
        };
        // The slot comes from outside the program, so it is checked before it becomes a key.
        if (part(0) < 0 || part(0) >= Shortcuts::SLOTS) continue;
        // An entry from the hook wins over what was saved for the same slot. From "119:2:1177",
        // slot 119 gets type 2 and id 1177.
        saved[part(0)] = Shortcut{.type = part(1), .id = part(2)};
    }
    for (const auto& [slot, shortcut] : saved) {
        if (!shortcut) continue;
        shortcuts.put(slot, *shortcut);
        log::print("inv test: ярлык {} возвращён: {}", slot, describe(&*shortcut));
    }
}

Flow use_from_bar(World& world, std::string prefix) {
    constexpr int PAGE = 9, LAST = 11, BEFORE = 10;  // cells of the first row
    const ItemRecord* potion = find_consumable(world);
    if (!potion) co_return;
    // Copied before the first wait, as the record may not outlast the changes to the bag.
    const std::int32_t obj = potion->obj, kind = potion->id;
    BarModel& model = bar_of(world);
    model.show_page(0, PAGE);
    // Kept by slot and not by cell: a cell means another slot once the row shows another page. A
    // cell that is empty now gets no entry, so it is simply left empty at the end.
    OrderedMap<int, std::optional<Shortcut>> saved;
    for (const int cell : {BEFORE, LAST})
        if (const Shortcut* shortcut = model.shortcut_of(cell))
            saved[model.slot_of(cell)] = *shortcut;

    show_card(world, obj);
    co_await seconds(0.4);
    // This button only picks the item up for the bar. The first press of the cell below sets it
    // down there, and the second press, on the filled cell, uses it.
    press_on_card(world, "На панель");
    co_await seconds(0.6);
    co_await finished(shot(world, prefix + "assign.png"));
    model.press(LAST);
    co_await seconds(1.2);
    log::print("inv test: ярлык {} = {} (obj {})", LAST + 1, describe(model.shortcut_of(LAST)),
               obj);
    const std::int64_t before = count_of(world, obj);
    model.press(LAST);
    co_await seconds(1.5);
    // Looked up again after the use, since the shortcut may have changed or gone. The last number
    // in the log is counted through its id, to show that it still points at the same pile; without
    // a shortcut, id 0 is counted.
    const Shortcut* shown = model.shortcut_of(LAST);
    log::print("inv test: использование с панели: {} x{} -> x{}, на ярлыке {}", kind, before,
               count_of(world, obj), count_of(world, shown ? shown->id : 0));
    co_await finished(shot(world, prefix + "panel_used.png"));

    co_await finished(drag_to_cell(world, obj, BEFORE, prefix + "drag.png"));
    log::print("inv test: перетаскивание -> ярлык {} = {}", BEFORE + 1,
               describe(model.shortcut_of(BEFORE)));
    co_await finished(shot(world, prefix + "drag_done.png"));
    // The order matters: the cells are cleared and the server is given time to learn of it before
    // the old shortcuts go into the same slots. The second wait lets the restored ones reach it
    // too, before the script goes on.
    for (const int used : {LAST, BEFORE}) model.remove_shortcut(used);
    co_await finished(told_to_server(world));
    restore(world, model.shortcuts, std::move(saved));
    co_await finished(told_to_server(world));
    model.show_page(0, 0);
}

// --- what the player does not have: something in every place, and symbols ---

ItemList all_places() {
    // Each pair is an item id and a mask of the places it takes. Masks with two bits, 0x6 and
    // 0x30, stand twice in the list, so that both places are filled.
    constexpr std::pair<std::int32_t, std::uint32_t> THINGS[]{
        {81, 0x4000},         {6379, 0x8000},       {6382, 0x40},        {6380, 0x200},
        {6381, 0x1000},       {5808, 0x40000},      {7695, 0x10000},     {858, 0x6},
        {858, 0x6},           {889, 0x30},          {889, 0x30},         {920, 0x8},
        {12100, 0x1000'0000}, {12110, 0x2000'0000}, {12121, 0x10'0000},  {12200, 0x20'0000},
        {9229, 0x2000},       {12260, 0x8000'0000}, {12261, 0x8000'0000}};
    ItemList list;
    // The items get made-up object ids, counted up from 900001. Every third one, where the id
    // divides by 3, has an enchantment of 7: 900003 is the first of them and 900001 and 900002
    // have none.
    for (std::int32_t obj = 900'001; const auto& [id, body] : THINGS) {
        list.items.push_back({.obj = obj,
                              .id = id,
                              .type2 = 1,
                              .equipped = true,
                              .body = body,
                              .enchant = static_cast<std::uint16_t>(obj % 3 ? 0 : 7),
                              .mana = -1});
        ++obj;
    }
    return list;
}

std::string describe(const HennaInfo& henna) {
    std::vector<std::pair<std::int32_t, bool>> symbols;
    for (const auto& [id, active] : henna.symbols) symbols.emplace_back(id, active);
    return fmt::format("INT{:+} STR{:+} CON{:+} MEN{:+} DEX{:+} WIT{:+} slots {} {}", henna.int_,
                       henna.str, henna.con, henna.men, henna.dex, henna.wit, henna.slots, symbols);
}

Flow dress_fully(World& world, std::string prefix) {
    auto& bag = bag_of(world);
    // Named, so that it lasts until the coroutine ends and also covers the messages that put the
    // real state back.
    const Silence silence(world);
    // A full copy of the real items, taken before the made-up list replaces them in the inventory.
    ItemList real;
    for (const auto& [obj, item] : inventory(bag)) real.items.push_back(item);
    feed(world, write(all_places()));
    co_await seconds(0.6);
    co_await finished(shot(world, prefix + "all_slots.png"));

    auto& own = world.service<OwnCharacter>();
    // Copied by value, because the message below overwrites the symbols in place.
    const HennaInfo henna = own.henna;
    const std::int32_t load = own.info.cur_load;
    log::print("inv test: тату с сервера {}", describe(henna));
    feed(world, write(HennaInfo{.str = 1,
                                .con = -3,
                                .men = 1,
                                .wit = -3,
                                .slots = 3,
                                .symbols = {{1, true}, {10, true}, {100, false}}}));
    log::print("inv test: тату (подстановка) {}", describe(own.henna));
    // Three quarters of the limit, so that the gauge has something to show. A limit of 1000 gives
    // 750; dividing first rounds down and keeps the product below the limit.
    if (own.info.max_load > 0) own.info.cur_load = own.info.max_load / 4 * 3;
    // The load was written straight into the field, so listeners hear of it only through this
    // signal.
    own.changed.emit(OwnCharacter::Change::gauges);
    co_await seconds(0.4);
    co_await finished(shot(world, prefix + "henna.png"));
    if (auto* symbol = bag.find_below<HennaStrip>()->find_below<ItemCell>()) symbol->press();
    co_await seconds(0.4);
    co_await finished(shot(world, prefix + "henna_info.png"));
    if (auto* card = bag.find_below<ModalFrame>()) card->close();

    // Everything that was replaced goes back: the load by hand with its signal, then the symbols
    // and the items as messages, the same way the made-up ones came in.
    own.info.cur_load = load;
    own.changed.emit(OwnCharacter::Change::gauges);
    feed(world, write(henna));
    feed(world, write(real));
}

Flow test_bag(World& world, std::string prefix) {
    co_await finished(begin(world, 4));
    co_await seconds(1.5);
    co_await finished(shot(world, prefix + "open.png"));
    const auto& bag = bag_of(world);
    std::string all;
    for (const auto& [obj, item] : inventory(bag))
        all += (all.empty() ? "" : ", ") + describe(&item);
    log::print("inv test: items {}: {}", inventory(bag).size(), all);
    log::print("inv test: paperdoll {}",
               fmt::join(world.service<OwnCharacter>().info.paperdoll_obj, ", "));
    co_await finished(change_weapon(world, prefix));
    co_await finished(use_from_bar(world, prefix));
    // Dragging the potion closes the bag at its end, but without a potion that step returns at
    // once and the bag is still open.
    if (!bag.is_open()) bag_of(world).open();
    co_await seconds(0.8);
    co_await finished(dress_fully(world, prefix));
    bag_of(world).close();
    world.service<Engine>().quit();
}

// Whether the card of every item lies in the middle of the screen, and wholly on it.
Flow test_cards(World& world, std::string prefix) {
    co_await finished(begin(world, 8));
    co_await seconds(1);
    auto& bag = bag_of(world);
    const auto& card = *bag.find_below<ItemCard>();
    const float screen = world.service<Engine>().ui.size().y;
    std::vector<std::int32_t> objects;
    // The ids are collected first, so that the loop does not walk the inventory while frames go by
    // and it may change.
    for (const auto& [obj, item] : inventory(bag)) objects.push_back(obj);
    int faults = 0;
    std::pair<float, std::int32_t> tallest{0, 0};
    constexpr int PASSES = 3;
    // From the second pass on, the first card is also opened right after the last one, whose
    // height may differ.
    for (int pass = 0; pass < PASSES; ++pass)
        for (const std::int32_t obj : objects) {
            show_card(world, obj);
            // The card gets a frame to lay itself out for the new item before it is measured.
            co_await frames(1);
            const Rect place = card.screen_rect();
            // Pairs compare by height first, so the id of the tallest card comes along; equal
            // heights go to the larger id.
            tallest = std::max(tallest, {place.size.y, obj});
            // The check is on the vertical place, with a little room for rounding. On a screen 720
            // high, the top may be at -1, the bottom at 721, and the centre anywhere from 358 to
            // 362.
            if (place.at.y >= -1 && place.end().y <= screen + 1 &&
                std::abs(place.centre().y - screen / 2) <= 2)
                continue;
            ++faults;
            // The item may have left the bag since its id was collected; then the log gives 0 for
            // its kind.
            log::print("inv card test: вне экрана/не по центру obj {} id {} rect {} {} {} {}", obj,
                       inventory(bag).find(obj) ? inventory(bag).find(obj)->id : 0, place.at.x,
                       place.at.y, place.size.x, place.size.y);
        }
    log::print(
        "inv card test: предметов {}, открытий {}, ошибок {}, самая высокая {:.0f} из {:.0f}",
        objects.size(), objects.size() * PASSES, faults, tallest.first, screen);
    if (!objects.empty()) {
        show_card(world, tallest.second);
        co_await seconds(0.5);
        co_await finished(shot(world, prefix + "card_tall.png"));
        show_card(world, objects.back());
        co_await finished(shot(world, prefix + "card_last.png"));
    }
    log::print("inv card test: done");
}

constexpr SelfTest TESTS[]{{"TYV_INV_TEST", test_bag}, {"TYV_INV_CARD_TEST", test_cards}};

}  // namespace

const SelfTests BAG_TESTS = TESTS;

}  // namespace kv
