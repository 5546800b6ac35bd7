/*
 * Measures and places text through a shaper and a rasteriser. Words are shaped at unit size and
 * scaled afterwards, so widths do not depend on the screen. Letters are drawn at their size in
 * pixels and kept as textures.
 */
#pragma once

#include "engine/render/glyphs.h"
#include "engine/render/rasteriser.h"
#include "engine/render/shaper.h"

namespace kv {

// The fonts of the application package.
class FontSet : public Glyphs {
public:
    explicit FontSet(const std::filesystem::path& folder) : shaper_(folder), rasteriser_(folder) {}

    float width(std::string_view text, float size, Face face = Face::regular) override;
    float ascent(float size, Face face = Face::regular) const override;
    float descent(float size, Face face = Face::regular) const override;
    float line_height(float size, Face face = Face::regular) const override;
    std::size_t fit(std::string_view text, float size, float width,
                    Face face = Face::regular) override;

    void set_pixel_scale(float scale) override;
    void place(Vec2 baseline, std::string_view text, float size, Face face, float outline,
               std::vector<Glyph>& out) override;

private:
    struct Letter {
        TexturePtr picture;  // none for a blank
        Vec2 start{0, 0};    // in pixels, from the letter's origin
    };
    struct Hash {
        std::size_t operator()(const LetterForm& form) const;
    };

    std::size_t fit_letters(std::string_view word, float room, Face face);
    // The reference holds only until the next call, which may empty the whole store.
    const Letter& letter(const LetterForm& form);

    Shaper shaper_;
    Rasteriser rasteriser_;
    float scale_ = 1;  // pixels of the screen to one interface unit
    // Emptied as a whole when a letter is asked for while it holds 8192 forms. Blanks are kept
    // too, without a picture.
    std::unordered_map<LetterForm, Letter, Hash> letters_;
};

}  // namespace kv
