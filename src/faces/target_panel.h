#pragma once

namespace kv {

class Control;
class Row;

// Module "11_target": the panel of whom the player has chosen.
struct TargetPanelFace {
    virtual const Control& panel() const = 0;  // hidden without a target

    // A line of its own below the name, for what another feature knows of the target. The panel
    // grows with it; a hidden one takes no room.
    virtual Row& add_line() = 0;

protected:
    ~TargetPanelFace() = default;
};

}  // namespace kv
