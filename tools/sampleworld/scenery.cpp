/*
 * Gathers the models of all kinds of scenery and writes each to a file under its own name.
 */
#include "sampleworld/scenery.h"

#include <algorithm>

#include "sampleworld/grains.h"
#include "sampleworld/output.h"
#include "sampleworld/sculpture.h"

namespace kv::sample {

Model modelled(Sculpture& shape) {
    // Both surfaces are painted alike; only the name `soft` sets one apart.
    const Paint grained{.picture_file = grains::PICTURE};
    return {
        .parts = {{"mesh", shape.finish()}},
        .looks = {
            {"paint", grained}, {"soft", grained}, {"glow", {.light = {0.3f, 0.2f, 0.08f, 1}}}}};
}

std::vector<Scenery> scenery() {
    std::vector<Scenery> all;
    for (const auto make : {houses, plants, herbs, things})
        std::ranges::move(make(), std::back_inserter(all));
    return all;
}

void write_scenery(const std::filesystem::path& folder) {
    // The models only name the grain picture, so it has to be written beside them.
    grains::write(folder);
    for (const auto& [name, model] : scenery())
        write_file(folder / "staticmeshes" / (name + ".glb"), write_glb(model));
}

}  // namespace kv::sample
