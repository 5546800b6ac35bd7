/*
 * Draws a button as a single picture, fitted into its area with its proportions kept and picked by
 * the state of its look.
 */
#include "engine/ui/image_button.h"

#include "engine/render/texture.h"
#include "engine/ui/picture.h"

namespace kv {

void ImageButton::set_pictures(Pictures pictures) {
    pictures_ = std::move(pictures);
    redraw();
}

const TexturePtr& ImageButton::Pictures::at(Box state) const {
    const bool down = state == Box::pressed || state == Box::hover_pressed;
    // A missing hover or pressed picture gives way to the normal one; without that either, nothing
    // is drawn.
    const TexturePtr& picture = down ? pressed : state == Box::hover ? hover : normal;
    return picture ? picture : normal;
}

void ImageButton::draw(Canvas& canvas) {
    const TexturePtr& picture = pictures_.at(look().box);
    if (picture) canvas.texture(picture, aspect_fit(picture->size(), area()));
}

}  // namespace kv
