#pragma once

#include "engine/base/bytes.h"
#include "sampleworld/human.h"

namespace kv::sample {

// Seams, buttons and plates of a cut in shades of grey, for upper garments of every colour.
Bytes pattern(Cloth::Cut cut);  // as PNG
Cloth patterned(Cloth cloth);   // as it lies on that picture

}  // namespace kv::sample
