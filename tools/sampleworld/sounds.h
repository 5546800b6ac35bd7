#pragma once

#include <filesystem>

namespace kv::sample {

// What happens and what the land sounds like, and the index that says which sound belongs to what.
void write_sounds(const std::filesystem::path& folder);

}  // namespace kv::sample
