#pragma once

#include <string_view>

namespace kv {

// The panel of the player's own character.
struct OwnPanelFace {
    static constexpr std::string_view MODULE = "10_hud";

    // y of the screen, where it ends with all lines that it may come to have: what stands below it
    // stays where it is.
    virtual float full_end() const = 0;

protected:
    ~OwnPanelFace() = default;
};

}  // namespace kv
