#pragma once

#include "engine/scene/mesh_node.h"

namespace kv {

// Calls `visit(mesh)` for every node below this one that shows a mesh.
template <class Visit>
void each_mesh(const Node& top, const Visit& visit) {
    for (const auto& child : top.children()) {
        if (auto* mesh = dynamic_cast<MeshNode*>(child.get()); mesh && mesh->mesh()) visit(*mesh);
        each_mesh(*child, visit);
    }
}

}  // namespace kv
