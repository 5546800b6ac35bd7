#include "engine/scene/gltf.h"

#include "engine/scene/animation_player.h"
#include "engine/scene/bake.h"

// Models come in content packs, which may be damaged. What was read must be fit for use.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace kv;
    const auto model = import_gltf({data, size}, {.copy = Mesh::Copy::always});
    if (!model) return 0;
    const auto copy = copy_of(**model);
    if (auto* player = copy->find_below<AnimationPlayer>())
        for (const Clip& clip : player->clips()->clips) {
            player->play(clip.name, {.from_start = true});
            player->advance(0.1);
        }
    bake_posed(static_cast<Node3D&>(*copy));
    return 0;
}
