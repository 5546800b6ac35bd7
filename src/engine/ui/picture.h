#pragma once

#include "engine/ui/control.h"

namespace kv {

// The largest rectangle of these proportions in the middle of an area; all of it for a picture
// whose size is not known yet.
Rect aspect_fit(Vec2 proportions, const Rect& area);

// Shows a texture, or a part of one. Takes no more room than it is given.
class Picture : public Control {
public:
    enum class Fit : std::uint8_t { whole, stretch };  // whole: in its proportions

    explicit Picture(TexturePtr texture = {}, Vec2 size = {0, 0}, Fit fit = Fit::whole)
        : texture_(std::move(texture)), fit_(fit) {
        set_min_size(size);
    }

    void set_texture(TexturePtr texture) {
        if (texture == texture_) return;
        texture_ = std::move(texture);
        redraw();
    }
    const TexturePtr& texture() const { return texture_; }

    void draw(Canvas& canvas) override;

private:
    TexturePtr texture_;
    Fit fit_;
};

// An area in one colour, its `self_tint`.
class ColourRect : public Control {
public:
    explicit ColourRect(Colour colour) { self_tint = colour; }
    void draw(Canvas& canvas) override { canvas.rect(area(), WHITE); }
};

}  // namespace kv
