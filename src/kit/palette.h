#pragma once

#include "engine/base/colour.h"

// Colours that the whole interface shares.
namespace kv {

inline constexpr Colour GOLD = Colour::hex(0xe8c77a);  // titles, prices
inline constexpr Colour TEXT = Colour::hex(0xe0e0e0);
inline constexpr Colour DIM = Colour::hex(0x9a9a9a);   // notes
inline constexpr Colour GOOD = Colour::hex(0x8fd18f);  // success, gains
inline constexpr Colour BAD = Colour::hex(0xe07a7a);   // errors, losses

}  // namespace kv
