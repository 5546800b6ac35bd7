#pragma once

#include "engine/files/image.h"

namespace kv {

// Soft patches that repeat without a seam, a different picture in each channel. Every value from 0
// to 1 is about as frequent. Takes its time: for workers.
Image soft_noise(int edge);

}  // namespace kv
