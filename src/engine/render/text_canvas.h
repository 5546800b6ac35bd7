/*
 * Carries out the text calls of a canvas through its texture call, with letters from a glyph store
 * that is borrowed and has to outlive the canvas.
 */
#pragma once

#include <vector>

#include "engine/render/canvas.h"
#include "engine/render/glyphs.h"

namespace kv {

// The text half of a canvas: every letter is a texture.
class TextCanvas : public Canvas {
public:
    explicit TextCanvas(Glyphs& glyphs) : glyphs_(glyphs) {}

    void text(Vec2 baseline, std::string_view text, const TextStyle& style, float width = 0,
              Align align = Align::start) override;
    void text_block(const Rect& area, std::string_view text, const TextStyle& style,
                    int most_lines = 0, Align align = Align::start) override;
    Fonts& fonts() override { return glyphs_; }

private:
    void draw_line(Vec2 baseline, std::string_view text, const TextStyle& style);
    void draw_letters(Vec2 baseline, std::string_view text, const TextStyle& style, float outline,
                      Colour colour);

    Glyphs& glyphs_;
    // A member so that its memory serves again; `draw_letters` empties it before it fills it.
    std::vector<Glyph> placed_;  // of one call
};

}  // namespace kv
