#pragma once

#include <memory>
#include <vector>

#include "engine/render/texture.h"

namespace kv {

// Small pictures and glyphs on common pages, so that one draw call shows many of them. Main thread.
class Atlas {
public:
    explicit Atlas(Gpu& gpu) : gpu_(gpu) {}

    static constexpr int MOST_EDGE = 256;  // pixels; larger pictures are textures of their own

    // A region of a page. Its place is free again once nobody holds it.
    TexturePtr add(const Image& image);

    std::size_t pages() const { return pages_.size(); }

private:
    class Page;
    void add_page();

    Gpu& gpu_;
    std::vector<std::shared_ptr<Page>> pages_;
};

}  // namespace kv
