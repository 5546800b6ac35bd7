#pragma once

#include <compare>
#include <cstdint>
#include <string>

#include "engine/base/geometry.h"

namespace kv {

struct Actor;
struct Clip;
struct UserInfo;

// What somebody in the world sounds like, and what was heard of him last. Hangs on his body and
// goes with it.
struct Hearable {
    struct Voice {
        std::string kind;         // of a player, as the index of sounds has it: "felf"
        std::int32_t npc = 0;     // else the number of his kind
        std::int32_t weapon = 0;  // the item in his right hand
        friend auto operator<=>(const Voice&, const Voice&) = default;
    } voice;

    int cancelled_casts = 0;
    std::int64_t next_step_ms = 0;

    struct Footing {
        std::string surface;
        Vec3 feet{0};
        std::int64_t ms = 0;  // when it was looked at; 0: never
    } footing;

    struct Movement {
        const Clip* clip = nullptr;  // only to be compared
        float position = 0;          // seconds
        int look = 0;                // when that was
    } movement;
};

// Who has not been described yet sounds like anybody else.
Hearable& hearable(Actor& actor);

Hearable::Voice own_voice(const UserInfo& me);
std::string voice_kind(int race, int sex, int base_class);

}  // namespace kv
