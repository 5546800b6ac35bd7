#pragma once

#include "engine/base/text.h"
#include "engine/render/glyphs.h"

namespace kv {

// Every character is half as wide as the font size, so that a test can tell each place in its head.
class FixedFonts : public Glyphs {
public:
    int measured = 0;  // calls since the start: what doesn't change measures nothing

    float width(std::string_view text, float size, Face = Face::regular) override {
        ++measured;
        return static_cast<float>(text::length(text)) * size / 2;
    }
    float ascent(float size, Face = Face::regular) const override { return size; }
    float descent(float size, Face = Face::regular) const override { return size / 4; }
    float line_height(float size, Face = Face::regular) const override { return size * 5 / 4; }
    std::size_t fit(std::string_view text, float size, float width, Face = Face::regular) override {
        ++measured;
        const float most = std::clamp(width * 2 / size, 0.0f, static_cast<float>(text.size()));
        return text::cut(text, static_cast<std::size_t>(most)).size();
    }

    void set_pixel_scale(float) override {}
    void place(Vec2 baseline, std::string_view text, float size, Face, float outline,
               std::vector<Glyph>& out) override {
        while (!text.empty()) {
            if (text::next(text) != ' ')
                out.push_back(
                    {letter_, Rect{baseline - Vec2(0, size), {size / 2, size}}.grown(outline)});
            baseline.x += size / 2;
        }
    }

private:
    const TexturePtr letter_ = Texture::make(Image(1, 1, WHITE));
};

}  // namespace kv
