#pragma once

#include <filesystem>

namespace kv::sample {

// The map squares with all that belongs to them, and the player's maps of them.
void write_squares(const std::filesystem::path& folder);
void write_scenery(const std::filesystem::path& folder);

}  // namespace kv::sample
