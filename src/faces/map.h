#pragma once

#include <string>

#include "engine/base/geometry.h"

namespace kv {

// Module "73_map".
struct MapFace {
    // Opens the map there, in server coordinates, and marks the place.
    virtual void show_mark(Vec2 place, const std::string& text) = 0;

protected:
    ~MapFace() = default;
};

}  // namespace kv
