#pragma once

#include <cstdint>

#include "engine/base/geometry.h"

namespace kv {

// Module "46_ground_items".
struct GroundItemsFace {
    virtual bool pick_nearest() = 0;  // false: nothing lies within a few steps
    // The object nearest to somebody there, in server units; 0: none lies in his reach.
    virtual std::int32_t nearest(Vec3i from, float reach) const = 0;

protected:
    ~GroundItemsFace() = default;
};

}  // namespace kv
