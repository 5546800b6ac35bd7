#pragma once

#include <mutex>
#include <optional>
#include <vector>

#include "engine/base/object.h"
#include "engine/base/space.h"

namespace kv {

// Where the water of the loaded map squares stands. Any thread.
class Waters {
public:
    struct Volume {
        Id square;  // the root node of the map square
        Box3 box;   // its upper side is the surface
    };

    void add(const Volume& volume);
    void remove(Id square);

    // The highest surface of those that hold the point, or are up to 0.02 below it.
    std::optional<float> top(Vec3 point) const;
    std::optional<float> top_at(float x, float z) const;  // at any height

    std::vector<Volume> volumes() const;

private:
    std::optional<float> highest(float x, float z, auto&& counts) const;

    mutable std::mutex mutex_;
    std::vector<Volume> volumes_;
};

}  // namespace kv
