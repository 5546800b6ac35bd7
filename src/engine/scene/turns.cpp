/*
 * Builds, cleans and mixes rotations, as matrices, quaternions or plain angles.
 */
#include "engine/scene/turns.h"

#include <cmath>
#include <numbers>

#include "engine/render/eye.h"

namespace kv {

Mat3 turned(float yaw, float pitch, float roll) {
    return glm::mat3_cast(glm::angleAxis(yaw, Vec3(0, 1, 0)) *
                          glm::angleAxis(pitch, Vec3(1, 0, 0)) *
                          glm::angleAxis(roll, Vec3(0, 0, 1)));
}

Mat3 looking_along(Vec3 way) { return Eye::looking(Vec3(0), way).place.basis; }

Mat3 unscaled(const Mat3& basis) {
    if (glm::determinant(basis) == 0) return Mat3(1);
    const Vec3 x = glm::normalize(basis[0]);
    // Takes out what y shares with x, so that skew goes; z is then rebuilt from both and keeps the
    // side it was on.
    const Vec3 y = glm::normalize(basis[1] - x * glm::dot(x, basis[1]));
    const Vec3 z = glm::cross(x, y);
    return {x, y, glm::dot(z, basis[2]) < 0 ? -z : z};
}

float turn_between(float from, float to) {
    // From 3 to -3 the difference of -6 becomes about 0.28, across the half turn.
    return std::remainder(to - from, 2 * std::numbers::pi_v<float>);
}

Turn mixed(const Turn& from, const Turn& to, float share) {
    constexpr float NEAR = 0.95f;  // the cosine from which a straight way is as good, and quicker
    const float same = glm::dot(from, to);
    if (std::abs(same) < NEAR) return glm::slerp(from, to, share);
    // A quaternion and its negative are the same turn, so a negative cosine flips `to` for the
    // shorter way.
    return glm::normalize(from * (1 - share) + to * (same < 0 ? -share : share));
}

Mat3 mixed_turn(const Mat3& from, const Mat3& to, float share) {
    return glm::mat3_cast(mixed(glm::quat_cast(from), glm::quat_cast(to), share));
}

}  // namespace kv
