#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/scene/skeleton.h"

namespace kv {

class MeshNode;

// A copy of the thing that follows a bone of the figure; null without such a bone.
Node3D* put_on_bone(Node3D& figure, std::string_view bone, const Node3D& thing);

// Puts other models on the bones of one. Its skinned meshes share their skins as far as they can,
// so that a pose is worked out once for all of them.
class Dresser {
public:
    explicit Dresser(Node3D& figure);

    // Answers the meshes that it brought. What is tied to no bone goes to the head.
    std::vector<MeshNode*> put_on(const Node3D& part);
    void take_off(std::string_view mesh);
    void finish();  // gives all meshes their skins

private:
    struct Tie {
        MeshNode* mesh;
        std::shared_ptr<Skin> skin;
    };
    void tie(MeshNode& mesh, const Skeleton& from);

    Node3D& figure_;
    Skeleton* skeleton_;  // null when it has none
    std::vector<Tie> ties_;
};

}  // namespace kv
