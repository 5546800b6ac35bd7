/*
 * Flattens a model into one mesh without bones. `add_family` walks the visible nodes, and `add`
 * takes a copy of each mesh, bends it by its skeleton, moves it into the model's space and joins
 * its surfaces to those of the same material and primitive. The bending must come before the move,
 * as the bones work on the corners in the mesh's own space.
 */
#include "engine/scene/bake.h"

#include <algorithm>

#include "engine/scene/mesh_node.h"
#include "engine/scene/mesh_parts.h"
#include "engine/scene/skeleton.h"

namespace kv {
namespace {

// A bone holds three rows of four values: the first three columns are the basis, the fourth is the
// origin. Scaled by their weights, such parts can simply be added up: origins at x 4 and 0 with
// weights 0.75 and 0.25 give 3.
Transform3 transform_of(const Pose::Bone& bone, float weight) {
    const auto column = [&](int i) { return Vec3(bone.x[i], bone.y[i], bone.z[i]) * weight; };
    return {{column(0), column(1), column(2)}, column(3)};
}

// The corners as the bones place them.
void bend(MeshData& mesh, const Pose& pose) {
    for (std::size_t i = 0; i < mesh.positions.size(); ++i) {
        Transform3 sum{Mat3(0), Vec3(0)};
        for (int k = 0; k < 4; ++k) {
            // Skipped before the lookup, so the joint of an empty slot is not used as an index.
            if (mesh.weights[i][k] == 0) continue;
            const Transform3 part = transform_of(pose.bones[mesh.joints[i][k]], mesh.weights[i][k]);
            sum.basis += part.basis;
            sum.origin += part.origin;
        }
        mesh.positions[i] = sum * mesh.positions[i];
        // The length may be off after this; `move` normalizes it.
        if (!mesh.normals.empty()) mesh.normals[i] = sum.basis * mesh.normals[i];
    }
}

void move(MeshData& mesh, const Transform3& by) {
    for (Vec3& position : mesh.positions) position = by * position;
    // Under uneven scale a normal must turn the other way to stay upright on its surface: a
    // stretch by 2 along x halves its x.
    const Mat3 turn = glm::transpose(glm::inverse(by.basis));
    for (Vec3& normal : mesh.normals) normal = glm::normalize(turn * normal);
    if (glm::determinant(by.basis) > 0) return;
    for (auto& surface : mesh.surfaces)  // a mirrored triangle shows its back
        if (surface.primitive == Primitive::triangles)
            for (std::size_t i = 0; i + 2 < surface.indices.size(); i += 3)
                std::swap(surface.indices[i], surface.indices[i + 1]);
}

void add(MeshData& whole, MeshNode& node, const Transform3& to_model) {
    if (!node.mesh() || !node.mesh()->data()) return;
    // A copy, because the node's mesh must keep its own corners.
    MeshData part = *node.mesh()->data();
    auto* skeleton = dynamic_cast<Skeleton*>(node.parent());
    if (node.skin() && skeleton) bend(part, skeleton->skinning(node.skin()).pose);
    part.joints.clear();
    part.weights.clear();
    move(part, to_model * node.world_place());

    const std::uint32_t first = add_corners(whole, part);
    for (std::size_t i = 0; i < part.surfaces.size(); ++i) {
        auto& surface = part.surfaces[i];
        surface.material = node.material(static_cast<int>(i));
        const auto same = std::ranges::find_if(whole.surfaces, [&](const auto& other) {
            return other.material == surface.material && other.primitive == surface.primitive;
        });
        // Must be known before `emplace_back`, which may move the surfaces and leave `same`
        // dangling.
        const bool is_new = same == whole.surfaces.end();
        auto& joined = is_new ? whole.surfaces.emplace_back() : *same;
        if (is_new) {
            joined.primitive = surface.primitive;
            joined.name = surface.name;
            joined.material = surface.material;
        }
        // Indices count from the part's own first corner: with 100 corners already there, 5
        // becomes 105.
        for (const std::uint32_t index : surface.indices) joined.indices.push_back(first + index);
    }
}

void add_family(MeshData& whole, Node& node, const Transform3& to_model) {
    // Returning here leaves out everything below a hidden node as well.
    if ((node.kinds() & Node::NODE_3D) && !static_cast<Node3D&>(node).visible()) return;
    if (auto* mesh = dynamic_cast<MeshNode*>(&node)) add(whole, *mesh, to_model);
    for (const auto& child : node.children()) add_family(whole, *child, to_model);
}

}  // namespace

std::shared_ptr<Mesh> bake_posed(Node3D& model) {
    MeshData whole;
    // The inverse cancels the model's own place in the world, so the result does not depend on
    // where it stands.
    add_family(whole, model, model.world_place().inverse());
    return whole.surfaces.empty() ? nullptr : Mesh::make(std::move(whole));
}

}  // namespace kv
