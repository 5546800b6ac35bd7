#include "engine/render/textures.h"

#include <algorithm>
#include <utility>

#include "engine/render/canvas_shader.h"

namespace kv {
namespace {

constexpr int PIECE = 1 << 18;  // bytes that go up at once
// Some drivers take so long to make room for a picture that is larger than a piece.
constexpr std::int64_t ROOM_US = 3000;

bool is_large(const Image& image) { return image.pixels().size_bytes() > PIECE; }

void limit(Image& image, int edge) {
    if (std::max(image.width(), image.height()) > edge) image = image.limited(edge);
}

}  // namespace

std::optional<TexturePlace> Textures::find(const Texture& texture) {
    if (texture.whole_) {
        auto place = find(*texture.whole_);
        if (!place) return std::nullopt;
        const Vec2 whole = texture.whole_->size();
        const Rect& part = texture.part_;
        place->part = {place->part.at + part.at / whole * place->part.size,
                       part.size / whole * place->part.size};
        place->pixels *= part.size / whole;
        return place;
    }
    if (texture.size() == Vec2(0)) return std::nullopt;
    if (!texture.image_.empty()) {
        limit(texture.image_, gpu_.facts().most_texture_edge);
        Load load{{std::exchange(texture.image_, {})}};
        while (!upload(texture, load)) {
        }
    }
    if (texture.home_) return find(*texture.home_);

    using namespace canvas_shader;
    if (texture.lane_ < 0) texture.lane_ = PAGE_LANES + lanes_given_++ % (LANES - PAGE_LANES);
    return TexturePlace{&texture.own_, texture.lane_,
                        texture.lowest_first_ ? Rect{{0, 1}, {1, -1}} : Rect{{0, 0}, {1, 1}},
                        Vec2(texture.own_.form.size), texture.premultiplied_};
}

// One piece of the image; the first makes room for it. Answers whether that was the last.
bool Textures::upload(const Texture& texture, Load& load) {
    const Image& image = load.levels[load.level];
    const glm::ivec2 size{image.width(), image.height()};
    if (texture.sampling() == Sampling::linear && std::max(size.x, size.y) <= Atlas::MOST_EDGE) {
        texture.home_ = atlas_.add(image);
        return true;
    }
    if (!texture.own_) {
        texture.own_ = gpu_.make_texture({.size = size, .sampling = texture.sampling()});
        return false;
    }
    const int rows = std::clamp(PIECE / (4 * size.x), 1, size.y - load.row);
    gpu_.write(texture.own_, {0, load.row}, {size.x, rows}, image.row(load.row).data(),
               static_cast<int>(load.level));
    load.row += rows;
    if (load.row < size.y) return false;
    load.row = 0;
    if (++load.level < load.levels.size()) return false;
    if (texture.sampling() == Sampling::mipmaps && load.level == 1) gpu_.fill_mipmaps(texture.own_);
    return true;
}

void Textures::deliver(std::shared_ptr<Texture> texture, Image image) {
    if (image.empty()) image = Image(4, 4, Colour::hex(0x808080));
    const Vec2 size = Vec2(image.width(), image.height()) / texture->density_;
    limit(image, gpu_.facts().most_texture_edge);
    std::int64_t allowance = 0;
    std::vector<Image> levels;
    if (!is_main_thread()) {
        allowance = static_cast<std::int64_t>(image.pixels().size_bytes());
        gate_.enter(allowance);
        if (texture->sampling() == Sampling::mipmaps) levels = image.mipmaps();
    }
    levels.insert(levels.begin(), std::move(image));
    std::lock_guard lock(mutex_);
    queue_.push_back({std::move(texture), size, allowance, {std::move(levels)}});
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
        const bool makes_room = !next->texture->own_ && is_large(next->load.levels[0]);
        if (!first && clock_.us() + (makes_room ? ROOM_US : 1) > end) return;
        const bool wanted = next->texture.use_count() > 1;
        if (wanted && !upload(*next->texture, next->load)) continue;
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
