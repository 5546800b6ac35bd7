/*
 * Draws one glyph at a time with FreeType. A glyph is loaded at the wanted size, turned into a
 * line along its edges if an outline is asked for, moved by half pixels and rendered; the coverage
 * becomes the alpha of a white image, so that colour can be chosen later. The library, the stroker
 * and the fonts are opened once in the constructor and serve every call of `draw`.
 */
#include "engine/render/rasteriser.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include "engine/render/shaper.h"

namespace kv {
namespace {

// White, with the coverage as alpha.
Image white(const FT_Bitmap& bitmap) {
    const auto width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    Image image(width, height, WHITE);
    // Rows lie `pitch` bytes apart in FreeType's buffer, which can be more than the width.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) image.row(y)[x].a = bitmap.buffer[y * bitmap.pitch + x];
    return image;
}

}  // namespace

void Rasteriser::Release::operator()(FT_Library library) const { FT_Done_FreeType(library); }
void Rasteriser::Release::operator()(FT_Face font) const { FT_Done_Face(font); }
void Rasteriser::Release::operator()(FT_Stroker stroker) const { FT_Stroker_Done(stroker); }

Rasteriser::Rasteriser(const std::filesystem::path& folder) {
    FT_Library library = nullptr;
    FT_Init_FreeType(&library);
    library_.reset(library);
    FT_Stroker stroker = nullptr;
    FT_Stroker_New(library, &stroker);
    stroker_.reset(stroker);
    // A font that can't be opened still takes its place as null, so that `LetterForm::font` keeps
    // matching FONT_FILES; `draw` answers it with an empty letter.
    for (const char* file : FONT_FILES) {
        FT_Face font = nullptr;
        FT_New_Face(library, (folder / file).c_str(), 0, &font);
        fonts_.emplace_back(font);
    }
}

// Members go in reverse order, so fonts and stroker are released before the library they came
// from.
Rasteriser::~Rasteriser() = default;

DrawnLetter Rasteriser::draw(const LetterForm& form) {
    const FT_Face font = fonts_[form.font].get();
    // Light hinting moves points up and down only, so that widths stay those of the shaping.
    if (!font || FT_Set_Char_Size(font, 0, form.size, 0, 0) != 0 ||
        FT_Load_Glyph(font, form.glyph, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0)
        return {};
    FT_Glyph glyph = nullptr;
    if (FT_Get_Glyph(font->glyph, &glyph) != 0) return {};
    if (form.outline > 0) {
        // The stroker takes a radius: an outline of 128, two pixels wide, becomes 64, one pixel to
        // either side of the edge.
        FT_Stroker_Set(stroker_.get(), form.outline / 2, FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_Stroke(&glyph, stroker_.get(), true);
    }
    // In 1/64 pixel: one half is 32.
    FT_Vector shift{form.halves * 32, 0};
    DrawnLetter letter;
    // Success replaces the glyph by its bitmap and frees the outline; failure leaves the outline
    // in `glyph`. Either way one FT_Done_Glyph is due.
    if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &shift, true) == 0) {
        const auto* picture = reinterpret_cast<FT_BitmapGlyph>(glyph);
        // FreeType counts `top` upwards from the baseline, the image downwards, hence the minus.
        letter = {white(picture->bitmap), {picture->left, -picture->top}};
    }
    FT_Done_Glyph(glyph);
    return letter;
}

}  // namespace kv
