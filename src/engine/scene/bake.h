#pragma once

#include <memory>

#include "engine/render/mesh.h"

namespace kv {

class Node3D;

// One mesh of everything that is visible in a model, as it stands now and in the model's own space.
// It has a surface for each material, in the order in which they are met; null when it has none.
// Only meshes that kept their arrays count: imported ones do, unless the importer was told not to.
std::shared_ptr<Mesh> bake_posed(Node3D& model);

}  // namespace kv
