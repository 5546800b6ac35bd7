#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

#include "engine/base/geometry.h"
#include "engine/render/gpu.h"

namespace kv {

class Image;
class Texture;
using TexturePtr = std::shared_ptr<const Texture>;

// A picture for the graphics card, or a part of one. Made, shared and dropped on any thread: the
// pixels go up at the first use, or little by little through the upload queue.
class Texture {
public:
    // The size is known at once.
    static TexturePtr make(Image image, Sampling sampling = Sampling::linear);
    // Its image comes later, through the upload queue; until then the size is 0.
    static std::shared_ptr<Texture> awaited(Sampling sampling = Sampling::linear);
    static TexturePtr part(TexturePtr whole, const Rect& pixels);

    ~Texture();

    Vec2 size() const;  // nominal: of the picture it was made from, whatever the device can hold
    std::size_t byte_size() const;  // of video memory; a part has none of its own
    bool is_region() const;
    Sampling sampling() const;
};

}  // namespace kv
