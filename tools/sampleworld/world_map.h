#pragma once

#include <filesystem>
#include <vector>

#include "engine/base/value.h"
#include "sampleworld/village.h"

namespace kv::sample {

// The maps that players unfold: of the whole land, of parts of it and of the village.
void write_maps(const std::filesystem::path& folder, const std::vector<Prop>& props);

Value::Map map_points();  // who and what is to be found where

}  // namespace kv::sample
