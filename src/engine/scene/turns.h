#pragma once

#include <glm/gtc/quaternion.hpp>

#include "engine/base/space.h"

namespace kv {

using Turn = glm::quat;

// Radians. The yaw is outermost, then the pitch, then the roll.
Mat3 turned(float yaw, float pitch = 0, float roll = 0);
// Looks along -z at a point in that direction, its top upwards.
Mat3 looking_along(Vec3 way);
// Without scale and skew; a mirrored one stays mirrored, and what is flat counts as not turned.
Mat3 unscaled(const Mat3& basis);

// The shorter way round.
float turn_between(float from, float to);  // positive: to the left
Turn mixed(const Turn& from, const Turn& to, float share);
Mat3 mixed_turn(const Mat3& from, const Mat3& to, float share);

}  // namespace kv
