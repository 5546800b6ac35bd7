#pragma once

namespace kv::realm {

class World;
struct Actor;

Actor* pet_of(World& world, Actor& player);  // null: none is with him

}  // namespace kv::realm
