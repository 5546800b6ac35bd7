#pragma once

#include <vector>

#include "engine/render/mesh.h"
#include "engine/scene/node3d.h"

namespace kv {

struct VisualState;

// The light around an enchanted or augmented weapon.
struct WeaponGlow {
    Vec3 colour{0};
    float strength = 0;  // 0: none

    static WeaponGlow of(const VisualState& state);
    MaterialPtr material() const;
    friend bool operator==(const WeaponGlow&, const WeaponGlow&) = default;
};

// Puts shells around the figure's weapon, or around both of a pair.
std::vector<Ref<Node3D>> add_shells(Node3D& figure, const MaterialPtr& light);

}  // namespace kv
