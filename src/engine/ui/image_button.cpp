#include "engine/ui/image_button.h"

#include "engine/render/texture.h"
#include "engine/ui/picture.h"

namespace kv {

void ImageButton::set_pictures(Pictures pictures) {
    pictures_ = std::move(pictures);
    redraw();
}

void ImageButton::draw(Canvas& canvas) {
    const Box look = this->look().box;
    const bool down = look == Box::pressed || look == Box::hover_pressed;
    TexturePtr picture = down ? pictures_.pressed : look == Box::hover ? pictures_.hover : nullptr;
    if (!picture) picture = pictures_.normal;
    if (picture) canvas.texture(picture, aspect_fit(picture->size(), area()));
}

}  // namespace kv
