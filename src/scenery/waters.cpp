/*
 * Keeps the boxes of water in a list behind a mutex and finds the highest surface over a point by
 * walking through all of them.
 */
#include "scenery/waters.h"

#include <algorithm>

namespace kv {

void Waters::add(const Volume& volume) {
    std::lock_guard lock(mutex_);
    volumes_.push_back(volume);
}

void Waters::remove(Id square) {
    std::lock_guard lock(mutex_);
    std::erase_if(volumes_, [&](const Volume& volume) { return volume.square == square; });
}

// Runs `counts` with the mutex held, so it must not call back into this object. Without a fitting
// box the result is empty.
std::optional<float> Waters::highest(float x, float z, auto&& counts) const {
    std::optional<float> highest;
    std::lock_guard lock(mutex_);
    for (const auto& [square, box] : volumes_)
        if (x >= box.least.x && x <= box.most.x && z >= box.least.z && z <= box.most.z &&
            counts(box))
            highest = std::max(highest.value_or(box.most.y), box.most.y);
    return highest;
}

std::optional<float> Waters::top(Vec3 p) const {
    constexpr float FLOATING = 0.02f;
    return highest(p.x, p.z, [&](const Box3& box) {
        return p.y >= box.least.y && p.y <= box.most.y + FLOATING;
    });
}

std::optional<float> Waters::top_at(float x, float z) const {
    return highest(x, z, [](const Box3&) { return true; });
}

// Gives a copy, which can be walked without the lock.
std::vector<Waters::Volume> Waters::volumes() const {
    std::lock_guard lock(mutex_);
    return volumes_;
}

}  // namespace kv
