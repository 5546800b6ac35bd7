/*
 * Picks the land or water speed, raises it to a minimum and scales it: 30 on land gives 0.4.
 */
#include "world/actor.h"

namespace kv {

float Actor::speed() const {
    constexpr float LEAST = 40, LEAST_IN_WATER = 20;  // server units a second
    if (swimming && info.swim_speed > 0)
        return std::max(running ? info.swim_speed : info.swim_walk, LEAST_IN_WATER) * 0.01f;
    return std::max(running ? info.run_speed : info.walk_speed, LEAST) * 0.01f;
}

}  // namespace kv
