#pragma once

#include <cstdint>
#include <map>

namespace kv::realm {

struct Actor;

inline constexpr std::int32_t CRYSTALLIZE = 248;  // up to the grade that is its level

// What a player can do: `player.extra<Skills>()`.
struct Skills {
    std::map<std::int32_t, std::int32_t> levels;   // by skill, all that he has
    std::map<std::int32_t, std::int32_t> talents;  // counts as often as its level
    std::map<std::int32_t, std::int64_t> ready_ms;
    bool stance = false, warded = false;
    std::int64_t ward_until_ms = 0;
};

bool may_learn(const Actor& player, std::int32_t skill);  // for his class
void tell_skills(Actor& player);                          // of a change, too

}  // namespace kv::realm
