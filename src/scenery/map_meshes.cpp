/*
 * Lists what is to be drawn of each batch: one entry per form and surface, each with the span of
 * distances where it is seen.
 */
#include "scenery/map_meshes.h"

#include <ranges>

namespace kv {

void MapMeshes::show(std::vector<Drawable>& out, const Eye&) {
    for (const Batch& batch : batches) {
        Drawable drawable{.bounds = batch.box.transformed(world_place()),
                          .end = batch.end,
                          .place = world_place(),
                          .instances = &batch.instances};
        // Each form ends where the coarser one begins, so the walk starts at the coarsest. Begins
        // of 0, 20 and 44 with an end of 100 give 44 to 100, 20 to 44 and 0 to 20.
        for (const auto& [mesh, begin] : std::views::reverse(batch.forms)) {
            drawable.mesh = mesh.get();
            drawable.begin = begin;
            drawable.shadow = begin > 0 ? ShadowMode::off : ShadowMode::on;
            drawable.surface = 0;
            for (const Mesh::Surface& surface : mesh->surfaces()) {
                drawable.material = surface.material.get();
                if (drawable.material) out.push_back(drawable);
                // Counted for surfaces without material too, as it is the index within the mesh.
                ++drawable.surface;
            }
            drawable.end = begin;  // of the finer one, which follows
        }
    }
}

}  // namespace kv
