#pragma once

#include "engine/render/mesh.h"

namespace kv {

// The same shape for the distance: corners in one cell of a grid move together, and the triangles
// that vanish by this are left out.
MeshData coarse_mesh(const MeshData& mesh, float cell);

}  // namespace kv
