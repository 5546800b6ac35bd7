#pragma once

#include <set>

#include "engine/base/ordered_map.h"
#include "world/actor.h"

namespace kv {

class Entities;
class MoverNode;
class World;
struct DeleteObject;
struct DoorInfo;
struct DoorSpawn;
struct DoorState;

// A door can be the player's target. Its leaf is a part of the map, which comes and goes with it.
struct Door : Actor {
    using Actor::Actor;

    bool gate = false;
    Vec3 place{0};  // in server units: by it the map's mover is found
    Ref<MoverNode> mover;
    int tries = 0;  // without a mover
    bool open = false, show_hp = false;
    std::int32_t hp = 0, max_hp = 0;

    bool passable() const { return open || (max_hp > 0 && hp <= 0); }
};

// Opens and closes the doors of the map as the server says.
class Doors : public Node {
public:
    Doors(World& world, Entities& entities) : world_(world), entities_(entities) {}

    Door* find(std::int32_t obj);  // null: it is none
    const OrderedMap<std::int32_t, std::unique_ptr<Door>>& all() const { return doors_; }

    void ready() override;

private:
    void take_spawn(const DoorSpawn& spawn);
    void take_info(const DoorInfo& info);
    void take_state(const DoorState& state);
    void take_delete(const DeleteObject& gone);

    Door* door_for(std::int32_t obj, std::int32_t door);  // null: the world has no such door
    void bind_all();
    static void bind(Door& door, const std::vector<Node*>& movers, std::set<Id>& used);
    std::set<Id> used_movers() const;
    static void apply(Door& door);
    void name(Door& door) const;

    World& world_;
    Entities& entities_;
    OrderedMap<std::int32_t, std::unique_ptr<Door>> doors_;
};

}  // namespace kv
