#pragma once

#include <string>

#include "engine/base/geometry.h"

namespace kv {

struct MapFace {
    static constexpr std::string_view MODULE = "73_map";

    // Opens the map there, in server coordinates, and marks the place.
    virtual void show_mark(Vec2 place, const std::string& text) = 0;

protected:
    ~MapFace() = default;
};

}  // namespace kv
