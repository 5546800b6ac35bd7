#pragma once

#include <filesystem>
#include <vector>

#include "sampleworld/village.h"

namespace kv::sample {

// The maps that players unfold: of the whole land, of parts of it and of the village.
void write_maps(const std::filesystem::path& folder, const std::vector<Prop>& props);

}  // namespace kv::sample
