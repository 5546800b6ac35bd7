#pragma once

#include <cstdint>

#include "engine/scene/node3d.h"

namespace kv {

class NamePlate;

// Somebody in the world whom the player sees, or the player. Features share it and write into it.
struct ActorRecord {
    Ref<Node3D> node;  // with a `Figure` as its extra
    Ref<NamePlate> plate;
    bool npc = false;
    float feet = -0.25f, height = 0.5f;  // in the node's space

    std::int32_t relation = 0;  // bits, towards the player
    bool auto_atk = false;      // can be attacked without being forced to
    bool vis_frozen = false;    // stands as still as a stone
};

// The registry of all of them.
struct Actors {
    virtual ActorRecord* actor(std::int32_t obj) = 0;  // null: nobody sees it
    virtual std::int32_t my_obj_id() const = 0;
    // The server has told how others judge the player: for whoever keeps the own record.
    virtual void set_own_repute(std::int32_t karma, std::int32_t pvp_flag) = 0;

protected:
    ~Actors() = default;
};

}  // namespace kv
