#pragma once

#include <optional>
#include <string>

#include "engine/base/value.h"

namespace kv {

class GameData;

// What the game's tables tell of one quest at one step; valid until the language changes.
struct QuestPage {
    QuestPage(GameData& data, int id, int step);

    const Value& quest;  // null when the tables lack it
    const Value& step;   // the last that began; null before the first
    std::string name() const { return quest["name"].as_text(); }
    std::optional<Vec2> place() const;  // on the map: of the step, else of who gives the quest
};

}  // namespace kv
