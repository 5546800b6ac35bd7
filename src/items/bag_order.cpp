/*
 * Picks the items of the bag that belong to one tab and puts them in the chosen order. sorted_bag
 * leaves out what is worn, filters the rest by belongs, then sorts by a tuple key built once for
 * each item. It returns pointers to the records in the inventory passed in, so they must not
 * outlive those records.
 */
#include "items/bag_order.h"

#include <algorithm>
#include <tuple>

#include "core/game_data.h"
#include "engine/base/fill.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"

namespace kv {
namespace {

enum Type2 : std::uint16_t { WEAPON, ARMOUR, ACCESSORY, QUEST, CURRENCY, OTHER };

int type_rank(int type2) {
    constexpr int RANKS[]{1, 2, 3, 5, 0, 4};  // money first, weapons, ...
    return type2 < static_cast<int>(std::size(RANKS)) ? RANKS[type2] : RANKS[OTHER];
}

}  // namespace

int grade_rank(std::string_view grade) {
    constexpr std::string_view GRADES = "dcbas";
    // The length is checked first, so that an empty or longer text gives 0.
    const std::size_t at = grade.size() == 1 ? GRADES.find(grade[0]) : GRADES.npos;
    return at == GRADES.npos ? 0 : static_cast<int>(at) + 1;
}

bool belongs(const ItemRecord& item, BagTab tab) {
    switch (tab) {
        case BagTab::gear:
            return item.type2 <= ACCESSORY;
        case BagTab::supplies:
            return item.type2 >= CURRENCY && item.body == 0;
        case BagTab::quest:
            return item.type2 == QUEST;
        default:
            return true;
    }
}

std::vector<const ItemRecord*> sorted_bag(const Node& from, const Items& items, BagTab tab,
                                          BagOrder order) {
    std::vector<const ItemRecord*> chosen;
    for (const auto& [obj, item] : items)
        if (!item.equipped && belongs(item, tab)) chosen.push_back(&item);
    if (order == BagOrder::as_it_came) return chosen;

    struct Keyed {
        std::tuple<int, int, std::string, int, std::int32_t> key;
        const ItemRecord* item;
    };
    std::vector<Keyed> keyed;
    for (const ItemRecord* item : chosen) {
        const ItemData data = from.service<GameData>().item(item->id);
        const std::string name = data.name.empty() ? fill("#%d", item->id) : data.name;
        // Negated, so that better grades come first: "s" gives -5, "d" gives -1, and an item
        // without a grade gives 0 and comes last.
        int first = type_rank(item->type2), second = -grade_rank(text::lower(data.grade));
        if (order == BagOrder::grade) std::swap(first, second);
        if (order == BagOrder::name) first = second = 0;
        // Of items with the same name the more enchanted comes first, +5 as -5 before +3 as -3.
        // The object id settles what is still equal, so the order does not jump between two calls.
        keyed.push_back({{first, second, text::lower(name), -item->enchant, item->obj}, item});
    }
    std::ranges::sort(keyed, {}, &Keyed::key);
    std::ranges::transform(keyed, chosen.begin(), &Keyed::item);
    return chosen;
}

}  // namespace kv
