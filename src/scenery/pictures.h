#pragma once

#include <functional>
#include <string>

#include "engine/files/block_image.h"
#include "engine/render/texture.h"
#include "scenery/shelf.h"

namespace kv {

class Clock;
class Textures;

// The pictures of surfaces. Whoever asks gets a texture at once; some worker brings the image
// later. Any thread.
class Pictures {
public:
    Pictures(Textures& textures, const Clock& clock) : textures_(textures), shelf_(clock) {}

    TexturePtr find(const std::string& name, std::function<TextureImage()> read);
    void read_awaited();  // all of them, on a worker

    int sweep(std::int64_t idle_ms) { return shelf_.sweep(idle_ms); }

private:
    struct Awaited {
        std::shared_ptr<Texture> texture;
        std::function<TextureImage()> read;
    };

    Textures& textures_;
    Shelf<Texture> shelf_;
    std::mutex mutex_;
    std::vector<Awaited> awaited_;
};

}  // namespace kv
