#pragma once

#include <memory>

#include "engine/render/mesh.h"

// Simple meshes with normals and texture coordinates around the origin. Any thread. Meshes of the
// same kind are one and the same.
namespace kv::shapes {

MeshPtr quad();      // -1 to 1 across and upwards, seen from +z
MeshPtr box();       // all sides 1 long
MeshPtr sphere();    // radius 0.5
MeshPtr cylinder();  // radius 0.5, 1 high
MeshPtr disc();      // radius 1, lying, seen from above

}  // namespace kv::shapes
