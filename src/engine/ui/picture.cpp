#include "engine/ui/picture.h"

#include <algorithm>

#include "engine/render/texture.h"

namespace kv {

Rect aspect_fit(Vec2 proportions, const Rect& area) {
    if (proportions.x <= 0 || proportions.y <= 0) return area;
    const Vec2 scale = area.size / proportions;
    const Vec2 size = proportions * std::min(scale.x, scale.y);
    return {area.at + (area.size - size) * 0.5f, size};
}

void Picture::draw(Canvas& canvas) {
    if (!texture_) return;
    const Vec2 tile = texture_->size();
    if (fit_ != Fit::tile || tile.x <= 0 || tile.y <= 0)
        return canvas.texture(texture_, fit_ == Fit::whole ? aspect_fit(tile, area()) : area());
    for (Vec2 at{0, 0}; at.y < size().y; at.y += tile.y)
        for (at.x = 0; at.x < size().x; at.x += tile.x) {
            const Vec2 part = glm::min(tile, size() - at);
            canvas.texture_part(texture_, {{0, 0}, part}, {at, part});
        }
}

}  // namespace kv
