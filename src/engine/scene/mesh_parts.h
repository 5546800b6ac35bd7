#pragma once

#include "engine/render/mesh.h"

namespace kv {

// Appends the corners of another mesh and answers the number of the first. What only one of the two
// has gets a neutral value in the other.
std::uint32_t add_corners(MeshData& to, const MeshData& from);

// Gives corners without a normal the mean of the faces around them.
void fill_normals(MeshData& mesh);

// The same mesh with as few triangles as it needs where `FAR_SIZES` of its sizes lie before it.
// Null when that would save little.
inline constexpr float FAR_SIZES = 22;
MeshPtr coarse_form(const MeshData& mesh);

}  // namespace kv
