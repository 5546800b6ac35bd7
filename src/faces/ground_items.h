#pragma once

#include <cstdint>
#include <string_view>

#include "engine/base/geometry.h"

namespace kv {

struct GroundItemsFace {
    static constexpr std::string_view MODULE = "46_ground_items";

    virtual bool pick_nearest() = 0;  // false: nothing lies within a few steps
    // The object nearest to somebody there, in server units; 0: none lies in his reach.
    virtual std::int32_t nearest(Vec3i from, float reach) const = 0;

protected:
    ~GroundItemsFace() = default;
};

}  // namespace kv
