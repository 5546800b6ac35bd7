/*
 * Draws small flags for language codes out of plain shapes, in proportion to the control's size,
 * so no picture files are needed. A table leads from the code to a drawing function, and the
 * control calls that one and then puts a thin frame on top. The functions paint from back to
 * front, so the order of their calls matters.
 */
#include "kit/lang_flag.h"

#include <algorithm>
#include <initializer_list>
#include <map>

#include "engine/render/canvas.h"

namespace kv {
namespace {

// From the top, all of one height. Each reaches a little under the next, so no seam shows.
void draw_bands(Canvas& canvas, Vec2 size, std::initializer_list<std::uint32_t> colours) {
    constexpr float OVERLAP = 0.5f;
    const float height = size.y / static_cast<float>(colours.size());
    float y = 0;
    for (const std::uint32_t colour : colours) {
        // The last band is cut to what is left. At a height of 20, three bands start at 0, 6.67
        // and 13.33, and the third gets 6.67 without the overlap.
        canvas.rect({{0, y}, {size.x, std::min(height + OVERLAP, size.y - y)}},
                    Colour::hex(colour));
        y += height;
    }
}

void draw_russian(Canvas& canvas, Vec2 size) {
    draw_bands(canvas, size, {0xffffff, 0x0039a6, 0xd52b1e});
}

void draw_ukrainian(Canvas& canvas, Vec2 size) { draw_bands(canvas, size, {0x0057b7, 0xffd700}); }

void draw_spanish(Canvas& canvas, Vec2 size) {
    canvas.rect({{0, 0}, size}, Colour::hex(0xaa151b));
    // The middle band takes half the height: from 5 to 15 of 20.
    canvas.rect({{0, size.y / 4}, {size.x, size.y / 2}}, Colour::hex(0xf1bf00));
}

void draw_portuguese(Canvas& canvas, Vec2 size) {
    constexpr float PI = 3.14159265f;
    const Vec2 centre = size / 2.0f;
    // Taken from the shorter side, so the gap at the rhombus's four corners is the same.
    const float margin = 0.12f * std::min(size.x, size.y);
    const Vec2 rhombus[]{{centre.x, margin},
                         {size.x - margin, centre.y},
                         {centre.x, size.y - margin},
                         {margin, centre.y}};
    canvas.rect({{0, 0}, size}, Colour::hex(0x009c3b));
    canvas.polygon(rhombus, Colour::hex(0xffdf00));
    canvas.disc(centre, 0.24f * size.y, Colour::hex(0x002776));
    // A piece of a circle whose centre lies below that of the disc, so it bows upwards, with its
    // top at 0.32 of the height. The line stays at least 1 thick on small flags.
    canvas.arc({centre.x, 0.62f * size.y}, 0.3f * size.y, 1.2f * PI, 1.8f * PI, WHITE,
               std::max(1.0f, 0.06f * size.y), 12);
}

void draw_english(Canvas& canvas, Vec2 size) {
    constexpr Colour RED = Colour::hex(0xc8102e);
    const float unit = size.y / 5;
    const auto diagonals = [&](Colour colour, float width) {
        canvas.line({0, 0}, size, colour, width);
        canvas.line({size.x, 0}, {0, size.y}, colour, width);
    };
    const auto cross = [&](Colour colour, float width) {
        canvas.rect({{(size.x - width) / 2, 0}, {width, size.y}}, colour);
        canvas.rect({{0, (size.y - width) / 2}, {size.x, width}}, colour);
    };
    // Each red shape goes over a wider white one, which leaves white edges, and the crosses cover
    // the diagonals. At a height of 20 the white cross is 6.8 wide and the red one 4, so 1.4 of
    // white shows on either side.
    canvas.rect({{0, 0}, size}, Colour::hex(0x012169));
    diagonals(WHITE, unit);
    diagonals(RED, 0.4f * unit);
    cross(WHITE, 1.7f * unit);
    cross(RED, unit);
}

void draw_unknown(Canvas& canvas, Vec2 size) { canvas.rect({{0, 0}, size}, Colour::hex(0x3a3f4c)); }

const std::map<std::string, void (*)(Canvas&, Vec2), std::less<>> FLAGS{{"ru", draw_russian},
                                                                        {"en", draw_english},
                                                                        {"uk", draw_ukrainian},
                                                                        {"es", draw_spanish},
                                                                        {"pt", draw_portuguese}};

}  // namespace

LangFlag::LangFlag(std::string lang) : lang_(std::move(lang)) {
    set_min_size({30, 20});
    catches = Catch::ignore;
    // Wide diagonals that end in the corners stick out past them, and this cuts them off.
    clips = true;
}

void LangFlag::draw(Canvas& canvas) {
    // The code must match a key exactly. Others, the empty one too, get a plain dark field.
    const auto flag = FLAGS.find(lang_);
    (flag == FLAGS.end() ? draw_unknown : flag->second)(canvas, area().size);
    // Comes last so that the flag does not cover it. It gives white bands an edge on a light
    // ground.
    canvas.frame(area(), BLACK.with_alpha(0.35f));
}

}  // namespace kv
