#pragma once

#include "engine/base/ordered_map.h"
#include "engine/scene/node3d.h"
#include "faces/ground_items.h"
#include "kit/module.h"

namespace kv {

class World;
struct DeleteObject;
struct DropItem;
struct ItemTaken;
struct SpawnItem;
struct TeleportNotice;

// What lies on the ground around the player, who picks it up by a tap.
class GroundItems : public Module, public GroundItemsFace {
public:
    static constexpr std::size_t MAX_SHOWN = 256, MAX_PENDING = 1024;

    void ready() override;

    bool pick(Vec2 screen);  // false: nothing lies there
    bool pick_nearest() override;
    std::int32_t nearest(Vec3i from, float reach) const override {
        return nearest(from, reach, INFINITY);
    }

private:
    struct Item {
        std::int32_t id, count;
        Vec3i pos;  // on the ground, in server units
    };
    enum class Arrival { lies, falls };

    void take_spawn(const SpawnItem& spawn);
    void take_drop(const DropItem& drop);
    void take_pickup(const ItemTaken& taken);
    void take_delete(const DeleteObject& gone);
    void take_teleport(const TeleportNotice& notice);

    void admit(std::int32_t obj, const Item& item, Arrival arrival);
    void show(std::int32_t obj, const Item& item, Arrival arrival);
    std::int32_t nearest(Vec3i from, float reach, float height) const;
    void ask_for(std::int32_t obj);
    void remove(std::int32_t obj);
    void refill();

    World* world_ = nullptr;
    Node3D* ground_ = nullptr;  // below the world
    struct Shown {
        Node3D* node;
        Vec3i pos;  // where the server has put it
    };
    OrderedMap<std::int32_t, Shown> shown_;
    OrderedMap<std::int32_t, Item> pending_;  // while too many are shown
    Coalesced refill_{*this, &GroundItems::refill};
};

}  // namespace kv
