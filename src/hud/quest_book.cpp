/*
 * Finds a quest and its current step in the game's tables, and the place on the map that belongs
 * to them.
 */
#include "hud/quest_book.h"

#include "core/game_data.h"
#include "engine/base/numbers.h"

namespace kv {
namespace {

// Keys are the numbers at which steps begin: with 1, 3 and 7, number 5 finds the step under 3, in
// whatever order they come. The static null value keeps the returned reference valid when nothing
// has begun.
const Value& find_step(const Value& quest, int number) {
    static const Value NONE;
    const Value* found = &NONE;
    std::int64_t latest = -1;
    for (const auto& [key, step] : quest["steps"].map()) {
        const std::int64_t begins = leading_int(key);
        if (begins <= number && begins > latest) found = &step, latest = begins;
    }
    return *found;
}

}  // namespace

QuestPage::QuestPage(GameData& data, int id, int number)
    : quest(data.entry("quests", id)), step(find_step(quest, number)) {}

std::optional<Vec2> QuestPage::place() const {
    for (const Value* place : {&step["loc"], &quest["npc_loc"]})
        if (place->list().size() >= 2)
            return Vec2((*place)[std::size_t{0}].as_real(), (*place)[1].as_real());
    return {};
}

}  // namespace kv
