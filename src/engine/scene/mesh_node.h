#pragma once

#include "engine/render/mesh.h"
#include "engine/scene/visual.h"

namespace kv {

struct Skin;
using SkinPtr = std::shared_ptr<const Skin>;

// Shows a mesh. With a skin it follows the bones of the skeleton that is its parent.
class MeshNode : public Visual {
public:
    explicit MeshNode(MeshPtr mesh = {}, SkinPtr skin = {})
        : Visual(MESH), mesh_(std::move(mesh)), skin_(std::move(skin)) {}

    const MeshPtr& mesh() const { return mesh_; }
    const SkinPtr& skin() const { return skin_; }
    void set_mesh(MeshPtr mesh, SkinPtr skin = {});  // also after the mesh was rewritten
    // Shown in its place from so far away that nobody sees a difference. It has the same surfaces,
    // and goes with the mesh.
    void set_coarse(MeshPtr coarse);

    // In place of the mesh's own materials; null: its own again.
    void set_material(MaterialPtr material);
    void set_material(int surface, MaterialPtr material);
    MaterialPtr material(int surface) const;  // as it is drawn

    Box3 box() const override { return mesh_ ? mesh_->bounds() : Box3{}; }
    std::unique_ptr<Node> twin() const override;

private:
    void show(std::vector<Drawable>& out, const Eye& eye) override;

    MeshPtr mesh_, coarse_;
    SkinPtr skin_;
    MaterialPtr material_;                // of all surfaces
    std::vector<MaterialPtr> materials_;  // of single ones; may be shorter
};

// One mesh in many places: all of it with a material given here, or each surface with its own.
class BatchNode : public Visual {
public:
    explicit BatchNode(MeshPtr mesh, MaterialPtr material = {})
        : Visual(MESH), mesh_(std::move(mesh)), material_(std::move(material)) {}

    const MeshPtr& mesh() const { return mesh_; }
    void set_mesh(MeshPtr mesh);
    const MaterialPtr& material() const { return material_; }
    void set_material(MaterialPtr material);

    // Relative to the node. Only these go to the graphics card; changes show in the next frame.
    std::vector<Instance> instances;
    // What holds them all, in the node's space. Without it each is culled by itself.
    void set_box(const Box3& box);
    Box3 box() const override { return box_; }

    // Blended batches with the same centre are drawn together, in this order. It stays where it is
    // as long as they do.
    void set_group(const Vec3* centre, int order);

    std::unique_ptr<Node> twin() const override;

private:
    void show(std::vector<Drawable>& out, const Eye& eye) override;

    MeshPtr mesh_;
    MaterialPtr material_;
    Box3 box_;
    const Vec3* centre_ = nullptr;
    int order_ = 0;
};

}  // namespace kv
