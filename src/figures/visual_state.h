#pragma once

#include <cstdint>
#include <vector>

#include "kit/name_plate.h"
#include "net/actor_info.h"

namespace kv {

// What has hold of somebody, and what honours them, as far as others can see it.
struct VisualState {
    bool npc = true;
    std::int32_t abnormal{};  // a bit for each effect
    int enchant{};            // of the weapon
    int team{};               // 1 blue, 2 red
    std::int32_t karma{}, pvp_flag{};

    // Of players only.
    std::int32_t aug{};  // options of the weapon's augmentation: the first in the lower half
    bool hero{}, noble{};
    std::int32_t name_color = 0xFFFFFF;
    int recommendations{};
    std::vector<std::uint16_t> cubics;
    std::int32_t cw{};  // level of the cursed weapon

    VisualState() = default;
    explicit VisualState(const NpcInfo& info);
    explicit VisualState(const PlayerInfo& info);
    explicit VisualState(const UserInfo& info);

    // Whether there is anything to be seen of it.
    bool matters() const { return !npc || abnormal || team || enchant || pvp_flag || karma; }
    friend bool operator==(const VisualState&, const VisualState&) = default;
};

}  // namespace kv
