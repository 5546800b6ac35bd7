/*
 * Turns strings into textured rectangles: the glyph store measures, cuts and wraps the text, and
 * each letter it places goes to the canvas as one texture. Single lines and blocks end in the same
 * line drawing, which lays down shadow, outline and fill in that order, so that the later layers
 * cover the earlier ones.
 */
#include "engine/render/text_canvas.h"

namespace kv {
namespace {

// Where something of this size starts within a width.
float aligned(float size, float width, Align align) {
    // The enumerator counts halves of the spare room: 60 in a width of 100 starts at 20 for a
    // value of 1, at 40 for 2.
    return (width - size) * static_cast<float>(align) / 2;
}

}  // namespace

void TextCanvas::text(Vec2 baseline, std::string_view text, const TextStyle& style, float width,
                      Align align) {
    if (width > 0) {
        constexpr float ROUNDING = 1;  // places are whole units: that costs no letter
        text = text.substr(0, glyphs_.fit(text, style.size, width + ROUNDING, style.face));
        baseline.x += aligned(glyphs_.width(text, style.size, style.face), width, align);
    }
    draw_line(baseline, text, style);
}

void TextCanvas::text_block(const Rect& area, std::string_view text, const TextStyle& style,
                            int most_lines, Align align) {
    Vec2 baseline{0, area.at.y + glyphs_.ascent(style.size, style.face)};
    for (const auto& line : glyphs_.wrap(text, style.size, area.size.x, most_lines, style.face)) {
        baseline.x = area.at.x + aligned(line.width, area.size.x, align);
        draw_line(baseline, line.text, style);
        baseline.y += glyphs_.line_height(style.size, style.face);
    }
}

void TextCanvas::draw_line(Vec2 baseline, std::string_view text, const TextStyle& style) {
    // The shadow is as fat as the outline, so it has the shape of the letters with their rim.
    if (style.shadow.a > 0)
        draw_letters(baseline + style.shadow_offset, text, style, style.outline, style.shadow);
    if (style.outline > 0) draw_letters(baseline, text, style, style.outline, style.outline_colour);
    draw_letters(baseline, text, style, 0, style.colour);
}

void TextCanvas::draw_letters(Vec2 baseline, std::string_view text, const TextStyle& style,
                              float outline, Colour colour) {
    placed_.clear();
    glyphs_.place(baseline, text, style.size, style.face, outline, placed_);
    for (const Glyph& glyph : placed_) texture(glyph.picture, glyph.area, colour);
}

}  // namespace kv
