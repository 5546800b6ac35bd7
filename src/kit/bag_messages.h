#pragma once

#include "engine/base/geometry.h"
#include "faces/item.h"
#include "net/fields.h"

// What the server tells of the player's bag, and what he does with it.
namespace kv {

struct ItemListRequest {
    static constexpr Op op{0x0F};
    void fields(auto&) {}
};

struct ItemList {
    static constexpr Op op{0x1B};
    std::vector<ItemRecord> items;
    void fields(auto& io) { io.skip(2).list(items, Width::h); }
};

struct ItemUpdate {
    static constexpr Op op{0x27};
    struct Entry {
        enum Change : std::uint16_t { ADDED = 1, CHANGED, REMOVED };
        std::uint16_t change{};
        ItemRecord item;
        void fields(auto& io) { io(change, item); }
    };
    std::vector<Entry> entries;
    void fields(auto& io) { io.list(entries, Width::h); }
};

// A potion is drunk, clothes are put on or taken off.
struct UseItem {
    static constexpr Op op{0x14};
    std::int32_t obj{};
    void fields(auto& io) { io(obj).skip(4); }
};

struct DropItemRequest {
    static constexpr Op op{0x12};
    std::int32_t obj{}, count{};
    Vec3i pos{};
    void fields(auto& io) { io(obj, count, pos); }
};

struct DestroyItem {
    static constexpr Op op{0x59};
    std::int32_t obj{}, count{};
    void fields(auto& io) { io(obj, count); }
};

struct CrystallizeItem {
    static constexpr Op op{0x72};
    std::int32_t obj{}, count = 1;
    void fields(auto& io) { io(obj, count); }
};

}  // namespace kv
