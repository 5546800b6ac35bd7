#pragma once

#include <filesystem>

#include "engine/base/geometry.h"
#include "engine/base/value.h"

namespace kv::sample {

// The map squares with all that belongs to them, and the player's maps of them.
void write_squares(const std::filesystem::path& folder);

// Entries of the files of a square; places are in the scene.
Value::Map standing_mesh(const std::string& mesh, Vec3 at, float yaw, float scale);
Value::Map water_box(Vec2 least, Vec2 most, float top, float bottom);

}  // namespace kv::sample
