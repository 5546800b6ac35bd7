#pragma once

#include "net/fields.h"

// A fish on the hook. What all see of those who fish is in net/world_messages.h.
namespace kv {

// Skills that every angler has. The first also reels the line in again.
enum FishingSkill : std::int32_t { CAST_LINE = 1312, PUMPING = 1313, REELING = 1314 };

struct Fish {
    bool fights{}, deceptive{};
    std::int32_t weakness(bool night) const {
        return (fights != night) != deceptive ? REELING : PUMPING;
    }
};
inline bool is_night(int game_minutes) { return game_minutes / 60 % 24 < 6; }

struct FishingFightStart {
    static constexpr Op op{0xFE, 0x15};
    std::int32_t obj_id{}, seconds_left{}, fish_hp{};
    std::uint8_t mode{};       // 1: the fish fights
    std::uint8_t lure{};       // 2: of the night
    std::uint8_t deceptive{};  // 1: it is
    void fields(auto& io) { io(obj_id, seconds_left, fish_hp, mode, lure, deceptive); }
};

}  // namespace kv
