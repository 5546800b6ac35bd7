/*
 * Turns meshes placed in the scene into Drawable entries, one or two for each surface that has a
 * material. Setters store shared pointers and report through on_changed(); show() then reads that
 * state. The entries hold raw pointers into the node, its mesh and its skeleton, so those must
 * outlive their use.
 */
#include "engine/scene/mesh_node.h"

#include "engine/scene/mesh_parts.h"
#include "engine/scene/skeleton.h"

namespace kv {

void MeshNode::set_mesh(MeshPtr mesh, SkinPtr skin) {
    // A different mesh drops the coarse form, so set_coarse() has to come after set_mesh(). The
    // same pointer keeps it.
    if (mesh != mesh_) coarse_ = {};
    mesh_ = std::move(mesh);
    skin_ = std::move(skin);
    on_changed();
}

void MeshNode::set_coarse(MeshPtr coarse) {
    coarse_ = std::move(coarse);
    on_changed();
}

void MeshNode::set_material(MaterialPtr material) {
    material_ = std::move(material);
    on_changed();
}

void MeshNode::set_material(int surface, MaterialPtr material) {
    const auto place = static_cast<std::size_t>(surface);
    // Gaps stay null and fall back in material(): setting surface 2 first makes three entries,
    // with 0 and 1 empty.
    if (materials_.size() <= place) materials_.resize(place + 1);
    materials_[place] = std::move(material);
    on_changed();
}

// The surface's own replacement wins, then the one for all, then the mesh's. The last step needs a
// mesh and a valid surface number.
MaterialPtr MeshNode::material(int surface) const {
    const auto place = static_cast<std::size_t>(surface);
    if (place < materials_.size() && materials_[place]) return materials_[place];
    return material_ ? material_ : mesh_->surfaces()[place].material;
}

std::unique_ptr<Node> MeshNode::twin() const {
    auto twin = std::make_unique<MeshNode>(mesh_, skin_);
    twin->coarse_ = coarse_;
    twin->material_ = material_;
    twin->materials_ = materials_;
    return alike(std::move(twin));
}

void MeshNode::show(std::vector<Drawable>& out, const Eye&) {
    if (!mesh_) return;
    // The skin counts only under a direct Skeleton parent; elsewhere the mesh is drawn unposed.
    auto* skeleton = skin_ ? dynamic_cast<Skeleton*>(parent()) : nullptr;
    Drawable drawable{.mesh = mesh_.get()};
    drawable.move(world_place());
    if (skeleton) {
        // Bones can carry corners outside the mesh's box, so the bounds come from the skinning's
        // reach instead.
        const Skeleton::Skinning& skinning = skeleton->skinning(skin_);
        drawable.pose = &skinning.pose;
        drawable.bounds = skinning.reach.transformed(world_place());
    }
    // Twice the half extent is the box's diagonal, scaled by the length of the first axis: a
    // diagonal of 3 at scale 2 changes at 22 * 3 * 2 = 132.
    const float change =
        FAR_SIZES * 2 * glm::length(mesh_->bounds().half()) * glm::length(drawable.place.basis[0]);
    for (std::size_t i = 0; i < mesh_->surfaces().size(); ++i) {
        const MaterialPtr shown = material(static_cast<int>(i));
        if (!shown) continue;
        drawable.surface = static_cast<int>(i);
        drawable.material = shown.get();
        out.push_back(drawable);
        if (!coarse_) continue;
        // The full mesh ends where the coarse one begins. Both entries use the same surface
        // number, which is why their surfaces must match.
        out.back().end = change;
        out.push_back(drawable);
        out.back().mesh = coarse_.get();
        out.back().begin = change;
    }
}

void BatchNode::set_mesh(MeshPtr mesh) {
    mesh_ = std::move(mesh);
    on_changed();
}

void BatchNode::set_material(MaterialPtr material) {
    material_ = std::move(material);
    on_changed();
}

void BatchNode::set_box(const Box3& box) {
    if (box == box_) return;
    box_ = box;
    on_changed();
}

// Keeps the address, not the value, so the centre must outlive its use here.
void BatchNode::set_group(const Vec3* centre, int order) {
    centre_ = centre;
    order_ = order;
    on_changed();
}

std::unique_ptr<Node> BatchNode::twin() const {
    auto twin = std::make_unique<BatchNode>(mesh_, material_);
    twin->instances = instances;
    twin->box_ = box_;
    return alike(std::move(twin));
}

void BatchNode::show(std::vector<Drawable>& out, const Eye&) {
    if (!mesh_) return;
    Drawable drawable{.bounds = world_box(),
                      .mesh = mesh_.get(),
                      .place = world_place(),
                      .instances = &instances,
                      .group_centre = centre_,
                      .order = order_};
    for (const Mesh::Surface& surface : mesh_->surfaces()) {
        drawable.material = (material_ ? material_ : surface.material).get();
        if (drawable.material) out.push_back(drawable);
        // Counts skipped surfaces too, or later ones would be drawn under the wrong number.
        ++drawable.surface;
    }
}

}  // namespace kv
