#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "engine/base/bytes.h"
#include "engine/base/value.h"

// The lights, sparks and smoke of the world. Sizes are those of the scene, where people are half a
// unit high.
namespace kv::sample {

std::map<std::string, Value::Map> effects();  // by name
std::map<std::string, Bytes> effect_pictures();
std::map<std::string, Bytes> effect_models();
Value::Map light_wall();  // a mesh that moves: a ring of light that opens like a flower

void write_effects(const std::filesystem::path& folder);

}  // namespace kv::sample
