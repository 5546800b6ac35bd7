/*
 * Sorts equipped items into the places of the body by their `body` value. `worn_by_place` goes
 * over the items once, and puts aside what it can't settle before it has seen them all: rings and
 * earrings whose side is unknown, and places that an item covers besides its own. These follow in
 * two later passes, so the result for them doesn't hinge on a covering item coming before or after
 * the one it might hide.
 */
#include "items/worn_places.h"

#include <algorithm>
#include <optional>

namespace kv {
namespace {

// Indexed by the value of `BodyPlace`, so the rows must keep the order of that enum. The assertion
// below checks only their number.
constexpr PlaceForm FORMS[]{
    {"hair", {0, 0}, "Аксессуар"},        {"head", {100, 0}, "Голова"},
    {"hair2", {200, 0}, "Аксессуар 2"},   {"gloves", {0, 70}, "Перчатки"},
    {"chest", {100, 70}, "Верх"},         {"feet", {200, 70}, "Обувь"},
    {"back", {0, 140}, "Плащ"},           {"legs", {100, 140}, "Низ"},
    {"belt", {200, 140}, "Пояс"},         {"rhand", {50, 210}, "Оружие"},
    {"lhand", {150, 210}, "Щит"},         {"lear", {0, 280}, "Серьга"},
    {"rear", {100, 280}, "Серьга"},       {"under", {200, 280}, "Бельё"},
    {"lfinger", {0, 350}, "Кольцо"},      {"rfinger", {100, 350}, "Кольцо"},
    {"neck", {200, 350}, "Ожерелье"},     {"brooch", {0, 476}, "Брошь"},
    {"rbracelet", {100, 476}, "Браслет"}, {"lbracelet", {200, 476}, "Фамильяр"},
};
static_assert(std::size(FORMS) == static_cast<std::size_t>(BodyPlace::COUNT));

// Where the bits of `ItemRecord::body` put an item, and what it covers there.
struct Cut {
    std::uint32_t body;
    BodyPlace place;
    std::vector<BodyPlace> covers = {};
};
// Compares the whole value, not single bits: 0x8000 is a row of its own. Null for a value that has
// no row.
const Cut* cut_of(std::uint32_t body) {
    using enum BodyPlace;
    // Static, because callers get a pointer into it.
    static const Cut CUTS[]{{0x1, under},
                            {0x8, neck},
                            {0x40, head},
                            {0x80, rhand},
                            {0x100, lhand},
                            {0x200, gloves},
                            {0x400, chest},
                            {0x800, legs},
                            {0x1000, feet},
                            {0x2000, back},
                            {0x4000, rhand, {lhand}},
                            {0x8000, chest, {legs}},
                            {0x10000, hair},
                            {0x20000, chest, {head, gloves, legs, feet}},
                            {0x40000, hair2},
                            {0x80000, hair, {hair2}},
                            {0x100000, rbracelet},
                            {0x200000, lbracelet},
                            {0x10000000, belt},
                            {0x20000000, brooch}};
    const auto* found = std::ranges::find(CUTS, body, &Cut::body);
    return found == std::end(CUTS) ? nullptr : found;
}

constexpr std::uint32_t DECO[]{0x80000000, 0x400000, 0x40000000};

// Ears and fingers, of which people have two.
struct Pair {
    // The values for one side, the other side, and both: 0x2 | 0x4 = 0x6. Any of them means only
    // "an earring" here; the side comes from the paperdoll.
    std::uint32_t bodies[3];
    BodyPlace right, left;
    std::size_t right_entry;  // of the paperdoll; the left one follows
};
constexpr Pair PAIRS[]{{{0x2, 0x4, 0x6}, BodyPlace::rear, BodyPlace::lear, 1},
                       {{0x10, 0x20, 0x30}, BodyPlace::rfinger, BodyPlace::lfinger, 4}};

}  // namespace

const PlaceForm& form(BodyPlace place) { return FORMS[static_cast<std::size_t>(place)]; }

// The result points to the records in `items`, so it has to be built anew once those change.
WornItemsByPlace worn_by_place(const Items& items, const std::array<std::int32_t, 17>& paperdoll) {
    WornItemsByPlace worn;
    const auto at = [&](BodyPlace place) -> Worn& {
        return worn.places[static_cast<std::size_t>(place)];
    };
    // Pairs whose side the paperdoll doesn't tell, and the places that items cover.
    std::vector<std::pair<const Pair*, const ItemRecord*>> waiting;
    std::vector<std::pair<BodyPlace, const ItemRecord*>> covered;
    for (const auto& [obj, item] : items) {
        if (!item.equipped) continue;
        const auto* pair = std::ranges::find_if(
            PAIRS, [&](const Pair& p) { return std::ranges::count(p.bodies, item.body) > 0; });
        if (pair != std::end(PAIRS)) {
            // For earrings entry 1 is the right ear and 2 the left; for rings it is 4 and 5. With
            // a paperdoll of zeros neither matches a real object, and the item waits.
            if (paperdoll[pair->right_entry] == obj)
                at(pair->right).item = &item;
            else if (paperdoll[pair->right_entry + 1] == obj)
                at(pair->left).item = &item;
            else
                waiting.emplace_back(pair, &item);
        } else if (std::ranges::count(DECO, item.body)) {
            worn.deco.push_back(&item);
        } else if (const Cut* cut = cut_of(item.body)) {
            // An equipped item whose value is in none of the tables is left out of the result.
            at(cut->place).item = &item;
            for (const BodyPlace place : cut->covers) covered.emplace_back(place, &item);
        }
    }
    // Runs after all known sides are filled, so that a waiting ring can't take a place that
    // belongs to another. The right side is tried first, then the left; if both are taken, the
    // item isn't shown.
    for (const auto& [pair, item] : waiting)
        for (const BodyPlace place : {pair->right, pair->left})
            if (!at(place).item) {
                at(place).item = item;
                break;
            }
    // A real item keeps its place. A bow (0x4000) thus appears in `rhand`, and in `lhand` as
    // covered, unless something is worn there. Where two items cover one place, the later one
    // stays.
    for (const auto& [place, item] : covered)
        if (!at(place).item || at(place).covered) at(place) = {item, true};
    return worn;
}

}  // namespace kv
