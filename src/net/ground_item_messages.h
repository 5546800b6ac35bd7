#pragma once

#include "engine/base/geometry.h"
#include "net/fields.h"

// Things on the ground. `DropItem` of "net/world_messages.h" tells of one that has just fallen.
namespace kv {

struct SpawnItem {
    static constexpr Op op{0x0B};
    std::int32_t obj_id{}, item_id{};
    Vec3i pos{};
    bool stackable{};
    std::int32_t count = 1;
    void fields(auto& io) { io(obj_id, item_id, pos).flag(stackable, Width::d)(count); }
};

struct ItemTaken {
    static constexpr Op op{0x0D};
    std::int32_t picker{}, obj_id{};
    void fields(auto& io) { io(picker, obj_id); }
};

}  // namespace kv
