#pragma once

#include <array>

#include "engine/base/geometry.h"
#include "faces/item.h"
#include "net/fields.h"

// The creature that follows the player: a pet, which eats and carries things, or a servitor, whose
// time is short.
namespace kv {

struct PetGauges {
    std::int32_t fed{}, max_fed{};  // of a servitor: the time it has left; 0: it stays
    std::int32_t hp{}, max_hp{}, mp{}, max_mp{};
    void fields(auto& io) { io(fed, max_fed, hp, max_hp, mp, max_mp); }
};
struct PetLevel {
    std::int32_t level{};
    std::int64_t experience{}, begin{}, end{};  // of the level
    void fields(auto& io) { io(level, experience, begin, end); }
};

// It comes, or has changed. `SummonInfo` is the start of this.
struct PetInfo {
    static constexpr Op op{0xB1};
    static constexpr std::int32_t PET = 2;  // other types are servitors
    std::int32_t type{}, obj_id{};
    std::int32_t npc_id{};  // as of others, a million above the number of its kind
    Vec3i pos{};            // as it is: not raised like those of others
    std::int32_t heading{}, run_speed{}, walk_speed{};
    double height{};  // half of the whole
    bool dead{};
    std::string name, title;
    PetGauges gauges;
    std::int32_t skill_points{};
    PetLevel level;
    std::int32_t load{}, max_load{};
    std::int32_t patk{}, pdef{}, matk{}, mdef{}, accuracy{}, evasion{}, critical{};
    std::int32_t speed{}, attack_speed{}, cast_speed{};

    void fields(auto& io) {
        double pace = 1, radius = 9;
        io(type, obj_id, npc_id).skip(4)(pos, heading).skip(3 * 4)(run_speed, walk_speed);
        io.skip(6 * 4)(pace).skip(8)(radius, height).skip(3 * 4 + 3)(dead).skip(1)(name, title);
        io.skip(3 * 4)(gauges, skill_points, level, load, max_load);
        io(patk, pdef, matk, mdef, accuracy, evasion, critical, speed, attack_speed, cast_speed);
    }
};
struct PetStatus {
    static constexpr Op op{0xB5};
    std::int32_t type{}, obj_id{};
    std::string title;
    PetGauges gauges;
    PetLevel level;
    void fields(auto& io) { io(type, obj_id).skip(3 * 4)(title, gauges, level); }
};
struct PetFed {
    static constexpr Op op{0xD1};
    std::int32_t max{}, now{};
    void fields(auto& io) { io(max, now); }
};

struct PetWindowOpen {
    static constexpr Op op{0xB0};
    void fields(auto&) {}
};

struct PetItem : ItemRecord {
    void fields(auto& io) {
        std::uint16_t worn = equipped;
        io(type1, obj, id, count, type2).skip(2)(worn, body, enchant).skip(2);
        equipped = worn != 0;
    }
};
struct PetItems {
    static constexpr Op op{0xB2};
    std::vector<PetItem> items;  // all that it carries
    void fields(auto& io) { io.list(items, Width::h); }
};
struct PetItemUpdate {
    static constexpr Op op{0xB3};
    struct Entry {
        enum Change : std::uint16_t { ADDED = 1, CHANGED, REMOVED };
        std::uint16_t change{};
        PetItem item;
        void fields(auto& io) { io(change, item); }
    };
    std::vector<Entry> entries;
    void fields(auto& io) { io.list(entries, Width::h); }
};

// --- from the client ---

struct PetPickUp {
    static constexpr Op op{0x8F};
    std::int32_t item{};  // on the ground
    void fields(auto& io) { io(item); }
};
struct PetGive {
    static constexpr Op op{0x8B};
    std::int32_t obj{}, count{};
    void fields(auto& io) { io(obj, count); }
};
struct PetTake {
    static constexpr Op op{0x8C};
    std::int32_t obj{}, count{};
    void fields(auto& io) { io(obj, count).skip(4); }
};
struct PetUseItem {
    static constexpr Op op{0x8A};
    std::int32_t obj{};  // it puts it on, takes it off or eats it
    void fields(auto& io) { io(obj); }
};

}  // namespace kv
