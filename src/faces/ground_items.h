#pragma once

namespace kv {

// Module "46_ground_items".
struct GroundItemsFace {
    virtual bool pick_nearest() = 0;  // false: nothing lies within a few steps

protected:
    ~GroundItemsFace() = default;
};

}  // namespace kv
