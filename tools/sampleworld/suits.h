#pragma once

#include "engine/base/bytes.h"
#include "engine/render/mesh.h"

namespace kv::sample {

// What men and women of each people begin in. Its belts, laces and borders are drawn.
struct Suit {
    MeshData upper, lower, boots;
    Bytes picture;  // that lies on all three, as PNG
};
Suit first_suit(int race, bool female);

}  // namespace kv::sample
