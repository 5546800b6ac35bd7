#pragma once

#include <string>

#include "core/square.h"
#include "support/world_files.h"

namespace kv {

// A small map square: a hill in a bay, with a meadow, a beach, columns and one door, which stands
// at (3, 0, 4) for the server. Its water stands at 0.
void write_sample_square(WorldFiles& files, Square square);

// The height of its ground, by the share of the way across.
float sample_height(float x, float z);

}  // namespace kv
