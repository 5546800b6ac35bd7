#pragma once

#include <cstdint>
#include <vector>

#include "faces/item.h"

namespace kv::realm {

class World;
struct Actor;

std::vector<std::int32_t> party_of(const Actor& player);  // objects, his own, too; alone: none
bool are_together(const Actor& one, const Actor& other);

// Gives it to whoever of his party is to have what he finds.
void share(World& world, Actor& finder, const ItemRecord& found);

}  // namespace kv::realm
