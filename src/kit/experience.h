#pragma once

#include <cstdint>

namespace kv {

// How much of a level has been gained, from 0 to 1; 0 beyond the last one that ends.
float level_progress(int level, std::int64_t experience);

}  // namespace kv
