#pragma once

#include <vector>

#include "sampleworld/village.h"

namespace kv::sample {

// Woods, meadows, reeds: all that nobody has put there. It leaves room for what people have built.
std::vector<Prop> growth(const std::vector<Prop>& built);

}  // namespace kv::sample
