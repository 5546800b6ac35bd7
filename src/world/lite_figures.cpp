#include "world/lite_figures.h"

#include <algorithm>

#include "core/device.h"
#include "core/hang_watch.h"
#include "engine/base/tree.h"
#include "engine/files/files.h"
#include "engine/render/material.h"
#include "engine/scene/bake.h"
#include "faces/figure.h"
#include "figures/appearance.h"
#include "world/entities.h"
#include "world/figure_loader.h"

namespace kv {
namespace {

std::string file_of(const std::string& model) {
    return fmt::format("{}{}/{}.glb", Appearance::ROOT, model, model);
}

MeshPtr brown_box() {
    constexpr Vec3 HALF(0.1f, 0.07f, 0.07f);
    StandardLook look;
    look.albedo = {0.45f, 0.3f, 0.16f};
    MeshData mesh;
    mesh.surfaces = {{.material = std::make_shared<Material>(look)}};
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : {-1.0f, 1.0f}) {
            Vec3 out(0), u(0), v(0);
            // Turning v along with side keeps u x v equal to out, so one order of indices winds
            // all six faces alike.
            out[axis] = side, u[(axis + 1) % 3] = 1, v[(axis + 2) % 3] = side;
            const auto at = static_cast<std::uint32_t>(mesh.positions.size());
            for (const Vec3& corner : {out - u - v, out + u - v, out - u + v, out + u + v}) {
                mesh.positions.push_back(corner * HALF);
                mesh.normals.push_back(out);
            }
            for (const std::uint32_t i : {0u, 1u, 2u, 2u, 1u, 3u})
                mesh.surfaces[0].indices.push_back(at + i);
        }
    return Mesh::make(std::move(mesh));
}

}  // namespace

void LiteFigures::ready() {
    constexpr std::array MOST{80, 200, 400};  // by the class of the device
    // Zero until here, so mesh_of() queues nothing before ready().
    most_ = MOST[static_cast<int>(service<Device>().tier())];
    set_updating(true);
}

MeshPtr LiteFigures::bake(std::unique_ptr<Node3D> figure) {
    Node3D& stand = make<Node3D>();
    stand.set_visible(false);
    auto& model = static_cast<Node3D&>(stand.add(std::move(figure)));
    const Figure* look = model.extra<Figure>();
    if (look && look->player) {
        const auto& clips = *look->player->clips();
        // The pose is the first moment of the waiting clip; it has to be set before baking, as the
        // mesh cannot move afterwards.
        look->player->play(resolve_clips(clips, *look, false).wait);
        look->player->seek(0);
    }
    auto mesh = bake_posed(model);
    stand.free();
    return mesh;
}

MeshPtr LiteFigures::plain(const std::string& wanted) {
    const bool known = service<Files>().exists(file_of(wanted));
    // Unknown models share the default one's entry instead of baking it once per name.
    const std::string model = known ? wanted : Appearance::DEFAULT_MODEL;
    if (const auto found = models_.find(model); found != models_.end()) return found->second;
    // Nothing is stored while the file is missing, so the next call asks again. A copy that fails
    // is stored as null below and not tried again.
    if (!entities_.figures.prepare({file_of(model)})) return nullptr;
    auto figure = service<Appearance>().copy(file_of(model));
    return models_[model] = figure ? bake(std::move(figure)) : nullptr;
}

MeshPtr LiteFigures::mesh_of(const Actor& actor) {
    const std::string key = actor.look.key();
    const auto known = looks_.find(key);
    if (known != looks_.end() && known->second) return known->second;
    if (known == looks_.end() && looks_.size() < most_ && !service<Device>().is_memory_low()) {
        // The null entry marks the look as queued, so further requests do not queue it twice, and
        // it counts towards most_ already. Without room or memory no entry is made, and a later
        // call may still queue the look.
        looks_[key] = nullptr;
        wanted_.push_back(actor.look);
    }
    return plain(actor.look.model);
}

MeshPtr LiteFigures::chest() {
    constexpr auto MODEL = "npc_coffer_a_m00";
    if (const auto found = models_.find(MODEL); found != models_.end()) return found->second;
    if (service<Files>().exists(file_of(MODEL))) return plain(MODEL);
    return models_[MODEL] = brown_box();
}

void LiteFigures::update(double) {
    if (wanted_.empty()) return;
    service<HangWatch>().at(HangWatch::PHASE_SIMPLE_FIGURES);
    auto& appearance = service<Appearance>();
    const PlayerLook look = std::move(wanted_.front());
    wanted_.pop_front();
    const bool baked = entities_.figures.prepare(appearance.player_files(look)) &&
                       entities_.figures.build_in_time(
                           [&] { looks_[look.key()] = bake(appearance.build_player_model(look)); });
    // To the back, so that a look whose files are missing does not hold up the others.
    if (!baked) wanted_.push_back(look);
}

}  // namespace kv
