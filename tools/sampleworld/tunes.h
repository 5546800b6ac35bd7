#pragma once

#include <filesystem>

namespace kv::sample {

void write_tunes(const std::filesystem::path& folder);  // four pieces, which play in a circle

}  // namespace kv::sample
