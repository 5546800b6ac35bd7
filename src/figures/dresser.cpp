/*
 * Dresses a figure by copying meshes under its skeleton and rewriting their skins to its bones,
 * matched by name. Each tie joins a mesh to its rewritten skin, and meshes with equal bones and
 * nearly equal matrices hold the same skin object. The meshes get these skins only in finish,
 * which therefore has to follow the last put_on.
 */
#include "figures/dresser.h"

#include <algorithm>

#include "engine/scene/mesh_node.h"
#include "figures/cloth.h"

namespace kv {
namespace {

// The same skin on other bones of the same names. What follows a missing bone goes with the next
// one above it.
std::shared_ptr<Skin> on_bones_of(const Skeleton& to, const Skeleton& from, const Skin& skin) {
    auto moved = std::make_shared<Skin>(skin);
    for (std::size_t i = 0; i < skin.bones.size(); ++i) {
        int bone = skin.bones[i];
        int& found = moved->bones[i];
        // Climbs from a bone that the figure lacks to its parent, putting the rest place in front
        // of the matrix each time, so that the vertices keep their rest position relative to the
        // bone that takes over. With finger and hand missing, the matrix for the forearm is
        // rest(hand) * rest(finger) * to_bone.
        while ((found = to.find(from.bones()[bone].name)) < 0 && from.bones()[bone].parent >= 0) {
            const Transform3 rest = from.bones()[bone].rest.whole();
            moved->to_bone[i] = rest * moved->to_bone[i];
            if (i < moved->reach.size()) moved->reach[i] = moved->reach[i].transformed(rest);
            bone = from.bones()[bone].parent;
        }
        // When even the topmost bone has no match, the index is still negative, and bone 0 takes
        // over.
        found = std::max(found, 0);
        // Makes up for a different build of the two bones: 1.2 on the figure against 1.0 in the
        // part stretches by 1.2.
        const Transform3 stretch =
            JointPlace{.scale = to.bones()[found].build / from.bones()[bone].build}.whole();
        moved->to_bone[i] = stretch * moved->to_bone[i];
        if (i < moved->reach.size()) moved->reach[i] = moved->reach[i].transformed(stretch);
    }
    return moved;
}

// Rounded in their files.
bool near(const Transform3& a, const Transform3& b) {
    constexpr float LEAST = 1e-5f;
    float most = glm::distance(a.origin, b.origin);
    for (int i = 0; i < 3; ++i) most = std::max(most, glm::distance(a.basis[i], b.basis[i]));
    return most < LEAST;
}

}  // namespace

Node3D* put_on_bone(Node3D& figure, std::string_view bone, const Node3D& thing) {
    auto* skeleton = figure.find_below<Skeleton>();
    Attachment* holder = skeleton ? skeleton->attach(bone) : nullptr;
    return holder ? static_cast<Node3D*>(&holder->add(copy_of(thing))) : nullptr;
}

Dresser::Dresser(Node3D& figure) : figure_(figure), skeleton_(figure.find_below<Skeleton>()) {
    if (!skeleton_) return;
    // The figure's own meshes are tied first, so what is put on later can share their skins.
    for (const auto& child : skeleton_->children())
        if (auto* mesh = dynamic_cast<MeshNode*>(child.get()); mesh && mesh->skin())
            tie(*mesh, *skeleton_);
}

void Dresser::tie(MeshNode& mesh, const Skeleton& from) {
    auto skin = on_bones_of(*skeleton_, from, *mesh.skin());
    const auto same = std::ranges::find_if(ties_, [&](const Tie& known) {
        return known.skin->bones == skin->bones &&
               std::ranges::equal(known.skin->to_bone, skin->to_bone, near);
    });
    if (same != ties_.end()) {
        // A shared skin has to reach as far as both meshes do, so their reaches are united bone by
        // bone.
        for (std::size_t i = 0; i < skin->reach.size(); ++i)
            same->skin->reach[i] = same->skin->reach[i].united(skin->reach[i]);
        skin = same->skin;
    }
    ties_.push_back({&mesh, std::move(skin)});
}

std::vector<MeshNode*> Dresser::put_on(const Node3D& part) {
    std::vector<MeshNode*> meshes;
    if (!skeleton_) return meshes;
    const auto* from = part.find_below<Skeleton>();
    if (!from) {
        if (Node3D* put = put_on_bone(figure_, "Bip01_Head", part))
            if (auto* mesh = put->find_below<MeshNode>()) meshes.push_back(mesh);
        return meshes;
    }
    // A part with a cloth shape keeps its own skeleton, as a child of the figure's, and its meshes
    // stay untied.
    if (const auto* shape = part.extra<ClothShape>()) {
        auto& cloth = static_cast<Skeleton&>(skeleton_->add(copy_of(*from)));
        cloth.make<Cloth>(*shape);
        if (auto* mesh = cloth.child<MeshNode>()) meshes.push_back(mesh);
        return meshes;
    }
    for (const auto& child : from->children()) {
        if (const auto* mesh = dynamic_cast<const MeshNode*>(child.get())) {
            auto& worn = static_cast<MeshNode&>(skeleton_->add(copy_of(*mesh)));
            tie(worn, *from);
            meshes.push_back(&worn);
        } else if (const auto* follower = dynamic_cast<const Attachment*>(child.get())) {
            Attachment* bone = skeleton_->attach(from->bones()[follower->bone()].name);
            for (const auto& thing : follower->children())
                if (auto* worn =
                        bone ? dynamic_cast<MeshNode*>(&bone->add(copy_of(*thing))) : nullptr)
                    meshes.push_back(worn);
        }
    }
    return meshes;
}

void Dresser::take_off(std::string_view name) {
    auto* mesh = name.empty() ? nullptr : dynamic_cast<MeshNode*>(figure_.find_below(name));
    if (!mesh) return;
    // The tie goes first: it holds a bare pointer, which finish would follow.
    std::erase_if(ties_, [&](const Tie& tie) { return tie.mesh == mesh; });
    mesh->take();
}

void Dresser::finish() {
    for (const auto& [mesh, skin] : ties_) mesh->set_mesh(mesh->mesh(), skin);
}

}  // namespace kv
