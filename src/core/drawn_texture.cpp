#include "core/drawn_texture.h"

#include <utility>

#include "engine/engine.h"

namespace kv {

TexturePtr drawn_texture(Engine& engine, std::function<Image()> draw, float density,
                         Sampling sampling) {
    const auto texture = Texture::awaited(sampling, density);
    engine.workers.run(
        "drawn picture", Priority::high,
        [&engine, owner = engine.ui.id(), texture, draw = std::move(draw)](StopFlag stop) {
            if (stop.stopped()) return;
            Image drawn = draw();
            if (drawn.empty()) drawn = Image(1, 1);  // clear: nothing is seen of what has failed
            engine.schedule.defer(owner, [&engine, texture, image = std::move(drawn)]() mutable {
                engine.graphics.textures.deliver(texture, std::move(image));
            });
        });
    return texture;
}

}  // namespace kv
