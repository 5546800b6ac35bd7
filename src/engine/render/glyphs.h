#pragma once

#include <string_view>
#include <vector>

#include "engine/render/fonts.h"
#include "engine/render/texture.h"

namespace kv {

struct Glyph {
    TexturePtr picture;  // small; white, its alpha is the letter
    Rect area;           // in interface units
};

// Fonts that can be drawn as well as measured.
class Glyphs : public Fonts {
public:
    // Pixels of the screen to one interface unit: letters are made at their real size.
    virtual void set_pixel_scale(float scale) = 0;

    // Appends the letters of one line, each on whole pixels; with an outline width, the shapes that
    // lie around them.
    virtual void place(Vec2 baseline, std::string_view text, float size, Face face, float outline,
                       std::vector<Glyph>& out) = 0;
};

}  // namespace kv
