#pragma once

#include <cstdint>
#include <string>

#include "engine/base/object.h"

namespace kv {

class AnimationPlayer;

// What a model tells of itself to whoever moves it: `node.extra<Figure>()`.
struct Figure {
    std::string model;                   // "" while something stands in for it
    float feet = -0.25f;                 // their height in the node's space
    std::string look;                    // of a player: equal ones are the same figure
    std::string anim_suffix;             // stance in the names of a player's clips: "Hand", "1HS"
    Ref<AnimationPlayer> player, rider;  // the model's own, and that of who sits on it
    float scale = 1;                     // that the model was given
    std::int32_t mount_npc = 0;          // that a player rides on

    // The clips of those who have no stances, "" for none.
    struct Basic {
        std::string wait, run, walk, death, atk, atkwait;
    } basic;
};

// Each model of an item in a figure's hands has one.
struct WeaponMark {
    std::int32_t item = 0;
    int slot = 0;  // among the item's models
};

}  // namespace kv
