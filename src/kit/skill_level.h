#pragma once

#include "engine/ui/phrase.h"

// Above level 100 a skill is enchanted, in one of several ways, each of which has forty steps.
namespace kv {

inline constexpr int LAST_PLAIN_LEVEL = 100, ENCHANT_STEPS = 40;

constexpr int enchant_step(int level) { return (level - LAST_PLAIN_LEVEL - 1) % ENCHANT_STEPS + 1; }
constexpr int enchant_way(int level) { return (level - LAST_PLAIN_LEVEL - 1) / ENCHANT_STEPS; }

inline Phrase level_phrase(int level) {
    if (level <= LAST_PLAIN_LEVEL) return {"ур. %d", level};
    return {"заточка +%d", enchant_step(level)};
}

}  // namespace kv
