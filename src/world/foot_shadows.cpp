/*
 * Lays a soft dark quad under people's feet, rebuilt from nothing before every draw. Once in the
 * tree, place() is tied to the tree's before_draw signal; it empties the batch and runs add() for
 * the player's own actor and then the others. Each add() appends at most one instance, tilted by
 * lying_at() to the slope that the map base's ground has there. Nothing is kept from frame to
 * frame, so nobody has to be removed.
 */
#include "world/foot_shadows.h"

#include <glm/geometric.hpp>

#include "engine/base/tree.h"
#include "engine/render/material.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "scenery/gfx.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

// Alpha falls from the middle to nothing at radius 1: halfway out, inside is 0.75 and the factor
// 0.5625. In the corners the dot product exceeds 1, so without max() the square would darken them
// again.
constexpr const char* SPOT = R"(
void fragment(Frag f, inout Surface s) {
    float inside = max(1.0 - dot(f.uv, f.uv), 0.0);
    s.colour = vec3(0.05, 0.05, 0.09);
    s.alpha = f.colour.a * inside * inside;
}
)";

// From -1 to 1, its coordinates too.
MeshPtr square() {
    const SurfaceRules rules{.blend = Blend::mix,
                             .lit = false,
                             .depth_write = false,
                             .two_sided = true,
                             .casts_shadow = false};
    const auto material = std::make_shared<Material>(
        std::make_shared<Shader>("", SPOT, std::vector<Shader::Parameter>{}, rules));
    material->priority = -1;  // below everything else that is blended
    MeshData mesh;
    mesh.positions = {{-1, 0, -1}, {1, 0, -1}, {-1, 0, 1}, {1, 0, 1}};
    mesh.coordinates = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
    mesh.surfaces = {{.indices = {0, 2, 1, 1, 2, 3}, .material = material}};
    return Mesh::make(std::move(mesh));
}

// How much the ground rises eastwards and southwards; not at all on what stands there.
Vec2 slope(const Gfx* gfx, Vec3 feet) {
    constexpr float STEP = 0.15f, ON_GROUND = 0.05f;
    const MapBase* base = gfx ? gfx->base_at(feet.x, feet.z) : nullptr;
    if (!base || !base->ground) return {0, 0};
    const auto height = [&](float x, float z) {
        return base->ground->height_at(feet.x + x, feet.z + z);
    };
    if (std::abs(height(0, 0) - feet.y) > ON_GROUND) return {0, 0};
    // Rise per unit over both sides: 0.03 higher in the east and 0.03 lower in the west give 0.06
    // / 0.3 = 0.2.
    return Vec2(height(STEP, 0) - height(-STEP, 0), height(0, STEP) - height(0, -STEP)) /
           (2 * STEP);
}

}  // namespace

Mat3 lying_at(const Gfx* gfx, Vec3 feet, float half) {
    const Vec2 rise = slope(gfx, feet);
    // By columns: x and z gain height with the slope, y stays upright. With half 0.6 and a rise of
    // 0.5 eastwards, the eastern edge lies 0.3 higher than the middle.
    return {half, half * rise.x, 0, 0, 1, 0, 0, half * rise.y, half};
}

FootShadows::FootShadows(Entities& entities)
    : entities_(entities), spots_(make<BatchNode>(square())) {
    spots_.set_sight({.shadow = ShadowMode::off});
}

void FootShadows::ready() { tree().before_draw.connect(*this, &FootShadows::place); }

void FootShadows::place() {
    spots_.instances.clear();
    add(entities_.own);
    for (const auto& [obj, actor] : entities_.objects()) add(*actor);
}

void FootShadows::add(const Actor& actor) {
    constexpr float RANGE = 30, DARK = 0.7f, BESIDE_SHADOW = 0.4f, WIDE = 2, ABOVE = 0.012f;
    if (!actor.node || !actor.body->visible() || actor.crowd_hidden || actor.swimming) return;
    const Vec3 feet = actor.at() - Vec3(0, actor.hover, 0);
    const float away = glm::distance(entities_.world.camera().world_position(), feet);
    if (away > RANGE) return;
    const float half = actor.radius * WIDE;
    const Gfx* gfx = tree().find_service<Gfx>();
    const bool casts = gfx && gfx->env().shadows.on && !actor.no_shadow;
    // Full strength up to half of RANGE, then fading to zero at its end, so that no spot pops up:
    // at 22.5 of 30 the factor is 0.5.
    const float dark = (casts ? BESIDE_SHADOW : DARK) * std::min(1.0f, 2 * (1 - away / RANGE));
    spots_.instances.push_back(Instance::at({lying_at(gfx, feet, half), feet + Vec3(0, ABOVE, 0)},
                                            WHITE.with_alpha(dark)));
}

}  // namespace kv
