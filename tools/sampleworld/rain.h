#pragma once

#include <filesystem>

namespace kv::sample {

void write_rain(const std::filesystem::path& folder);  // its sound, which repeats without a seam

}  // namespace kv::sample
