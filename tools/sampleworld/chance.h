#pragma once

#include "engine/base/geometry.h"

// Numbers from 0 to 1 that look like chance. Equal calls give equal ones.
namespace kv::sample {

float chance(std::uint32_t a, std::uint32_t b = 0);

// Soft hills that are so large.
float noise(Vec2 place, float size, std::uint32_t seed);
// Soft hills one unit apart, the same again after `period` units.
float repeating_noise(Vec2 place, int period, std::uint32_t seed);

}  // namespace kv::sample
