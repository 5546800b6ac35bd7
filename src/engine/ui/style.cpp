/*
 * Paints the background of a control by the kind of its look, and builds the flat and the picture
 * kind. An empty look paints nothing. What a factory isn't given, such as expand, keeps its
 * default until somebody calls edit().
 */
#include "engine/ui/style.h"

#include "engine/render/texture.h"

namespace kv {

void StyleBox::draw(Canvas& canvas, const Rect& area) const {
    switch (look_.kind) {
        case Kind::empty:
            return;
        case Kind::flat:
            return canvas.box(area.grown(look_.expand), look_.shape);
        case Kind::picture:
            // While the size of the texture is zero, the shape fills the area, without expand;
            // nine_patch() is called all the same.
            if (look_.texture->size() == Vec2(0)) canvas.box(area, look_.shape);
            return canvas.nine_patch(look_.texture, look_.patch, area.grown(look_.expand),
                                     look_.tint);
    }
}

StyleBoxPtr flat_box(const BoxShape& shape, const Sides& margins) {
    return std::make_shared<StyleBox>(
        StyleBox::Look{.kind = StyleBox::Kind::flat, .margins = margins, .shape = shape});
}

StyleBoxPtr picture_box(TexturePtr texture, const Sides& patch, const Sides& margins, Colour tint) {
    return std::make_shared<StyleBox>(StyleBox::Look{.kind = StyleBox::Kind::picture,
                                                     .margins = margins,
                                                     .texture = std::move(texture),
                                                     .patch = patch,
                                                     .tint = tint});
}

}  // namespace kv
