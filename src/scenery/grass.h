#pragma once

#include <map>

#include "engine/base/errand.h"
#include "engine/base/node.h"
#include "scenery/gfx.h"

namespace kv {

class MeshNode;

// Grass around the camera, on the ground of the loaded squares. It grows tile by tile.
class Grass : public Node {
public:
    Grass(World3D& world, const Gfx& gfx);

    void update(double dt) override;

private:
    using Tile = std::pair<int, int>;  // by its number along x and z

    void forget_far(Vec3 eye);
    void grow_next(Vec3 eye);

    World3D& world_;
    const Gfx& gfx_;
    std::map<Tile, Ref<MeshNode>> tiles_;  // null where nothing grows
    int grown_for_ = 0;                    // tufts on a square unit
    Errand<MeshPtr> growing_;
    Tile next_;  // that is growing
};

}  // namespace kv
