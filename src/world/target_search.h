#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace kv {

class World;
struct Actor;

// Whom the player looks for when he wants the next target: "mob" foes that are no players, "pc"
// players, "party" those of the own party, and anything else all who can be fought.
bool is_wanted(const World& world, const Actor& actor, std::string_view filter);

// By the player's setting, in sight and close by, the nearest first. In an event they are
// opponents.
std::vector<std::int32_t> targets_nearby(const World& world);
std::int32_t nearest_target(const World& world);  // 0: nobody

}  // namespace kv
