/*
 * Draws a texture over the whole area, or scaled evenly and centred in it.
 */
#include "engine/ui/picture.h"

#include <algorithm>

#include "engine/render/texture.h"

namespace kv {

Rect aspect_fit(Vec2 proportions, const Rect& area) {
    if (proportions.x <= 0 || proportions.y <= 0) return area;
    const Vec2 scale = area.size / proportions;
    // The smaller scale lets both sides fit: 200 by 100 in a square of 100 becomes 100 by 50, with
    // 25 free above and below.
    const Vec2 size = proportions * std::min(scale.x, scale.y);
    return {area.at + (area.size - size) * 0.5f, size};
}

void Picture::draw(Canvas& canvas) {
    if (!texture_) return;
    const bool whole = fit_ == Fit::whole;
    canvas.texture(texture_, whole ? aspect_fit(texture_->size(), area()) : area());
}

}  // namespace kv
