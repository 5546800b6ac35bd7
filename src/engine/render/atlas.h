#pragma once

#include "engine/render/texture.h"

namespace kv {

class Gpu;

// Small pictures and glyphs on common pages, so that one draw call shows many of them. Main thread.
class Atlas {
public:
    explicit Atlas(Gpu& gpu);

    static constexpr int MOST_EDGE = 256;  // pixels; larger pictures are textures of their own

    // A region of a page. Its place is free again once nobody holds it.
    TexturePtr add(const Image& image);
};

}  // namespace kv
