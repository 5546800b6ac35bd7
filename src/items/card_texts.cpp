/*
 * Builds the two texts of an item's card: one line of short facts, and a longer story in several
 * lines. Both collect their pieces in a vector and join them at the end, so a piece that is
 * missing leaves no separator behind.
 */
#include "items/card_texts.h"

#include <fmt/ranges.h>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/augments.h"
#include "kit/item_texts.h"
#include "kit/social.h"
#include "kit/widgets.h"

namespace kv {

std::string card_facts(const Node& from, const ItemRecord& item) {
    constexpr int LAST_EQUIPMENT = 2;  // of `ItemRecord::type2`
    const auto& i18n = from.service<I18n>();
    const std::string grade = item_grade(from, item.id), kind = item_kind(from, item.id);
    const int weight = from.service<GameData>().item(item.id).weight;
    std::vector<std::string> facts;
    if (item.count > 1) facts.push_back(i18n.t("Количество: %s", group_digits(item.count)));
    if (item.type2 <= LAST_EQUIPMENT && !grade.empty()) facts.push_back(i18n.t("Грейд: %s", grade));
    if (!kind.empty()) facts.push_back(kind);
    if (weight > 0) facts.push_back(i18n.t("Вес: %d", weight));
    if (item.equipped) facts.push_back(i18n.t("надето"));
    return fmt::format("{}", fmt::join(facts, "   "));
}

std::string card_story(const Node& from, const ItemRecord& item) {
    std::vector<std::string> lines{item_story(from, item.id), item_stats(from, item.id)};
    // An item without a story or stats would otherwise leave a blank line. This comes before the
    // augmentation is added, whose lines are kept as they come.
    std::erase(lines, "");
    if (is_augmented(item)) {
        lines.push_back(from.service<I18n>().t("Аугментация:"));
        std::ranges::move(augment_lines(from, item), std::back_inserter(lines));
    }
    // Only a GM sees the ids.
    if (is_gm(from)) lines.push_back(fmt::format("ID {}   obj {}", item.id, item.obj));
    return fmt::format("{}", fmt::join(lines, "\n"));
}

}  // namespace kv
