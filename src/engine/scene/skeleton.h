#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/render/drawn_world.h"
#include "engine/scene/node3d.h"

namespace kv {

struct MeshData;

// A place in parts that can be mixed: scaled first, then turned, then moved.
struct JointPlace {
    Vec3 move{0};
    Turn turn{1, 0, 0, 0};
    Vec3 scale{1};

    static JointPlace of(const Transform3& place);
    Transform3 whole() const;
    JointPlace mixed(const JointPlace& other, float share) const;
};

struct Bone {
    std::string name;
    int parent = -1;  // always a smaller number than its own
    JointPlace rest;  // in the parent
    // How deep, long and broad a body is there beside one whose mesh is tied as its bones rest.
    // Clothes of such a one fit when they are stretched alike.
    Vec3 build{1};
};

// What ties meshes to bones. A corner's joints are numbers in these lists.
struct Skin {
    std::vector<int> bones;
    std::vector<Transform3> to_bone;  // from the mesh to each bone, as they were tied
    std::vector<Box3> reach;          // of the corners that follow each bone, in its space

    void cover(const MeshData& mesh);  // adds what the mesh needs to `reach`
};
using SkinPtr = std::shared_ptr<const Skin>;

class Attachment;

// Bones and how they stand now. Whatever is asked is right at once. Skinned meshes, attachments
// and modifiers are its children.
class Skeleton : public Node3D {
public:
    using Bones = std::shared_ptr<const std::vector<Bone>>;

    explicit Skeleton(Bones bones);

    const std::vector<Bone>& bones() const { return *bones_; }
    int find(std::string_view bone) const;  // blanks equal underscores; -1: there is none

    const JointPlace& pose(int bone) const { return pose()[bone]; }  // in its parent
    void set_pose(int bone, const JointPlace& place);
    const Transform3& bone_place(int bone) const;  // in the skeleton
    Transform3 world_bone_place(int bone) const { return world_place() * bone_place(bone); }

    // The node that follows a bone; null when there is no such bone.
    Attachment* attach(std::string_view bone);

    void run_modifiers(double dt);

    // What the renderer needs to draw meshes with a skin.
    struct Skinning {
        Pose pose;
        Box3 reach;  // of all that follows its bones, in the skeleton
    };
    const Skinning& skinning(const SkinPtr& skin);

    std::unique_ptr<Node> twin() const override;

private:
    struct Used {
        SkinPtr skin;
        Skinning skinning;
        std::uint64_t pose = 0;
    };

    const std::vector<JointPlace>& pose() const { return modified_now_ ? modified_ : pose_; }
    void posed();
    const std::vector<Transform3>& places() const;

    Bones bones_;
    std::vector<JointPlace> pose_;      // as the clip has it
    std::vector<JointPlace> modified_;  // and after the modifiers
    bool modifying_ = false, modified_now_ = false;
    mutable std::vector<Transform3> places_;
    mutable bool places_known_ = false;
    std::uint64_t pose_number_ = 1;
    std::vector<std::unique_ptr<Used>> used_;
};

// Follows a bone of the skeleton that is its parent; its own place is relative to the bone.
class Attachment : public Node3D {
public:
    explicit Attachment(int bone) : Node3D(0), bone_(bone) {}
    int bone() const { return bone_; }
    std::unique_ptr<Node> twin() const override;

private:
    Transform3 in_parent() const override;
    int bone_;
};

// Changes bones of the skeleton that is its parent, after the clip and in the order of children. It
// starts from the clip's pose each time, and adds or takes out no node.
class SkeletonModifier : public Node {
public:
    virtual void modify(Skeleton& skeleton, double dt) = 0;

    void enter() final;
    void exit() final;

private:
    Skeleton* skeleton_ = nullptr;
};

}  // namespace kv
