#pragma once

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

// Armour that belongs together, and items that are better than others of their kind. Texts are
// Russian and are shown translated.
namespace kv {

struct ArmourSet {
    using Items = std::vector<std::int32_t>;  // any one of them will do
    enum class Kind { normal, rare, mixed };  // mixed: of rare and normal parts

    int id;
    Kind kind = Kind::normal;
    std::array<Items, 6> parts;  // chest, legs, head, gloves, feet, underwear; empty: it has none
    Items shields = {};
    int normal = 0, rare = 0, mixed = 0;  // its other forms by their `id`, 0 for none

    const char* bonus = "";
    const char* shield_bonus = "";
    const char* enchanted_bonus = "";  // when all parts are at least +6
    bool takes_rare = false;           // normal, yet with rare items among its parts
};
extern const std::vector<ArmourSet> ARMOUR_SETS;  // where several fit, the first counts

struct RareItem {
    std::int32_t id;
    std::vector<std::pair<const char*, int>> stats;  // in place of those of the items' table
    const char* bonus = "";
    bool hides_story = false;  // that the items' table tells
};
extern const std::vector<RareItem> RARE_ITEMS;
const RareItem* rare_item(std::int32_t id);  // null for others

}  // namespace kv
