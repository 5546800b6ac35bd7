#pragma once

#include <filesystem>

#include "engine/base/geometry.h"
#include "engine/files/image.h"

namespace kv::sample {

// The land from above, its places counted from where players enter.
Image draw_map(Vec2 from, Vec2 size, int width);

}  // namespace kv::sample
