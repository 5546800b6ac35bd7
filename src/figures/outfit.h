#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/value.h"
#include "figures/player_look.h"

namespace kv {

// What of somebody's things can be seen, as the index of items tells. Files are below the folder of
// the figures.
struct Outfit {
    struct Part {
        std::string glb;
        std::string slot;
        bool covers;  // takes the place of what the body has there
    };
    struct Weapon {
        std::string glb;
        std::int32_t item;
        int number;  // among the item's models
        bool left;   // hand
    };
    std::vector<Part> parts;
    std::vector<Weapon> weapons;
    std::string anim_suffix = "Hand";
    std::string hair_mode = "bh";  // on a bare head; "ah": under a hat; "none"

    using Index = std::function<std::shared_ptr<const Value>(std::int32_t item)>;

    void dress(const std::string& model, const VisualItems& items, const Index& index);
    void arm(std::int32_t item, const Index& index, bool left = false);
};

// The parts of a head, as the body's manifest has them.
struct Head {
    std::string hair;         // part; "" for none
    std::string hair_colour;  // files in the model's folder; "": as the part brings it
    std::string face;

    Head(const Value& manifest, const PlayerLook& look, const std::string& hair_mode);
};

}  // namespace kv
