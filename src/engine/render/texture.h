#pragma once

#include <atomic>
#include <memory>
#include <optional>

#include "engine/base/geometry.h"
#include "engine/files/image.h"
#include "engine/render/gpu.h"

namespace kv {

class Texture;
using TexturePtr = std::shared_ptr<const Texture>;

// A picture for the graphics card, or a part of one. Made, shared and dropped on any thread: the
// pixels go up at the first use, or little by little through the upload queue.
class Texture {
public:
    // The size is known at once.
    static TexturePtr make(Image image, Sampling sampling = Sampling::linear);
    // Its image comes later, through the upload queue; until then the size is 0. An image that is
    // finer than the screen has more than one of its pixels, each way, for one of the size.
    static std::shared_ptr<Texture> awaited(Sampling sampling = Sampling::linear,
                                            float density = 1);
    static TexturePtr part(const TexturePtr& whole, const Rect& pixels);
    // Takes over what is on the card already: a page to be written to, or a picture that was drawn
    // there, whose first row is the lowest.
    static TexturePtr page(GpuTexture page);
    static TexturePtr drawn(GpuTexture picture, bool premultiplied);

    Vec2 size() const;  // nominal: of the picture it was made from, whatever the device can hold
    bool is_region() const { return whole_ != nullptr; }
    Sampling sampling() const { return sampling_; }

private:
    friend class Atlas;
    friend class Textures;

    TexturePtr whole_;  // of a region, which has nothing else but its part of it
    Rect part_;

    Sampling sampling_ = Sampling::linear;
    float density_ = 1;
    bool premultiplied_ = false, lowest_first_ = false;
    std::atomic<Vec2> size_{Vec2(0)};

    // Main thread, once there is a size. One of the three holds the pixels.
    mutable Image image_;      // not on the card yet
    mutable GpuTexture own_;   // alone
    mutable TexturePtr home_;  // with others on a page
    mutable int lane_ = -1;    // of the 2D shader; -1: not drawn there so far
};

}  // namespace kv
