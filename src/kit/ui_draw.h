#pragma once

#include <initializer_list>

#include "engine/base/geometry.h"
#include "engine/files/image.h"

namespace kv {

// A colour that changes from the top of a shape to its bottom.
struct Shade {
    Colour top, bottom;

    constexpr Shade(Colour all) : top(all), bottom(all) {}
    constexpr Shade(Colour from, Colour to) : top(from), bottom(to) {}
    constexpr Shade(std::uint32_t from, std::uint32_t to, float alpha = 1)
        : top(Colour::hex(from, alpha)), bottom(Colour::hex(to, alpha)) {}
};

// A picture that code draws, each shape with smooth edges over what is there already. It has
// `density` pixels each way for one unit of its size.
class UiDraw {
public:
    explicit UiDraw(Vec2 size, float density = 1);

    void fill_rect_aa(const Rect& area, const Shade& shade);
    void fill_round_rect(const Rect& area, float radius, const Shade& shade);
    void fill_polygon(std::initializer_list<Vec2> points, Colour colour);  // convex
    void make_line(Vec2 from, Vec2 to, float width, Colour colour);
    // Around a rectangle with round corners.
    void glow(const Rect& area, float radius, float width, Colour colour);

    Vec2 size() const { return Vec2(image.width(), image.height()) / density_; }

    Image image;

private:
    // Blends each pixel near the area, as far as `cover(its centre, in pixels)` says.
    template <class Cover>
    void paint(const Rect& area, float around, const Shade& shade, Cover cover);

    float density_;
};

}  // namespace kv
