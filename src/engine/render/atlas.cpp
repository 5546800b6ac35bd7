/*
 * Packs small pictures onto shared textures. `add` gives a picture a border, asks the pages one
 * after another for a place, writes the pixels there and returns a pointer whose deleter reports
 * the place as free. A report may come from any thread, so it only waits in a list under the
 * mutex; the next `take` on that page gives the room back to the shelves.
 */
#include "engine/render/atlas.h"

#include <algorithm>
#include <cassert>
#include <mutex>
#include <optional>

#include "engine/render/canvas_shader.h"
#include "engine/render/spans.h"

namespace kv {
namespace {

constexpr int FIRST_EDGE = 1024, EDGE = 2048;  // of pages
constexpr int BORDER = 1;

// Smooth drawing reads half a pixel beyond the edge: the border repeats it.
Image with_border(const Image& image) {
    // A picture of 16 x 16 becomes 18 x 18. It must not be empty, or the clamp has no row to
    // choose.
    Image wide(image.width() + 2 * BORDER, image.height() + 2 * BORDER);
    for (int y = 0; y < wide.height(); ++y) {
        const auto from = image.row(std::clamp(y - BORDER, 0, image.height() - 1));
        const auto to = wide.row(y);
        to.front() = from.front();
        to.back() = from.back();
        std::ranges::copy(from, to.begin() + BORDER);
    }
    return wide;
}

}  // namespace

// Pictures stand side by side on shelves of fitting heights.
class Atlas::Page {
public:
    Page(TexturePtr texture, int edge)
        : texture_(std::move(texture)), edge_(edge), free_height_(edge) {}

    // A shelf may be taller than the picture by a quarter and 2 pixels: height 18 goes on shelves
    // of 18 to 24. Otherwise a new one opens, rounded up to a multiple of 4, here 20. None when
    // the page has no height left for it.
    std::optional<glm::ivec2> take(glm::ivec2 size) {
        take_back_dropped();
        for (Shelf& shelf : shelves_)
            if (shelf.height >= size.y && shelf.height <= size.y + size.y / 4 + 2)
                if (const int x = shelf.free.take(size.x); x >= 0) return use(shelf, x);
        const int height = (size.y + 3) / 4 * 4;
        const int y = free_height_.take(height);
        if (y < 0) return std::nullopt;
        Shelf& shelf = shelves_.emplace_back(y, height, Spans(edge_));
        return use(shelf, shelf.free.take(size.x));
    }

    // Any thread.
    void drop(const Rect& place) {
        std::lock_guard lock(mutex_);
        dropped_.push_back(place);
    }

    const TexturePtr& texture() const { return texture_; }

private:
    struct Shelf {
        int y, height;
        Spans free;
        int pictures = 0;
    };

    glm::ivec2 use(Shelf& shelf, int x) {
        ++shelf.pictures;
        return {x, shelf.y};
    }

    void take_back_dropped() {
        std::vector<Rect> dropped;
        {
            std::lock_guard lock(mutex_);
            dropped.swap(dropped_);
        }
        for (const Rect& place : dropped) {
            const auto shelf = std::ranges::find(shelves_, static_cast<int>(place.at.y), &Shelf::y);
            shelf->free.give_back(static_cast<int>(place.at.x), static_cast<int>(place.size.x));
            // An empty shelf goes, so that its height can serve pictures of other sizes.
            if (--shelf->pictures > 0) continue;
            free_height_.give_back(shelf->y, shelf->height);
            shelves_.erase(shelf);
        }
    }

    const TexturePtr texture_;
    const int edge_;
    Spans free_height_;
    std::vector<Shelf> shelves_;
    std::mutex mutex_;
    std::vector<Rect> dropped_;
};

TexturePtr Atlas::add(const Image& image) {
    assert(!image.empty() && std::max(image.width(), image.height()) <= MOST_EDGE);
    const Image wide = with_border(image);
    const glm::ivec2 size{wide.width(), wide.height()};
    std::optional<glm::ivec2> at;
    std::shared_ptr<Page> page;
    // Ends on a new page at the latest, where even 258 pixels fit.
    for (std::size_t i = 0; !at; ++i) {
        if (i == pages_.size()) add_page();
        page = pages_[i];
        at = page->take(size);
    }
    const Rect place{*at, size};
    gpu_.write(page->texture()->own_, *at, size, wide.pixels().data());
    const TexturePtr region = Texture::part(page->texture(), place.shrunk(BORDER));
    // The deleter holds the page, so a place can be dropped even after the atlas is gone. It
    // returns the border too.
    return {region.get(), [region, page, place](const Texture*) { page->drop(place); }};
}

void Atlas::add_page() {
    const int edge = pages_.empty() ? FIRST_EDGE : EDGE;
    auto texture =
        Texture::page(gpu_.make_texture({.size = {edge, edge}, .sampling = Sampling::linear}));
    texture->lane_ = static_cast<int>(pages_.size()) % canvas_shader::PAGE_LANES;
    pages_.push_back(std::make_shared<Page>(std::move(texture), edge));
}

}  // namespace kv
