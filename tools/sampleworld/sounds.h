#pragma once

#include <filesystem>

namespace kv::sample {

// The sounds of the world, and what says which of them belongs to what.
void write_sounds(const std::filesystem::path& folder);

}  // namespace kv::sample
