/*
 * Turns a figure's enchantment or augmentation into a light around its weapon. The visual state
 * becomes a small value of colour and strength, that value becomes a material, and the material
 * goes on extra mesh nodes beside the weapon's own. An enchantment that reaches a level wins over
 * an augmentation.
 */
#include "figures/weapon_glow.h"

#include <algorithm>

#include "engine/scene/mesh_node.h"
#include "faces/figure.h"
#include "figures/visual_state.h"

namespace kv {
namespace {

struct Level {
    int enchant;  // from this on
    WeaponGlow glow;
};
// Kept from the highest level down, as the search takes the first that fits: +12 fails 16 and gets
// the light of 10.
const Level LEVELS[]{{16, {{1, 0.22f, 0.1f}, 1.5f}},
                     {10, {{0.75f, 0.35f, 1}, 1.25f}},
                     {7, {{0.2f, 0.45f, 1}, 1.1f}},
                     {4, {{0.35f, 0.75f, 1}, 0.7f}}};

// Augmentations whose first option is below this do not shine.
constexpr int FIRST_SHINING_OPTION = 1000;

// Licks around the weapon, brightest where that turns away from the eye.
ShaderPtr shell_shader() {
    // The vertex part keeps the unmoved position in extra, so the flow stays on the weapon while
    // the shell swells between 0.25 and 1.25 of its thickness.
    return std::make_shared<const Shader>(
        R"(void vertex(inout Vertex v) {
    v.extra = vec4(v.position, 0);
    float lick = sin(v.position.x * 70.0 - seconds * 9.0 + v.position.y * 50.0);
    v.position += v.normal * thickness * (0.75 + 0.5 * lick);
})",
        R"(void fragment(Frag f, inout Surface s) {
    float rim = 1.0 - abs(dot(f.normal, normalize(eye - f.position)));
    float flow = sin(f.extra.x * 45.0 - seconds * 5.0 + 2.0 * sin(f.extra.y * 60.0 + seconds * 3.0));
    s.colour = glow * (1.0 + 0.5 * flow);
    s.alpha = clamp((0.25 + 0.5 * rim) * strength * (0.75 + 0.25 * flow), 0.0, 0.9);
})",
        std::vector<Shader::Parameter>{{"glow", Vec3(0)}, {"strength", 0.0f}, {"thickness", 0.0f}},
        SurfaceRules{
            .blend = Blend::mix, .lit = false, .depth_write = false, .casts_shadow = false});
}

// A shield in the other hand stays as it is.
struct Weapons {
    std::int32_t item = 0;
    std::vector<MeshNode*> meshes;

    // The first mark met decides the item. A later mark with the same item is the other of a pair,
    // and one with another item switches collecting off below it.
    void find(Node& node, bool inside) {
        if (const auto* mark = node.extra<WeaponMark>()) {
            if (item == 0) item = mark->item;
            inside = mark->item == item;
        }
        if (auto* mesh = dynamic_cast<MeshNode*>(&node); mesh && mesh->mesh() && inside)
            meshes.push_back(mesh);
        for (const auto& child : node.children()) find(*child, inside);
    }
};

}  // namespace

WeaponGlow WeaponGlow::of(const VisualState& state) {
    const auto level =
        std::ranges::find_if(LEVELS, [&](const Level& l) { return state.enchant >= l.enchant; });
    if (level != std::end(LEVELS)) return level->glow;
    // The low 16 bits hold the first option. With 2500 the whole division gives 2, so the strength
    // is 0.7.
    const int first = state.aug & 0xFFFF;
    if (first < FIRST_SHINING_OPTION) return {};
    return {{0.3f, 0.9f, 0.75f}, 0.4f + 0.15f * static_cast<float>(first / FIRST_SHINING_OPTION)};
}

MaterialPtr WeaponGlow::material() const {
    auto light = std::make_shared<Material>(shell_shader());
    light->set("glow", colour);
    light->set("strength", strength);
    light->set("thickness", 0.0016f + 0.0014f * strength);
    return light;
}

std::vector<Ref<Node3D>> add_shells(Node3D& figure, const MaterialPtr& light) {
    std::vector<Ref<Node3D>> shells;
    Weapons weapons;
    weapons.find(figure, false);
    // The search has ended before the first shell is made, so no shell is taken for a weapon.
    for (MeshNode* mesh : weapons.meshes) {
        auto& shell = mesh->parent()->make<MeshNode>(mesh->mesh(), mesh->skin());
        shell.set_name("enchant_shell");
        shell.set_place(mesh->place());
        shell.set_material(light);
        shells.emplace_back(shell);
    }
    return shells;
}

}  // namespace kv
