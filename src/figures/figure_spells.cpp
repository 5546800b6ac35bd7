/*
 * Turns the bits of an effect into changes of a figure's nodes and undoes them. cast_spells hangs
 * a modifier on the skeleton and swaps materials, leaving the old ones on each mesh as extra data,
 * from which lift_spells restores them. A lift has to come before the next cast, or stone would be
 * remembered as the old material.
 */
#include "figures/figure_spells.h"

#include <vector>

#include "engine/scene/skeleton.h"
#include "figures/meshes.h"
#include "figures/visual_state.h"

namespace kv {
namespace {

enum Bits : std::int32_t { STONE = 2048, BIG_HEAD = 8192 };

constexpr float GROWTH = 0.8f;  // of a head, beside its usual size

class BigHead : public SkeletonModifier {
public:
    void modify(Skeleton& skeleton, double dt) override {
        constexpr double GROWING = 0.4;  // seconds
        const int head = skeleton.find("Bip01_Head");
        if (head < 0) return;
        // The age stops at 0.4 s: after 0.2 s the head is 1.4 times its size, at the end 1.8
        // times, and it stays so.
        age_ = std::min(age_ + dt, GROWING);
        JointPlace place = skeleton.pose(head);
        place.scale *= 1 + GROWTH * static_cast<float>(age_ / GROWING);
        skeleton.set_pose(head, place);
    }

private:
    double age_ = 0;
};

// What a mesh was made of before it turned into stone.
struct Flesh {
    std::vector<MaterialPtr> materials;
};

}  // namespace

MaterialPtr stone_material() {
    // The grain follows from the vertex position, so it needs no texture coordinates; the old
    // colour counts only by its brightness.
    auto shader = std::make_shared<const Shader>(
        "void vertex(inout Vertex v) { v.extra = vec4(v.position, 0); }",
        R"(void fragment(Frag f, inout Surface s) {
    vec3 p = f.extra.xyz * 90.0;
    float grain = sin(p.x + 2.0 * sin(p.y * 0.7)) * sin(p.y * 1.3 + sin(p.z)) * sin(p.z * 0.9);
    float bright = dot(s.colour, vec3(0.3, 0.6, 0.1));
    s.colour = vec3(0.6, 0.61, 0.64) * (0.75 + 0.35 * bright + 0.12 * grain);
})",
        std::vector<Shader::Parameter>{}, SurfaceRules{.two_sided = true});
    return std::make_shared<Material>(std::move(shader));
}

bool cast_spells(Node3D& figure, const VisualState& state) {
    auto* skeleton = figure.find_below<Skeleton>();
    if ((state.abnormal & BIG_HEAD) && skeleton) skeleton->make<BigHead>();
    if (!(state.abnormal & STONE)) return false;
    // One material serves all surfaces, while the old ones are kept by surface index.
    const MaterialPtr material = stone_material();
    each_mesh(figure, [&](MeshNode& mesh) {
        Flesh flesh;
        for (int i = 0; i < std::ssize(mesh.mesh()->surfaces()); ++i) {
            flesh.materials.push_back(mesh.material(i));
            mesh.set_material(i, material);
        }
        mesh.set_extra(std::move(flesh));
    });
    return true;
}

float grown_by(const VisualState& state, float height) {
    constexpr float HEAD = 0.22f;  // of the whole
    // At a height of 2 the head takes 0.44 and grows by 0.8 of that, 0.352.
    return state.abnormal & BIG_HEAD ? GROWTH * HEAD * height : 0;
}

void lift_spells(Node3D& figure) {
    if (auto* head = figure.find_below<BigHead>()) head->free_now();
    each_mesh(figure, [](MeshNode& mesh) {
        const auto* flesh = mesh.extra<Flesh>();
        // A mesh without this record was not turned to stone and keeps its materials.
        if (!flesh) return;
        for (int i = 0; i < std::ssize(flesh->materials); ++i)
            mesh.set_material(i, flesh->materials[i]);
        mesh.drop_extra<Flesh>();
    });
}

}  // namespace kv
