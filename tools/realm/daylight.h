#pragma once

namespace kv::realm {

class World;

int minutes_of_day(const World& world);  // that the players have

}  // namespace kv::realm
