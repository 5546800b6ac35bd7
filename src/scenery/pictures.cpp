/*
 * Gives out a texture before its image exists: find() shelves it and queues its reader, and
 * read_awaited() later runs the readers and delivers what they bring.
 */
#include "scenery/pictures.h"

#include "engine/render/textures.h"

namespace kv {

TexturePtr Pictures::find(const std::string& name, std::function<TextureImage()> read) {
    // Held until put(), so that two threads asking for one name queue it once.
    std::lock_guard lock(mutex_);
    if (auto known = shelf_.find(name)) return known;
    auto texture = Texture::awaited(Sampling::mipmaps);
    awaited_.push_back({texture, std::move(read)});
    return shelf_.put(name, texture);
}

void Pictures::read_awaited() {
    // Takes one entry under the lock, the newest first; reading then goes on without it, so others
    // can ask or help meanwhile.
    const auto next = [this]() -> std::optional<Awaited> {
        std::lock_guard lock(mutex_);
        if (awaited_.empty()) return {};
        Awaited last = std::move(awaited_.back());
        awaited_.pop_back();
        return last;
    };
    while (auto awaited = next()) textures_.deliver(std::move(awaited->texture), awaited->read());
}

}  // namespace kv
