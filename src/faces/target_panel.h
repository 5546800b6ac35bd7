#pragma once

#include <string_view>

namespace kv {

class Control;
class Row;

// The panel of whom the player has chosen.
struct TargetPanelFace {
    static constexpr std::string_view MODULE = "11_target";

    virtual const Control& panel() const = 0;  // hidden without a target

    // A line of its own below the name, for what another feature knows of the target. The panel
    // grows with it; a hidden one takes no room.
    virtual Row& add_line() = 0;

protected:
    ~TargetPanelFace() = default;
};

}  // namespace kv
