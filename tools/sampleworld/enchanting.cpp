/*
 * Builds the table that pairs scrolls with the equipment they work on. Both sides are keyed by
 * item number and carry a word such as "weapon_d", spelled alike so that the two can be compared.
 */
#include <fmt/format.h>

#include <algorithm>

#include "sampleworld/item_kinds.h"
#include "sampleworld/tables.h"

namespace kv::sample {
namespace {

constexpr std::pair<int, const char*> SCROLLS[]{
    {955, "weapon_d"}, {956, "armor_d"},  {951, "weapon_c"}, {952, "armor_c"},  {947, "weapon_b"},
    {948, "armor_b"},  {729, "weapon_a"}, {730, "armor_a"},  {959, "weapon_s"}, {960, "armor_s"}};

// "" for what no scroll can make better.
std::string kind_of(int id) {
    // Indexed by grade, so 1 gives d while 5, 6 and 7 all give s. The blank fills place 0, which
    // the test below turns away before the lookup.
    constexpr std::string_view GRADES = " dcbasss";
    const Sort sort = sort_of(id);
    const bool is_costume = std::ranges::count(COSTUMES, id) > 0;
    if (!sort.kind || sort.kind->type == "etc" || sort.grade == 0 || is_costume) return "";
    return fmt::format("{}_{}", sort.kind->weapon_type > 0 ? "weapon" : "armor",
                       GRADES[static_cast<std::size_t>(sort.grade)]);
}

}  // namespace

Value::Map enchanting() {
    Value::Map scrolls, equipment;
    for (const auto& [id, kind] : SCROLLS) scrolls.set(std::to_string(id), kind);
    for (int id = 1; id <= LAST_ITEM; ++id)
        if (const std::string kind = kind_of(id); !kind.empty())
            equipment.set(std::to_string(id), kind);
    return {{"scrolls", scrolls}, {"equipment", equipment}};
}

}  // namespace kv::sample
