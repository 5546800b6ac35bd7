/*
 * Builds textures that have an image still to go up, nothing yet, a share of another texture, or a
 * picture that is on the card already. The factories all begin with the same blank one, and a size
 * of 0 marks pixels that have not come.
 */
#include "engine/render/texture.h"

namespace kv {

TexturePtr Texture::make(Image image, Sampling sampling) {
    const auto texture = awaited(sampling);
    texture->size_ = Vec2(image.width(), image.height());
    texture->image_ = std::move(image);
    return texture;
}

std::shared_ptr<Texture> Texture::awaited(Sampling sampling, float density) {
    const auto texture = std::make_shared<Texture>();
    texture->sampling_ = sampling;
    texture->density_ = density;
    return texture;
}

TexturePtr Texture::part(const TexturePtr& whole, const Rect& pixels) {
    // Regions don't nest: a part at (4, 4) of a region at (10, 20) becomes a part at (14, 24) of
    // the whole.
    if (whole->is_region()) return part(whole->whole_, pixels.moved(whole->part_.at));
    const auto texture = awaited(whole->sampling_);
    texture->whole_ = whole;
    texture->part_ = pixels;
    return texture;
}

TexturePtr Texture::page(GpuTexture page) {
    const auto texture = awaited(page.form.sampling);
    texture->size_ = Vec2(page.form.size);
    texture->own_ = std::move(page);
    return texture;
}

TexturePtr Texture::drawn(GpuTexture picture, bool premultiplied) {
    const auto texture = std::const_pointer_cast<Texture>(page(std::move(picture)));
    texture->premultiplied_ = premultiplied;
    texture->lowest_first_ = true;
    return texture;
}

Vec2 Texture::size() const {
    if (!is_region()) return size_;
    // Until the whole has arrived its regions report 0 too.
    return whole_->size() == Vec2(0) ? Vec2(0) : part_.size;
}

}  // namespace kv
