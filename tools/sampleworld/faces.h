#pragma once

#include "engine/base/bytes.h"
#include "engine/base/colour.h"

// Pictures that lie on heads, as PNG.
namespace kv::sample {

inline constexpr int FACES = 4;  // to choose from, beside the usual one

Bytes face_picture(Colour skin, bool female, int face);
Bytes hair_picture(Colour colour);

}  // namespace kv::sample
