#pragma once

#include <array>
#include <memory>
#include <span>
#include <string_view>

#include "engine/base/colour.h"
#include "engine/base/geometry.h"
#include "engine/render/fonts.h"

namespace kv {

class Texture;
using TexturePtr = std::shared_ptr<const Texture>;

enum class Align : std::uint8_t { start, centre, end };

// A rectangle with everything that a flat style box can have; drawn as one quad.
struct BoxShape {
    Colour fill = CLEAR;
    Colour border = CLEAR;
    Sides border_width = 0;
    std::array<float, 4> radius{};  // from the top left corner clockwise
    float soft_edge = 1;            // width over which the edge fades out, in pixels
    Colour shadow = CLEAR;          // also used as a glow
    float shadow_size = 0;
    Vec2 shadow_offset{0, 0};
    float skew = 0;  // horizontal shift of the top edge, as a share of the height

    friend bool operator==(const BoxShape&, const BoxShape&) = default;
};

// Records what one control draws, in that control's own units. The record stays on the graphics
// card until the control records again; moving, fading and clipping the control costs no new one.
class Canvas {
public:
    virtual ~Canvas() = default;

    // --- shapes, all with smooth edges ---
    void rect(const Rect& area, Colour colour) { box(area, {.fill = colour}); }
    void frame(const Rect& area, Colour colour, float width = 1) {
        box(area, {.border = colour, .border_width = width});
    }
    virtual void box(const Rect& area, const BoxShape& shape) = 0;
    virtual void dashed_frame(const Rect& area, Colour colour, float width, float dash) = 0;
    virtual void line(std::span<const Vec2> points, Colour colour, float width,
                      bool closed = false) = 0;
    void line(Vec2 from, Vec2 to, Colour colour, float width = 1) {
        const Vec2 ends[]{from, to};
        line(ends, colour, width);
    }
    virtual void disc(Vec2 centre, float radius, Colour colour) = 0;
    // Angles in radians, clockwise from the right.
    virtual void arc(Vec2 centre, float radius, float from, float to, Colour colour, float width,
                     int segments = 32) = 0;
    void ring(Vec2 centre, float radius, Colour colour, float width = 1, int segments = 48) {
        arc(centre, radius, 0, 6.2831853f, colour, width, segments);
    }
    virtual void polygon(std::span<const Vec2> points, Colour colour) = 0;  // concave too

    // --- pictures ---
    virtual void texture(const TexturePtr& texture, const Rect& area, Colour tint = WHITE) = 0;
    // Added to what lies below, as light is.
    virtual void light(const TexturePtr& texture, const Rect& area, Colour tint = WHITE) = 0;
    // Only a part of the texture, in its own pixels.
    virtual void texture_part(const TexturePtr& texture, const Rect& part, const Rect& area,
                              Colour tint = WHITE) = 0;
    // Corners keep their size, sides and middle are stretched.
    virtual void nine_patch(const TexturePtr& texture, const Sides& margins, const Rect& area,
                            Colour tint = WHITE) = 0;
    virtual void textured_polygon(const TexturePtr& texture, std::span<const Vec2> points,
                                  std::span<const Vec2> coordinates, Colour tint = WHITE) = 0;

    // --- text ---
    // At a baseline. With a width the text is aligned within it, and cut where it ends.
    virtual void text(Vec2 baseline, std::string_view text, const TextStyle& style, float width = 0,
                      Align align = Align::start) = 0;
    // Wrapped at words from the top of the area.
    virtual void text_block(const Rect& area, std::string_view text, const TextStyle& style,
                            int most_lines = 0, Align align = Align::start) = 0;

    virtual Fonts& fonts() = 0;
};

}  // namespace kv
