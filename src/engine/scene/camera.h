#pragma once

#include <optional>

#include "engine/render/eye.h"
#include "engine/scene/node3d.h"

namespace kv {

struct Ray {
    Vec3 from, way;  // of length 1

    Vec3 at(float distance) const { return from + way * distance; }
};

// Looks along its -z. Points of the picture are in interface units from the top left corner.
class Camera : public Node3D {
public:
    Eye lens;  // its place comes from the node

    Eye eye() const;

    void make_current();

    std::optional<Vec2> to_screen(Vec3 point) const;  // nothing when it lies behind
    Ray ray_through(Vec2 point) const;
    std::array<Plane, 6> planes() const;  // by `Eye::Side`; normals point out of what is seen

    std::unique_ptr<Node> twin() const override;

private:
    float aspect() const;
};

}  // namespace kv
