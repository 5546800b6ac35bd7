/*
 * Decides from an item's record and the game data what can enter an augmentation, and turns the
 * two option numbers of a result into text. The functions keep no state; `from` is there to reach
 * the services.
 */
#include "items/augment_rules.h"

#include <algorithm>

#include "core/game_data.h"
#include "engine/base/tree.h"
#include "kit/augments.h"

namespace kv {

bool can_augment(const Node& from, const ItemRecord& item) {
    constexpr int WEAPON = 0;
    constexpr std::string_view GRADES[]{"c", "b", "a", "s", "s80", "s84"};
    return item.type2 == WEAPON && item.body != 0 && !is_augmented(item) &&
           std::ranges::count(GRADES, from.service<GameData>().item(item.id).grade) > 0;
}

bool is_life_stone(const Node& from, const ItemRecord& item) {
    constexpr std::int32_t FIRST = 8723, LAST = 8762;
    // The range answers without the game data. Kinds outside it count by their name, with upper
    // and lower case as written here.
    if (FIRST <= item.id && item.id <= LAST) return true;
    const std::string name = from.service<GameData>().item(item.id).name;
    return name.find("LS:") != std::string::npos || name.find("Life Stone") != std::string::npos;
}

std::string options_summary(const Node& from, const AugmentOptions& options) {
    std::string summary;
    for (const std::int32_t option : options)
        for (const std::string& line : augment_lines(from, option)) {
            if (line.starts_with(' ')) continue;  // tells of the skill above
            if (!summary.empty()) summary += "; ";
            summary += line;
        }
    return summary.empty() ? "—" : summary;
}

std::string granted_skill(const Node& from, const AugmentOptions& options) {
    // The order matters when both options grant a skill: the first one's is returned.
    for (const std::int32_t option : options)
        if (const std::string skill = augment_skill(from, option); !skill.empty()) return skill;
    return "";
}

}  // namespace kv
