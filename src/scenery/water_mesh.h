#pragma once

#include "engine/base/space.h"
#include "engine/render/mesh.h"

namespace kv {

class Ground;

// The surface of a body of water, its upper side, where no ground rises above it. Each corner has
// the depth below it as its first coordinate. The ground may be missing.
MeshData water_mesh(const Box3& box, const Ground* ground);

}  // namespace kv
