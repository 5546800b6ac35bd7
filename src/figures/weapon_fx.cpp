/*
 * Replaces the materials of a weapon's surfaces by ones built from a table of graphs. A surface
 * keeps its plain material and waits in a list while worker threads load the pictures; at the
 * start of a frame those whose pictures are there get the new one. Materials and pictures are
 * cached by name and shared, until a sweep drops those that nobody else holds.
 */
#include "figures/weapon_fx.h"

#include <algorithm>

#include "core/tables.h"
#include "engine/engine.h"
#include "figures/meshes.h"
#include "figures/model_reader.h"
#include "figures/shader_builder.h"

namespace kv {
namespace {

const std::string ROOT = "world:/characters/";

}  // namespace

WeaponFx::WeaponFx(const ModelReader& reader, Tables& tables, Engine& engine)
    : reader_(reader), tables_(tables), engine_(engine) {
    engine.tree.frame_start.connect(*this, &WeaponFx::show_ready);
}

std::shared_ptr<const Value> WeaponFx::data() const {
    return tables_.whole(ROOT + "items/weapons/weapon_fx.json");
}

void WeaponFx::apply(Node3D& model, const std::string& key) {
    const auto table = data();
    const Value& graphs = (*table)[key];
    if (graphs.is_null()) return;
    each_mesh(model, [&](MeshNode& mesh) {
        for (int i = 0; i < std::ssize(mesh.mesh()->surfaces()); ++i) {
            const std::string& name = mesh.mesh()->surfaces()[i].name;
            const Value& graph = graphs[name];
            const MaterialPtr plain = mesh.material(i);
            if (graph.is_null() || !plain) continue;
            // The first plain material met under this key gives the base texture, tone and gloss
            // for those that follow.
            auto& look = compiled_[key + "|" + name];
            if (!look) look = compile(graph, *plain);
            waiting_.push_back({mesh, i, look});
        }
    });
    show_ready();
}

std::shared_ptr<const WeaponFx::Compiled> WeaponFx::compile(const Value& graph,
                                                            const Material& plain) {
    const TexturePtr base =
        plain.look() ? plain.look()->textures[StandardLook::ALBEDO] : TexturePtr();
    ShaderBuilder builder;
    auto look = std::make_shared<Compiled>();
    // Building comes first, as it fills the builder's image list that the loop below reads.
    look->material = std::make_shared<Material>(
        builder.build(graph, base != nullptr, plain.shader()->rules.cut_out));
    if (base) look->material->set("base_tex", base);
    if (const StandardLook* known = plain.look()) {
        look->material->set("tone", Vec3(known->albedo.r, known->albedo.g, known->albedo.b));
        look->material->set("gloss", Vec2(known->roughness, known->metallic));
    }
    for (std::size_t i = 0; i < builder.images.size(); ++i) {
        const std::string& image = builder.images[i];
        // Cuts off the wrap mark: "a.png|r" gives "a.png". Both wraps of a path so share one
        // picture.
        look->pictures.push_back(picture(image.substr(0, image.rfind('|'))));
        look->material->set("t" + std::to_string(i), look->pictures.back());
    }
    return look;
}

std::vector<MaterialPtr> WeaponFx::samples() const {
    std::vector<MaterialPtr> samples;
    ShaderBuilder builder;
    const auto table = data();
    for (const auto& [model, graphs] : table->map())
        for (const auto& [surface, graph] : graphs.map())
            for (const bool has_base : {false, true})
                samples.push_back(
                    std::make_shared<Material>(builder.build(graph, has_base, false)));
    return samples;
}

TexturePtr WeaponFx::picture(const std::string& path) {
    auto& known = pictures_[path];
    if (known) return known;
    auto awaited = Texture::awaited(Sampling::mipmaps);
    // The job holds the texture itself but the reader by reference, so the reader has to outlive
    // it.
    engine_.workers.run(
        "weapon picture", Priority::normal,
        [&reader = reader_, awaited, path](StopFlag) { reader.fill(awaited, ROOT + path); });
    return known = awaited;
}

bool WeaponFx::Compiled::is_ready() const {
    // A size of zero tells that a picture isn't filled yet; a graph without pictures is ready at
    // once.
    return std::ranges::all_of(pictures, [](const auto& p) { return p->size() != Vec2(0); });
}

void WeaponFx::show_ready() {
    std::erase_if(waiting_, [](const Waiting& w) {
        if (!w.mesh) return true;
        if (!w.look->is_ready()) return false;
        w.mesh->set_material(w.surface, w.look->material);
        return true;
    });
}

void WeaponFx::forget_unused() {
    // A count of 1 means that the cache alone holds it. The material is asked too, since a mesh
    // may wear it after the look has left the waiting list; looks go first, because they hold the
    // pictures that are counted next.
    std::erase_if(compiled_, [](const auto& entry) {
        return entry.second.use_count() == 1 && entry.second->material.use_count() == 1;
    });
    std::erase_if(pictures_, [](const auto& entry) { return entry.second.use_count() == 1; });
}

void WeaponFx::clear() {
    waiting_.clear();
    compiled_.clear();
    pictures_.clear();
}

}  // namespace kv
