#pragma once

#include <filesystem>
#include <string_view>

#include "engine/base/value.h"

// What happens and what the land sounds like: steps, blows, spells, voices, the wind.
namespace kv::sample {

// The one sound of this name, or all that were made by it so that none repeats too often.
Value takes(std::string_view name);

void write_noises(const std::filesystem::path& folder);

}  // namespace kv::sample
