/*
 * Moves pixels from memory to the card and tells where they lie there. A lookup sends up a waiting
 * image in full on the spot, while delivered images stand in a queue that the main thread works
 * off piece by piece within a time limit. Both use the same upload step, which hands a small
 * picture to the shared atlas or fills a texture of its own. The mutex covers the queue but not
 * the work on its front entry, which is sound because entries are removed on the main thread
 * alone.
 */
#include "engine/render/textures.h"

#include <algorithm>
#include <cassert>
#include <utility>

#include "engine/render/canvas_shader.h"

namespace kv {
namespace {

constexpr int PIECE = 1 << 16;  // pixels that go up at once
// Some drivers take so long to make room for a picture that is larger than a piece.
constexpr std::int64_t ROOM_US = 3000;

using Level = TextureImage::value_type;

const void* row_of(const Level& level, int y) {
    return std::visit([&](const auto& image) -> const void* { return image.row(y).data(); }, level);
}

// Braces would copy the picture.
TextureImage one_level(Image image) {
    TextureImage levels;
    levels.emplace_back(std::move(image));
    return levels;
}

bool is_blocks(const Level& level) { return std::holds_alternative<BlockImage>(level); }

}  // namespace

std::optional<TexturePlace> Textures::find(const Texture& texture) {
    if (texture.whole_) {
        auto place = find(*texture.whole_);
        if (!place) return std::nullopt;
        const Vec2 whole = texture.whole_->size();
        const Rect& part = texture.part_;
        // In a whole of 128 x 128 that fills its page, a part at (64, 0) of 32 x 32 gets the place
        // (0.5, 0) and the size (0.25, 0.25). If the rows of the whole run upwards its size is
        // negative, and the same sums turn the region over as well.
        place->part = {place->part.at + part.at / whole * place->part.size,
                       part.size / whole * place->part.size};
        place->pixels *= part.size / whole;
        return place;
    }
    if (texture.size() == Vec2(0)) return std::nullopt;
    if (!texture.image_.empty()) {
        // Taking the image out also marks it as done: the next lookup finds it empty and goes on
        // to the place.
        Load load{one_level(std::exchange(texture.image_, {}))};
        limit(load.levels, gpu_.facts().most_texture_edge);
        while (!upload(texture, load)) {
        }
    }
    if (texture.home_) return find(*texture.home_);

    using namespace canvas_shader;
    // Lanes from PAGE_LANES up to LANES - 1 are dealt out in turn, and a texture keeps the one it
    // got.
    if (texture.lane_ < 0) texture.lane_ = PAGE_LANES + lanes_given_++ % (LANES - PAGE_LANES);
    return TexturePlace{&texture.own_, texture.lane_,
                        texture.lowest_first_ ? Rect{{0, 1}, {1, -1}} : Rect{{0, 0}, {1, 1}},
                        Vec2(texture.own_.form.size), texture.premultiplied_};
}

// One piece of the image; the first makes room for it. Answers whether that was the last.
bool Textures::upload(const Texture& texture, Load& load) {
    const Level& level = load.levels[load.level];
    const glm::ivec2 size = size_of(level);
    if (texture.sampling() == Sampling::linear && std::max(size.x, size.y) <= Atlas::MOST_EDGE) {
        texture.home_ = atlas_.add(std::get<Image>(level));
        return true;
    }
    if (!texture.own_) {
        texture.own_ = gpu_.make_texture(
            {.size = size,
             .format = is_blocks(level) ? PixelFormat::blocks : PixelFormat::rgba8,
             .sampling = texture.sampling()});
        // Making room counts as a piece of its own, since it can take long; the pixels start with
        // the next call.
        return false;
    }
    // A width of 1000 gives 65, rounded down to 64 rows; one of 30000 gives 2, which is raised to
    // 4.
    const int most_rows = std::max(PIECE / size.x / 4, 1) * 4;  // whole blocks
    const int rows = std::min(most_rows, size.y - load.row);
    gpu_.write(texture.own_, {0, load.row}, {size.x, rows}, row_of(level, load.row),
               static_cast<int>(load.level));
    load.row += rows;
    if (load.row < size.y) return false;
    load.row = 0;
    if (++load.level < load.levels.size()) return false;
    // The level has moved past the last one by now, so 1 means that the image came without smaller
    // copies.
    if (texture.sampling() == Sampling::mipmaps && load.level == 1 && !is_blocks(level))
        gpu_.fill_mipmaps(texture.own_);
    return true;
}

void Textures::deliver(std::shared_ptr<Texture> texture, Image image) {
    deliver(std::move(texture), one_level(std::move(image)));
}

void Textures::deliver(std::shared_ptr<Texture> texture, TextureImage image) {
    if (image.empty() || std::min(size_of(image[0]).x, size_of(image[0]).y) <= 0)
        image = {Image(4, 4, Colour::hex(0x808080))};
    // Taken before the image is shrunk to what the card can hold: 2048 pixels at a density of 2
    // count as 1024 either way.
    const Vec2 size = Vec2(size_of(image[0])) / texture->density_;
    assert(texture->sampling() == Sampling::mipmaps || !is_blocks(image[0]));
    if (!gpu_.facts().reads_blocks) unpack(image);
    limit(image, gpu_.facts().most_texture_edge);
    std::int64_t allowance = 0;
    // The main thread must not wait at the gate: it is the one that gives allowances back, in
    // `serve_queue`.
    if (!is_main_thread()) {
        allowance = std::int64_t{4} * size_of(image[0]).x * size_of(image[0]).y;
        gate_.enter(allowance);
        const auto* whole = std::get_if<Image>(&image[0]);
        // Smaller copies made here, on the worker, spare the card from filling them in later.
        if (texture->sampling() == Sampling::mipmaps && whole && image.size() == 1)
            for (Image& smaller : whole->mipmaps()) image.emplace_back(std::move(smaller));
    }
    std::lock_guard lock(mutex_);
    queue_.push_back({std::move(texture), size, allowance, {std::move(image)}});
}

void Textures::serve_queue(double milliseconds) {
    const std::int64_t end = clock_.us() + static_cast<std::int64_t>(milliseconds * 1000);
    for (bool first = true;; first = false) {
        Delivery* next;
        {
            std::lock_guard lock(mutex_);
            if (queue_.empty()) return;
            next = &queue_.front();  // stays in place while others are added behind it
        }
        const glm::ivec2 size = size_of(next->load.levels[0]);
        const bool makes_room = !next->texture->own_ && size.x * size.y > PIECE;
        if (!first && clock_.us() + (makes_room ? ROOM_US : 1) > end) return;
        // A count of 1 is the queue's own hold: nobody else has the texture any more, so its
        // pixels needn't go up.
        const bool wanted = next->texture.use_count() > 1;
        if (wanted && !upload(*next->texture, next->load)) continue;
        // Set after the last piece, because a size other than 0 is what lets `find` hand out a
        // place.
        next->texture->size_ = next->size;
        gate_.give_back(next->allowance);
        std::lock_guard lock(mutex_);
        queue_.pop_front();
    }
}

std::size_t Textures::queued() const {
    std::lock_guard lock(mutex_);
    return queue_.size();
}

}  // namespace kv
