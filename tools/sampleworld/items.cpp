/*
 * Makes the tables of items, recipes and symbols out of numbers alone, without chance, so that
 * each call gives the same world. item() looks for a number in NAMED, then in ROWS, and leaves the
 * others to traits(), which splits it into kind, name, origin and make. sort_of() sets the same
 * numbers apart, and weights, stats and merits rest on it. recipes() asks sort_of() for numbers of
 * the kinds it needs, while a recipe's name is read from the finished table; so recipes() must not
 * ask for names, or each would need the other first.
 */
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <map>

#include "engine/base/fill.h"
#include "engine/base/text.h"
#include "sampleworld/item_kinds.h"
#include "sampleworld/tables.h"
#include "sampleworld/words.h"

namespace kv::sample {
namespace {

// Things whose kind somebody relies on; the rest of them is common.
const std::map<int, const char*> FIXED_KINDS = [] {
    // Kinds are kept by name and looked up on use, because KINDS is built in another file, perhaps
    // later than this map.
    const std::pair<const char*, std::vector<int>> BY_KIND[]{
        {"sword", {2, 6, 6364, 6369}},
        {"greatsword", {81}},
        {"dagger", {6367}},
        {"mace", {6365}},
        {"staff", {6366, 6579}},
        {"fists", {6368}},
        {"spear", {151}},
        {"duals", {5706, 6580}},
        {"bow", {7575}},
        {"rod", {6529}},
        {"shield", {110, 6377, 14000, 14003, 14005, 14006, 14007}},
        {"chest", {23,   356,  358,  365,  374,  425,  1146,  2381,  2382,  2384, 2400,
                   2406, 6373, 6379, 6383, 6408, 9430, 30100, 30102, 30140, 30142}},
        {"legs", {359, 388, 461, 1147, 2383, 2389, 6374, 6380}},
        {"gloves", {2394, 5722, 5765, 5766, 6375, 6381, 6385}},
        {"boots", {2395, 5738, 5772, 5773, 6376, 6382, 6386}},
        {"cloak", {52, 614, 621}},
        {"helmet", {7836}},
        {"earring", {118, 858}},
        {"ring", {889}},
        {"recipe", {1666}}};
    // The map sorts by number, and traits() takes name and origin from the place in it. A number
    // added here thus changes the names of the fixed ones after it and of all WEAPONS.
    std::map<int, const char*> kinds;
    for (const auto& [kind, items] : BY_KIND)
        for (const int item : items) kinds[item] = kind;
    return kinds;
}();

// Their names follow those of the others.
const std::map<int, const char*> WEAPONS{{214, "staff"},   {6370, "spear"},       {6371, "fists"},
                                         {6372, "sword"},  {6611, "greatsword"},  {6616, "mace"},
                                         {13054, "duals"}, {13055, "greatsword"}, {13059, "sword"},
                                         {13063, "staff"}, {13067, "bow"},        {13083, "spear"},
                                         {13092, "sword"}, {13095, "greatsword"}};

// The icon must be one of KINDS: the result of the search is used without a check.
const Kind& kind_of(std::string_view icon) { return *std::ranges::find(KINDS, icon, &Kind::icon); }

// The index is the grade. icon_of() also finds the letter of a gemstone here, so these stay in
// lower case.
constexpr std::array GRADES{"none", "d", "c", "b", "a", "s", "s80", "s84"};

// Tell things of the same name apart.
constexpr std::array MAKES{Words{"", ""}, Words{"старой работы", "(old make)"},
                           Words{"второй ковки", "(second forging)"},
                           Words{"с зарубками", "(notched)"}, Words{"простой работы", "(plain)"}};
constexpr Words FESTIVE{"для праздников", "(for feasts)"};  // costumes

// Adds three fifths of the lowest value for each grade, rounded down: 10 becomes 40 at grade 5,
// and 11 becomes 17 at grade 1. Speed and values up to 1 stay the same in all grades.
int grown(std::string_view stat, int lowest, int grade) {
    return stat != "speed" && lowest > 1 ? lowest + lowest * grade * 3 / 5 : lowest;
}

// "great_blade_2.png" for a "Great Blade" of the second grade.
std::string icon_of(std::string_view name, int grade) {
    // The number is added even when it is 0, so that icon() cuts off just this and no part of the
    // name.
    std::string drawing = text::lower(name);
    for (const char* gap : {" ", "-"}) drawing = text::replace(drawing, gap, "_");
    return fmt::format("{}_{}.png", text::replace(drawing, "'", ""), grade);
}

// "gemstone_2.png" for a "Gemstone: C".
std::string icon_of(std::string_view name) {
    // Without ": " the last word is the whole name, which is no grade, so "Wolf Collar" gives
    // "wolf_collar_0.png".
    const auto words = text::split(name, ": ");
    const auto grade = std::ranges::find(GRADES, text::lower(words.back()));
    return icon_of(words.front(),
                   grade == GRADES.end() ? 0 : static_cast<int>(grade - GRADES.begin()));
}

Value::Map record(const Kind& kind, const std::string& name, const std::string& icon,
                  const std::string& make, int grade, const std::string& story) {
    Value::Map stats;
    // stat_of() uses grown() as well, which keeps the record and the reckoning of merits equal.
    for (const auto& [stat, lowest] : kind.stats) stats.set(stat, grown(stat, lowest, grade));
    Value::Map item{{"name", name},
                    {"add_name", make},
                    {"icon", icon},
                    {"type", kind.type},
                    {"grade", GRADES[static_cast<std::size_t>(grade)]},
                    {"slot", kind.slot},
                    {"weight", kind.weight},
                    {"desc", story}};
    // Types of 0 and an empty list of stats are left out of the record rather than written as
    // such.
    if (kind.weapon_type > 0) item.set("wtype", kind.weapon_type);
    if (kind.etc_type > 0) item.set("etype", kind.etc_type);
    if (!stats.empty()) item.set("st", std::move(stats));
    return item;
}

// The number of an item decides everything about it: each kind takes its turn, then come other
// names, other origins and other makes.
struct Traits {
    Sort sort;
    std::size_t origin, make;
};
Traits traits(int id) {
    auto left = static_cast<std::size_t>(id);
    // Takes the lowest digit off the number, in a base that changes with each call: from 29,
    // next(8) gives 5 and leaves 3. The calls below must keep their order, or nearly all items
    // would change.
    const auto next = [&](std::size_t count) {
        const std::size_t now = left % count;
        left /= count;
        return now;
    };
    const Kind* kind = &KINDS[next(KINDS.size())];
    std::size_t name = next(kind->names.size());
    std::size_t origin = next(ORIGINS.size());
    std::size_t make = next(MAKES.size());
    const auto fix = [&](const std::map<int, const char*>& kinds, std::size_t before) {
        const auto fixed = kinds.find(id);
        if (fixed == kinds.end()) return;
        kind = &kind_of(fixed->second);
        // The place among the fixed numbers stands in for the digits. 23 is the third after 2 and
        // 6, so its rank is 2: name 2, origin 0. With eight names to a kind, rank 8 starts again
        // at name 0 with origin 1. Counting on from FIXED_KINDS for WEAPONS keeps the two from
        // getting the same pairs.
        const auto rank = before + static_cast<std::size_t>(std::distance(kinds.begin(), fixed));
        name = rank % kind->names.size();
        origin = rank / kind->names.size();
        make = MAKES.size() - 1;
    };
    fix(FIXED_KINDS, 0);
    fix(WEAPONS, FIXED_KINDS.size());
    // So that what lies side by side in a shop doesn't come from one place. Armour belongs
    // together.
    if (kind->type != "armor") origin = (origin + name) % ORIGINS.size();
    const bool worn = kind->type != "etc";
    // For numbers that aren't fixed, the name is turn % 8. Adding turn / 8 moves the grade on
    // after each round of names, or a name would have one grade for ever: turn 0 is name 0 of
    // grade 0, turn 8 is name 0 of grade 1.
    const std::size_t turn = static_cast<std::size_t>(id) / KINDS.size(),
                      grade = worn ? (turn + turn / kind->names.size()) % GRADES.size() : 0;
    return {{kind, name, static_cast<int>(grade)}, origin, make};
}

// What a recipe makes; 0: nothing.
int product_of(int recipe) {
    // Kept after the first call, as recipes() works out the whole table each time.
    static const auto PRODUCTS = [] {
        std::map<int, int> products;
        for (const auto& [number, entry] : recipes())
            products[static_cast<int>(entry[0].as_int())] = static_cast<int>(entry[1].as_int());
        return products;
    }();
    const auto product = PRODUCTS.find(recipe);
    return product == PRODUCTS.end() ? 0 : product->second;
}

// A recipe is called after what it makes, by the same rules and in the same tongue, so the two
// names agree. One that makes nothing has a name like any other thing.
std::string name_of(int id, Tongue tongue) {
    const Traits of = traits(id);
    const Kind& kind = *of.sort.kind;
    const int product = kind.icon == "recipe" ? product_of(id) : 0;
    return product ? kind.names[0].in(tongue) + ": " + name_of(product, tongue)
                   : whole_name(kind.names[of.sort.name], ORIGINS[of.origin], tongue);
}

Value::Map common_item(int id, Tongue tongue) {
    const Traits of = traits(id);
    const Kind& kind = *of.sort.kind;
    // What nobody wears has the colour of its origin.
    const int colour =
        kind.type == "etc" ? static_cast<int>(of.origin % GRADES.size()) : of.sort.grade;
    // The picture goes by the English name in every tongue. Numbers above LAST_ITEM are costumes,
    // whose make is replaced. Five numbers in a row share the index of a story: 10 to 14 have 2.
    return record(kind, name_of(id, tongue), icon_of(kind.names[of.sort.name].english, colour),
                  (id > LAST_ITEM ? FESTIVE : MAKES[of.make]).in(tongue), of.sort.grade,
                  kind.stories[static_cast<std::size_t>(id / 5 % 3)].in(tongue));
}

Value::Map simple_item(int id, const std::string& name, const std::string& icon, int etc_type,
                       const std::string& story) {
    return {{"name", name},
            {"add_name", ""},
            {"icon", icon},
            {"type", "etc"},
            {"grade", "none"},
            {"slot", 0},
            {"weight", weight_of(id)},
            {"desc", story},
            {"etype", etc_type}};
}

// What a potion does, before its story.
std::string effect(int id, Tongue tongue) {
    constexpr Words HEALTH{"Возвращает %d здоровья. ", "Restores %d health. "},
        MANA{"Возвращает %d маны. ", "Restores %d mana. "},
        SPIRIT{"Возвращает %d боевого духа. ", "Restores %d battle spirit. "};
    const auto* potion = std::ranges::find(POTIONS, id, &Potion::item);
    if (potion == std::end(POTIONS)) return "";
    // The first of health and mana above 0 is told; a potion with neither is taken to give spirit.
    return potion->health > 0 ? fill(HEALTH.in(tongue), potion->health)
           : potion->mana > 0 ? fill(MANA.in(tongue), potion->mana)
                              : fill(SPIRIT.in(tongue), potion->spirit);
}

Value::Map item(int id, Tongue tongue) {
    // NAMED goes before ROWS, so a thing inside a row can still have a name of its own.
    for (const NamedItem& named : NAMED)
        if (named.id == id)
            return simple_item(id, named.name.in(tongue), icon_of(named.name.english), 0,
                               effect(id, tongue) + named.story.in(tongue));
    for (const Row& row : ROWS) {
        if (id < row.first || row.last < id) continue;
        constexpr int COLOURS = 6;
        // Colours run from 1 to 6 and start again: with three things to a colour, places 0 to 2
        // have 1, places 15 to 17 have 6, and place 18 has 1. of_a_colour must not be 0.
        const int place = id - row.first, colour = place / row.of_a_colour % COLOURS + 1;
        return simple_item(id, fill(row.name.in(tongue), place + 1),
                           fmt::format("{}_{}.png", row.drawing, colour), row.etc_type,
                           row.story.in(tongue));
    }
    return common_item(id, tongue);
}

}  // namespace

Sort sort_of(int id) {
    // Must cover the same numbers as item(), or a thing would be weighed and priced as something
    // other than its record shows.
    const bool named = std::ranges::find(NAMED, id, &NamedItem::id) != NAMED.end();
    const bool in_row = std::ranges::any_of(
        ROWS, [&](const Row& row) { return row.first <= id && id <= row.last; });
    return named || in_row ? Sort{} : traits(id).sort;
}

int weight_of(int id) {
    constexpr int MONEY = 57, TRIFLE = 2;
    const Kind* kind = sort_of(id).kind;
    return kind ? kind->weight : id == MONEY ? 0 : TRIFLE;
}

int stat_of(int id, std::string_view stat) {
    // Numbers below 1 stop here: traits() would turn a negative one into a huge unsigned number.
    const auto [kind, name, grade] = id > 0 ? sort_of(id) : Sort();
    if (!kind) return 0;
    for (const auto& [own, lowest] : kind->stats)
        if (own == stat) return grown(stat, lowest, grade);
    return 0;
}

int merit_of(int id) {
    int merit = 0;
    for (const char* stat : {"patt", "pdef", "mdef", "shield_pdef"}) merit += stat_of(id, stat);
    // Stats have grown with the grade already, so merit rises faster than they do: an attack of 10
    // at the lowest grade is 40 at grade 5, and its merit 40 * 6 = 240.
    return merit * (1 + sort_of(id).grade);
}

Value::Map items(Tongue tongue) {
    Value::Map table;
    for (int id = 1; id <= LAST_ITEM; ++id) table.set(std::to_string(id), item(id, tongue));
    for (const int id : COSTUMES) table.set(std::to_string(id), item(id, tongue));
    return table;
}

// By its number: scroll, product, how many, mana, chance, book, level, materials.
Value::Map recipes() {
    constexpr int RECIPES = 200;
    const auto place = [](const char* kind) {
        return static_cast<int>(&kind_of(kind) - KINDS.data());
    };
    const int material = place("material"), recipe = place("recipe");
    const int materials_of_a_level = static_cast<int>(kind_of("material").names.size());
    // Numbers that mean something else are left out.
    const auto of_kind = [](int kind, int turn) {
        const int kinds = static_cast<int>(KINDS.size());
        // Any number that leaves the remainder "kind" has that kind, unless it is fixed, named or
        // in a row. Then the step of kinds * RECIPES keeps the remainder and jumps beyond the
        // turns of all recipes, so that it doesn't take the number of another one.
        int number = kind + kinds * (turn + 1);
        while (sort_of(number).kind != &KINDS[static_cast<std::size_t>(kind)])
            number += kinds * RECIPES;
        return number;
    };
    constexpr int MERIT = 4;  // that a piece of material adds
    Value::Map table;
    for (int id = 1; id <= RECIPES; ++id) {
        Value::List materials;
        const int level = id / 25;  // each has materials of its own
        // Products are taken from the kinds that stand before "material" in KINDS, so that must
        // not be the first.
        const int product = of_kind(id % material, id), count = id % 10 == 0 ? 10 : 1,
                  chance = id % 4 == 0 ? 60 : 100, kinds = 3 + id % 3;
        // The price in materials follows what comes out on average. For merit 240, one piece, a
        // chance of 60 and three materials: 240 * 60 / 100 = 144, 144 / 12 = 12, and 1 more makes
        // 13 of each. That 1 also keeps a product without merit from being free.
        const int pieces = merit_of(product) * count * chance / 100 / (MERIT * kinds) + 1;
        for (int i = 0; i < kinds; ++i) {
            // Steps of 3 around eight names don't meet again within the five materials a recipe
            // has at most: 10 takes 2, 5, 0 and 3.
            const int which = (id + 3 * i) % materials_of_a_level;
            materials.push_back(
                Value::List{of_kind(material, level * materials_of_a_level + which - 1), pieces});
        }
        // product_of() reads the first two places of this list, so scroll and product must stay
        // there.
        table.set(std::to_string(id), Value::List{of_kind(recipe, id), product, count, 30 + id,
                                                  chance, id % 2, level + 1, std::move(materials)});
    }
    return table;
}

// Symbols give with one hand and take with the other.
Value::Map henna() {
    constexpr std::array POWERS{"int", "str", "con", "men", "dex", "wit"};
    Value::Map table;
    for (int id = 1; id <= DYES; ++id) {
        const auto pair = static_cast<std::size_t>(id);
        Value::Map symbol{{"dye", FIRST_DYE + id - 1}};
        // All six are written first, so that each record has every power, even those it leaves
        // alone.
        for (const char* power : POWERS) symbol.set(power, 0);
        symbol.set(POWERS[pair % 6], id / 60 + 1);
        // The distance from the power that rises is 1 to 5, so the two are never the same. 8
        // raises "con" by 1 and, two further on, lowers "dex" by 2. Pairs repeat after 30 symbols;
        // from 60 on the amounts are 2 and 3.
        symbol.set(POWERS[(pair + 1 + pair / 6 % 5) % 6], -(id / 60 + 2));
        table.set(std::to_string(id), std::move(symbol));
    }
    return table;
}

}  // namespace kv::sample
