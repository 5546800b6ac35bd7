#pragma once

#include <cstdint>

namespace kv::realm {

class World;
struct Actor;

// What somebody learns, and the levels that he rises by it.
void gain(World& world, Actor& player, std::int64_t experience, std::int32_t skill_points);

}  // namespace kv::realm
