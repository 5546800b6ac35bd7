#pragma once

#include <deque>
#include <map>

#include "engine/render/mesh.h"
#include "figures/player_look.h"
#include "world/actor.h"

namespace kv {

class Entities;

// Players of a crowd as plain meshes that stand still. Each look is baked once in a run.
class LiteFigures : public Node {
public:
    explicit LiteFigures(Entities& entities) : entities_(entities) {}

    // The player's own, else that of his body, else null: it is on its way.
    MeshPtr mesh_of(const Actor& actor);
    MeshPtr chest();  // that sellers become
    static constexpr float CHEST_SIZE = 0.2f;

    void ready() override;
    void update(double dt) override;

private:
    MeshPtr bake(std::unique_ptr<Node3D> figure);
    MeshPtr plain(const std::string& model);

    Entities& entities_;
    // Null: there is nothing to be seen, or not yet.
    std::map<std::string, MeshPtr> looks_, models_;
    std::deque<PlayerLook> wanted_;  // of `looks_`, to be baked
    std::size_t most_ = 0;
};

}  // namespace kv
