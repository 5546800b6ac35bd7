#pragma once

#include "engine/scene/mesh_node.h"

namespace kv {

// The glowing ring on the ground where the player has sent his character.
class DestMarker : public Node3D {
public:
    void warm(Vec3 at);  // its shader is built before it is needed
    void show_at(Vec3 at, Vec3 normal = {0, 1, 0});
    void dismiss();

    Ref<Node3D> follow;  // whoever comes near has arrived

    void ready() override;
    void update(double dt) override;

private:
    void set_alpha(float alpha);

    MaterialPtr material_;
    double elapsed_ = 0;  // seconds, since it was shown or began to fade
    bool fading_ = false;
    bool warming_ = false;
};

}  // namespace kv
