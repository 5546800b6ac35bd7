/*
 * Lists the fishing gear found in the player's inventory under group titles, with a button that
 * starts the cast. The constructor adds no gear: renew() empties the list and builds it anew from
 * the inventory, and add_row() turns one record into a row whose click uses that item. The tests
 * in GROUPS decide what is shown and in which order.
 */
#include "activities/fishing_gear.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/bag.h"
#include "kit/items.h"

namespace kv {
namespace {

bool is_lure(const ItemData& item) {
    constexpr int LURE = 16;
    return item.etc_type == LURE;
}
bool is_charge(const ItemData& item) {
    constexpr int FIRST = 6535, LAST = 6540;
    return FIRST <= item.id && item.id <= LAST;
}

struct Group {
    const char* title;
    bool (*holds)(const ItemData& item);
};
// The groups appear in this order. The tests run separately for each group, so an item that passed
// two of them would be listed twice.
constexpr Group GROUPS[]{
    {"Удочки", is_rod}, {"Наживка (в левую руку)", is_lure}, {"Рыболовные заряды", is_charge}};

}  // namespace

bool is_rod(const ItemData& item) {
    constexpr int ROD = 10;
    return item.weapon_type == ROD && item.type == "weapon";
}

FishingGear::FishingGear(Task cast) : GameWindow("Рыбалка - снаряжение") {
    set_min_size({660, 540});
    // list_ is made by its member initialiser before this body runs, so the button's row comes
    // after the list.
    body.make<Row>(8, Align::centre).make<PushButton>("Забросить", std::move(cast), Vec2(240, 60));
}

void FishingGear::renew() {
    list_.clear();
    auto& data = service<GameData>();
    for (const auto& [title, holds] : GROUPS) {
        bool any = false;
        for (const auto& [obj, item] : inventory(*this)) {
            if (!holds(data.item(item.id))) continue;
            // The title is made with the first match, so a group without items leaves no title
            // behind.
            if (!std::exchange(any, true)) list_.rows.make<Label>(title, 19, GOLD);
            add_row(item);
        }
    }
    if (list_.rows.children().empty())
        list_.rows.make<Paragraph>(
            "Нет удочки и наживки. Купите их у рыбака (Fisherman) в городе; умения "
            "Fishing / Pumping / Reeling выучите у него же.",
            18, DIM);
}

void FishingGear::add_row(const ItemRecord& item) {
    auto& row = list_.rows.make<ItemRow>(ItemRow::Line{item.id, item.enchant},
                                         [this, obj = item.obj] { service<Bag>().use(obj); });
    // A single item shows no count: three equipped ones give "x3", two spaces and the word for
    // equipped, a lone one just the word.
    std::string state = item.count > 1 ? "x" + group_digits(item.count) : "";
    if (item.equipped) state += (state.empty() ? "" : "  ") + service<I18n>().t("надето");
    row.content.make<Label>(as_is(state), 18, item.equipped ? GOOD : DIM);
}

}  // namespace kv
