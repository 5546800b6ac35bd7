#pragma once

#include <cstdint>

namespace kv {

// Since the start of the program, on all threads.
std::int64_t allocations();

}  // namespace kv
