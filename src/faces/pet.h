#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace kv {

// What the player can have his pet or servitor do.
struct PetAction {
    std::int32_t id{};     // in the game's table of actions
    std::string name;      // as players read it
    std::int32_t skill{};  // 0: a plain command
    friend bool operator==(const PetAction&, const PetAction&) = default;
};

struct PetFace {
    static constexpr std::string_view MODULE = "67_pet";

    virtual std::vector<PetAction> pet_actions() const = 0;  // none without a creature
    virtual void pick_up() = 0;                              // what lies nearest

protected:
    ~PetFace() = default;
};

}  // namespace kv
