#pragma once

#include <cstdint>

namespace kv::realm {

class World;

int minutes_of_day(const World& world);  // that the players have
std::int32_t unix_now();                 // seconds, of the real clock

}  // namespace kv::realm
