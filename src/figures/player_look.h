#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace kv {

// What can be seen of what somebody wears.
enum VisualSlot : std::uint8_t {
    SLOT_UNDER,
    SLOT_HEAD,
    SLOT_RHAND,
    SLOT_LHAND,
    SLOT_GLOVES,
    SLOT_CHEST,
    SLOT_LEGS,
    SLOT_FEET,
    SLOT_BACK,
    SLOT_LRHAND,  // a weapon for both hands, which may stand in `SLOT_RHAND` too
    SLOT_HAIR,
    SLOT_HAIR2,
    VISUAL_SLOTS
};
using VisualItems = std::array<std::int32_t, VISUAL_SLOTS>;  // their ids; 0: nothing

// From the server's 17 places.
VisualItems paperdoll_slots(const std::array<std::int32_t, 17>& paperdoll);

// A player to be built.
struct PlayerLook {
    std::string model;
    VisualItems items{};
    int hair_style = 0, hair_color = 0, face = 0;

    std::string key() const;  // equal ones are the same figure
};

}  // namespace kv
