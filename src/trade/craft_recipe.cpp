/*
 * Reads a recipe from the game data, compares its materials with the player's inventory and builds
 * the interface rows that show it. craft_recipe makes the struct that the other functions take.
 * The inventory is counted anew in each call, so results hold only for the moment and must be
 * asked for again when the bag changes.
 */
#include "trade/craft_recipe.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/ui/label.h"
#include "kit/item_info.h"
#include "kit/items.h"

namespace kv {

CraftRecipe craft_recipe(const Node& from, std::int32_t recipe) {
    // These are the column positions in a table entry, so their order must match the data.
    enum Place : std::size_t { SCROLL, PRODUCT, COUNT, MANA, CHANCE, BOOK, LEVEL, MATERIALS };
    const Value& entry = from.service<GameData>().entry("recipes", recipe);
    // An entry needs at least the six columns from SCROLL to BOOK. A shorter one gives a recipe
    // whose known is false.
    if (entry.list().size() <= BOOK) return {};
    const auto number = [&entry](Place place) {
        return saturated<std::int32_t>(entry[place].as_int());
    };
    // The values follow the order of the struct's fields, where level comes before book; in the
    // table it is the other way round.
    CraftRecipe found{true,         number(SCROLL), number(PRODUCT), number(COUNT),
                      number(MANA), number(CHANCE), number(LEVEL),   number(BOOK)};
    for (const Value& material : entry[MATERIALS].list())
        found.materials.push_back(
            {saturated<std::int32_t>(material[std::size_t{0}].as_int()), material[1].as_int()});
    return found;
}

std::int64_t most_crafts(const Node& from, const CraftRecipe& recipe) {
    constexpr std::int64_t MOST = 9999;
    // Without materials nothing below would lower the limit, and an unknown recipe would seem
    // possible 9999 times.
    if (recipe.materials.empty()) return 0;
    std::int64_t most = MOST;
    // The scarcest material decides, rounded down: 17 of 5 needed and 5 of 2 needed allow 3 and 2,
    // so 2. A count of 0 sets no limit and must not reach the division.
    for (const auto& [item, count] : recipe.materials)
        if (count > 0) most = std::min(most, count_owned(inventory(from), item) / count);
    return most;
}

bool has_materials(const Node& from, const CraftRecipe& recipe) {
    // all_of is true for an empty list, so known has to be tested as well.
    return recipe.known && std::ranges::all_of(recipe.materials, [&from](const auto& material) {
               return count_owned(inventory(from), material.item) >= material.count;
           });
}

std::string missing_materials(const Node& from, const CraftRecipe& recipe) {
    std::string missing;
    for (const auto& [item, count] : recipe.materials) {
        const std::int64_t have = count_owned(inventory(from), item);
        if (have >= count) continue;
        // The first gap opens with a colon and further ones follow after commas, as in ": Iron (3
        // / 10), Coal (0 / 2)". With no gap the bare sentence remains.
        missing += (missing.empty() ? ": " : ", ") + item_name(from, item) + " (" +
                   group_digits(have) + " / " + group_digits(count) + ")";
    }
    return from.service<I18n>().t("Не хватает материалов") + missing;
}

void add_product(Node& list, const CraftRecipe& recipe, Phrase note) {
    // The callback is used after this function has returned, so it holds the id by value and not
    // the recipe.
    const auto tell = [&list, id = recipe.shown_item()] { show_item_info(list, id); };
    Row& head = list.make<ListRow>(tell, 76.0f).content;
    head.make<IconSlot>(list.service<GameData>().item_icon(recipe.shown_item()), 64.0f);
    auto& texts = expand(head.make<Column>(0, Align::centre));
    std::string name = item_name(list, recipe.shown_item());
    if (recipe.count > 1) name += " x" + group_digits(recipe.count);
    texts.make<Label>(as_is(std::move(name)), 22, GOLD).set_ellipsis(true);
    texts.make<Label>(std::move(note), 16, DIM).set_ellipsis(true);
}

void add_materials(Node& list, const CraftRecipe& recipe) {
    list.make<Label>("Материалы", 20, GOLD);
    if (recipe.materials.empty()) list.make<Label>("нет данных", 18, DIM);
    for (const auto& [item, count] : recipe.materials) {
        // Exactly enough counts as enough, as in has_materials: 5 / 5 is GOOD, 4 / 5 is BAD.
        const std::int64_t have = count_owned(inventory(list), item);
        auto& row = list.make<ItemRow>(ItemRow::Line{.id = item});
        row.content.make<Label>(as_is(group_digits(have) + " / " + group_digits(count)), 18,
                                have < count ? BAD : GOOD);
    }
}

}  // namespace kv
