#pragma once

#include "engine/base/text.h"
#include "engine/render/fonts.h"

namespace kv {

// Every character is half as wide as the font size, so that a test can tell each place in its head.
class FixedFonts : public Fonts {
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
};

}  // namespace kv
