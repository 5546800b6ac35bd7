#pragma once

#include <string_view>
#include <vector>

#include "engine/base/colour.h"
#include "engine/base/geometry.h"

namespace kv {

enum class Face : std::uint8_t { regular, bold, title };

struct TextStyle {
    float size = 16;  // interface units
    Colour colour = WHITE;
    Face face = Face::regular;
    float outline = 0;  // width of the line along the letters' edges; half of it lies outside
    Colour outline_colour = BLACK;
    Colour shadow = CLEAR;
    Vec2 shadow_offset{1, 1};

    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

struct TextLine {
    std::string_view text;  // of the measured text
    float width;
};

// Measures text. Drawn text comes from the same shaping, so that no word runs out of its box.
// Widths are in units at unit size, independent of the pixels of the screen. Main thread.
class Fonts {
public:
    virtual ~Fonts() = default;

    // Trailing spaces count.
    virtual float width(std::string_view text, float size, Face face = Face::regular) = 0;
    virtual float ascent(float size, Face face = Face::regular) const = 0;
    virtual float descent(float size, Face face = Face::regular) const = 0;
    virtual float line_height(float size, Face face = Face::regular) const = 0;

    // How many bytes of the text, in whole characters, fit into the width.
    virtual std::size_t fit(std::string_view text, float size, float width,
                            Face face = Face::regular) = 0;
    // Breaks at words and line ends; a word longer than a line is broken by `fit`. No more than
    // `most_lines` lines when that is above 0.
    std::vector<TextLine> wrap(std::string_view text, float size, float width, int most_lines = 0,
                               Face face = Face::regular);
};

// Takes the first line off a paragraph of which so many bytes have room: whole words if possible,
// and never nothing. The blanks at the break vanish.
std::string_view take_line(std::string_view& rest, std::size_t fits);

}  // namespace kv
