/*
 * Keeps a pose for the bones and derives from it, when asked, their places in the skeleton and the
 * matrices that skinned meshes need. A change marks the places as unknown, raises the pose number
 * and tells the children; the next reader works them out again. Modifiers write to a copy of the
 * clip's pose, so their changes don't pile up from run to run.
 */
#include "engine/scene/skeleton.h"

#include <algorithm>
#include <cassert>

#include "engine/base/tree.h"
#include "engine/render/mesh.h"
#include "engine/scene/world3d.h"

namespace kv {

// A quaternion can't hold a mirroring, so it goes into the sign of the z scale. A basis with the
// diagonal (1, 1, -2) gives no turn and the scale (1, 1, -2), from which whole() builds it again.
// Skew is lost.
JointPlace JointPlace::of(const Transform3& place) {
    const Mat3& m = place.basis;
    const Mat3 turn = unscaled(m);
    const float mirror = glm::determinant(m) < 0 ? -1.0f : 1.0f;
    return {place.origin,
            glm::quat_cast(Mat3(turn[0], turn[1], turn[2] * mirror)),
            {glm::length(m[0]), glm::length(m[1]), glm::length(m[2]) * mirror}};
}

Transform3 JointPlace::whole() const {
    const Mat3 m = glm::mat3_cast(turn);
    return {{m[0] * scale.x, m[1] * scale.y, m[2] * scale.z}, move};
}

JointPlace JointPlace::mixed(const JointPlace& other, float share) const {
    // The `kv::` is needed because this method's own name hides the free function.
    return {glm::mix(move, other.move, share), kv::mixed(turn, other.turn, share),
            glm::mix(scale, other.scale, share)};
}

void Skin::cover(const MeshData& mesh) {
    reach.resize(bones.size());
    for (std::size_t corner = 0; corner < mesh.joints.size(); ++corner)
        for (int i = 0; i < 4; ++i) {
            const std::size_t joint = mesh.joints[corner][i];
            // A joint without weight doesn't move the corner and would only make the box larger.
            // Boxes from earlier calls are kept, so several meshes can share a skin.
            if (mesh.weights[corner][i] > 0 && joint < bones.size())
                reach[joint].add(to_bone[joint] * mesh.positions[corner]);
        }
}

// --- the skeleton ---

Skeleton::Skeleton(Bones bones) : Node3D(0), bones_(std::move(bones)) {
    pose_.reserve(bones_->size());
    for (const Bone& bone : *bones_) pose_.push_back(bone.rest);
}

std::unique_ptr<Node> Skeleton::twin() const { return alike(std::make_unique<Skeleton>(bones_)); }

int Skeleton::find(std::string_view name) const {
    const auto same = [](char a, char b) {
        return a == b || (a == ' ' ? b == '_' : a == '_' && b == ' ');
    };
    const auto found = std::ranges::find_if(
        *bones_, [&](const Bone& bone) { return std::ranges::equal(bone.name, name, same); });
    return found == bones_->end() ? -1 : static_cast<int>(found - bones_->begin());
}

void Skeleton::set_pose(int bone, const JointPlace& place) {
    // A pose set from outside the modifiers makes pose() read the clip's again, without what they
    // changed, until they next run.
    if (!modifying_) modified_now_ = false;
    (modifying_ ? modified_ : pose_)[bone] = place;
    posed();
}

// After the first change the children know, so further ones cost nothing until somebody reads the
// places. The flag falls before they are told, as they may ask for a bone at once.
void Skeleton::posed() {
    if (!places_known_) return;
    places_known_ = false;
    ++pose_number_;
    for_each_child([](Node3D& child) {
        child.moved();
        child.on_changed();
    });
}

const Transform3& Skeleton::bone_place(int bone) const { return places()[bone]; }

const std::vector<Transform3>& Skeleton::places() const {
    if (places_known_) return places_;
    places_known_ = true;
    places_.resize(bones_->size());
    for (std::size_t i = 0; i < places_.size(); ++i) {
        const int parent = (*bones_)[i].parent;
        // One pass is enough because a parent's place is ready before its children's. If bone 0 is
        // moved up by 1 and its child by 0.5, the child stands at 1.5.
        assert(parent < static_cast<int>(i));
        places_[i] = parent < 0 ? pose()[i].whole() : places_[parent] * pose()[i].whole();
    }
    return places_;
}

Attachment* Skeleton::attach(std::string_view name) {
    const int bone = find(name);
    if (bone < 0) return nullptr;
    // Asking twice for a bone gives the same node.
    for (const auto& child : children())
        if (auto* found = dynamic_cast<Attachment*>(child.get()); found && found->bone() == bone)
            return found;
    return &make<Attachment>(bone);
}

void Skeleton::run_modifiers(double dt) {
    modified_ = pose_;
    modifying_ = modified_now_ = true;
    // Tells the children even if no modifier sets a bone, since the last run's changes are gone
    // with the fresh copy.
    posed();
    for (const auto& child : children())
        if (auto* modifier = dynamic_cast<SkeletonModifier*>(child.get()))
            modifier->modify(*this, dt);
    modifying_ = false;
}

const Skeleton::Skinning& Skeleton::skinning(const SkinPtr& skin) {
    const auto found = std::ranges::find(used_, skin, [](const auto& used) { return used->skin; });
    Used* used = found == used_.end() ? nullptr : found->get();
    if (!used) {
        // A count of 1 means that this list alone still holds the skin.
        std::erase_if(used_, [](const auto& old) { return old->skin.use_count() == 1; });
        used = used_.emplace_back(std::make_unique<Used>()).get();
        used->skin = skin;
    }
    const auto& now = places();
    // Meshes with the same skin share one calculation for a pose. A new entry starts at 0 and the
    // pose number at 1, so it is worked out the first time.
    if (used->pose == pose_number_) return used->skinning;
    used->pose = pose_number_;
    auto& [pose, reach] = used->skinning;
    pose.bones.resize(skin->bones.size());
    reach = {};
    for (std::size_t i = 0; i < skin->bones.size(); ++i) {
        const Transform3& bone = now[skin->bones[i]];
        // Leads from the mesh to the bone as it was tied, then to where the bone is now.
        const Instance rows = Instance::at(bone * skin->to_bone[i]);
        pose.bones[i] = {rows.x, rows.y, rows.z};
        if (i < skin->reach.size()) reach = reach.united(skin->reach[i].transformed(bone));
    }
    return used->skinning;
}

// --- what stands below it ---

Transform3 Attachment::in_parent() const {
    const auto* skeleton = dynamic_cast<const Skeleton*>(parent());
    return skeleton ? skeleton->bone_place(bone_) * place() : place();
}

std::unique_ptr<Node> Attachment::twin() const {
    return alike(std::make_unique<Attachment>(bone_));
}

void SkeletonModifier::enter() {
    skeleton_ = dynamic_cast<Skeleton*>(parent());
    if (!skeleton_) return;
    auto& all = service<Worlds>().skeletons_;
    if (std::ranges::find(all, skeleton_) == all.end()) all.push_back(skeleton_);
}

void SkeletonModifier::exit() {
    if (!skeleton_) return;
    const auto is_other = [this](const auto& child) {
        return child.get() != this && child->in_tree() &&
               dynamic_cast<const SkeletonModifier*>(child.get());
    };
    // The skeleton stays listed while another modifier below it is in the tree.
    if (std::ranges::none_of(skeleton_->children(), is_other))
        std::erase(service<Worlds>().skeletons_, skeleton_);
    skeleton_ = nullptr;
}

}  // namespace kv
