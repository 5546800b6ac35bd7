/*
 * Turns a picture and its look into one centred rectangle for the billboard, and reports a change
 * only when a new value differs.
 */
#include "engine/scene/sprite3d.h"

namespace kv {

void Sprite3D::set_texture(TexturePtr texture) {
    if (texture == texture_) return;
    texture_ = std::move(texture);
    content_changed();
}

void Sprite3D::set_look(const Look& look) {
    if (look == look_) return;
    look_ = look;
    content_changed();
}

std::unique_ptr<Node> Sprite3D::twin() const {
    return alike(std::make_unique<Sprite3D>(texture_, look_));
}

bool Sprite3D::draw(std::vector<Part>& parts) {
    if (texture_) {
        const Vec2 pixels = texture_->size();
        // A picture of 200 by 100 with width 4 gets the scale 0.02 and the size 4 by 2.
        const float scale = look_.width > 0 ? look_.width / std::max(pixels.x, 1.0f) : look_.pixel;
        const Vec2 size = pixels * scale;
        parts.push_back({texture_, {size * -0.5f, size}, WHITE, look_.priority});
    }
    return look_.depth_test;
}

}  // namespace kv
