#pragma once

#include <filesystem>
#include <vector>

#include "engine/base/value.h"
#include "faces/coordinates.h"
#include "sampleworld/village.h"

// What the land sounds like.
namespace kv::sample {

Value::Map footing(Square square);  // what feet step on
Value::Map ambience(Square square, const std::vector<Prop>& props);

// Which sound belongs to what people have built.
void write_footing(const std::filesystem::path& folder);

}  // namespace kv::sample
