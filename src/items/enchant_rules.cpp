/*
 * Decides whether a scroll may be offered for an item. The bundled table comes first: if it lists
 * the scroll, the item's kind must equal the scroll's text exactly, and that settles it. Only for
 * other scrolls are the built-in rules tried, and one that allows the item is enough.
 */
#include "items/enchant_rules.h"

#include <algorithm>
#include <array>
#include <span>
#include <string>

#include "core/tables.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"

namespace kv {
namespace {

// Where items are worn, as `ItemRecord::body` has it.
constexpr std::uint32_t WEAPONS[]{0x80, 0x4000}, UNDERWEAR[]{0x1}, BELTS[]{0x1000'0000},
    BRACELETS[]{0x10'0000, 0x20'0000}, BROOCHES[]{0x2000'0000},
    ARMOUR[]{0x40, 0x100, 0x200, 0x400, 0x800, 0x1000, 0x2000, 0x8000,
             0x2,  0x4,   0x6,   0x8,   0x10,  0x20,   0x30};  // and jewels, one or a pair

// For scrolls that the package's file does not know.
struct Rule {
    // Rules with fewer scrolls are filled up with zeros. They match nothing, because can_enchant
    // turns away a scroll of 0 before it looks at the rules.
    std::array<std::int32_t, 3> scrolls;
    std::string_view grade;
    std::span<const std::uint32_t> places;
    int limit;              // no scroll leads beyond it
    std::int32_t item = 0;  // the only one; 0: any
};
constexpr Rule RULES[]{
    {{729, 731, 6569}, "a", WEAPONS, 18}, {{730, 732, 6570}, "a", ARMOUR, 14},
    {{947, 949, 6571}, "b", WEAPONS, 18}, {{948, 950, 6572}, "b", ARMOUR, 14},
    {{951, 953, 6573}, "c", WEAPONS, 18}, {{952, 954, 6574}, "c", ARMOUR, 14},
    {{955, 957, 6575}, "d", WEAPONS, 18}, {{956, 958, 6576}, "d", ARMOUR, 14},
    {{959, 961, 6577}, "s", WEAPONS, 18}, {{960, 962, 6578}, "s", ARMOUR, 14},
    {{9971, 9974}, "d", BROOCHES, 12},    {{9972, 9975}, "d", BELTS, 12},
    {{9976}, "d", BRACELETS, 12},         {{9973, 9977}, "d", UNDERWEAR, 10, 12120},
    {{9978}, "d", ARMOUR, 12, 9525}};

// `kind` as in "armor_d".
bool allows(const Rule& rule, const ItemRecord& item, const std::string& kind) {
    // "armor_d" gives "armor" and "d", and the second word is the grade. A kind without a second
    // word fits no rule.
    const auto words = text::split(kind, "_");
    // The limit itself is excluded: with 18, an item at +17 still fits and one at +18 does not.
    return words.size() > 1 && words[1] == rule.grade &&
           std::ranges::count(rule.places, item.body) > 0 && item.enchant < rule.limit &&
           (rule.item == 0 || rule.item == item.id);
}

}  // namespace

bool can_enchant(const Node& from, std::int32_t scroll, const ItemRecord& item) {
    if (scroll <= 0 || item.id <= 0 || item.count <= 0) return false;
    const auto table = from.service<Tables>().whole("app:/bundle/enchant_746.txt");
    const std::string kind = (*table)["equipment"][std::to_string(item.id)].as_text();
    const Value& wanted = (*table)["scrolls"][std::to_string(scroll)];
    if (!wanted.is_null()) return kind == wanted.as_text();
    return std::ranges::any_of(RULES, [&](const Rule& rule) {
        return std::ranges::count(rule.scrolls, scroll) > 0 && allows(rule, item, kind);
    });
}

}  // namespace kv
