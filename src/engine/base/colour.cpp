/*
 * Converts colours between float parts, hex text, stored pixels and hue, saturation and value, and
 * blends them. hex_text() goes through pixel(), so text is rounded and cut just as pixels are.
 * lightened() and darkened() are mixes towards white or black that carry the colour's own alpha
 * along, so only the other parts change.
 */
#include "engine/base/colour.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>

namespace kv {
std::optional<Colour> Colour::parse(std::string_view hex) {
    if (hex.starts_with('#')) hex.remove_prefix(1);
    const bool doubled = hex.size() == 3 || hex.size() == 4;
    if (!doubled && hex.size() != 6 && hex.size() != 8) return {};

    // A short form's digit stands for two equal ones: "8" gives 8 * 17 = 136, which is 0x88.
    const std::size_t width = doubled ? 1 : 2;
    float parts[4] = {0, 0, 0, 1};
    for (std::size_t i = 0; i * width < hex.size(); ++i) {
        unsigned value = 0;
        const char* start = hex.data() + i * width;
        const auto [end, error] = std::from_chars(start, start + width, value, 16);
        // from_chars stops at the first character it cannot read, so without the test of `end` a
        // part like "1g" would pass as 1.
        if (error != std::errc() || end != start + width) return {};
        parts[i] = static_cast<float>(doubled ? value * 17 : value) / 255;
    }
    return Colour{parts[0], parts[1], parts[2], parts[3]};
}

std::string Colour::hex_text(bool with_alpha) const {
    const Pixel p = pixel();
    std::string text = fmt::format("{:02x}{:02x}{:02x}", p.r, p.g, p.b);
    if (with_alpha) text += fmt::format("{:02x}", p.a);
    return text;
}

Pixel Colour::pixel() const {
    const auto byte = [](float part) {
        // The half makes the cast round: 0.5 gives 127.5 + 0.5, so 128. The clamp comes before the
        // cast, which is undefined for values that do not fit.
        return static_cast<std::uint8_t>(std::clamp(part * 255 + 0.5f, 0.0f, 255.0f));
    };
    return {byte(r), byte(g), byte(b), byte(a)};
}

Colour Colour::of(Hsv hsv, float alpha) {
    const auto part = [&](float sector) {  // each part is the value, less what its hue lacks
        // For hue 0, k is 5, 3 and 1 for red, green and blue. The clamped terms are 0, 1 and 1, so
        // full saturation leaves pure red.
        const float k = std::fmod(sector + hsv.hue * 6, 6.0f);
        return hsv.value * (1 - hsv.saturation * std::clamp(std::min(k, 4 - k), 0.0f, 1.0f));
    };
    return {part(5), part(3), part(1), alpha};
}

Hsv Colour::hsv() const {
    const float most = std::max({r, g, b}), spread = most - std::min({r, g, b});
    // A grey has no hue, and the divisions below need a spread above zero.
    if (spread <= 0) return {0, 0, most};
    const float sector = most == r   ? (g - b) / spread
                         : most == g ? 2 + (b - r) / spread
                                     : 4 + (r - g) / spread;
    // Reds that lean to blue come out negative: (1, 0, 0.5) gives -0.5, which wraps to 5.5 of 6
    // sectors.
    return {(sector < 0 ? sector + 6 : sector) / 6, spread / most, most};
}

Colour Colour::lightened(float amount) const { return mixed(WHITE.with_alpha(a), amount); }

Colour Colour::darkened(float amount) const { return mixed(BLACK.with_alpha(a), amount); }

Colour Colour::mixed(Colour other, float amount) const {
    return {std::lerp(r, other.r, amount), std::lerp(g, other.g, amount),
            std::lerp(b, other.b, amount), std::lerp(a, other.a, amount)};
}

bool Colour::near(Colour other) const {
    constexpr float LEAST_STEP = 1.0f / 1024;
    return std::max({std::abs(r - other.r), std::abs(g - other.g), std::abs(b - other.b),
                     std::abs(a - other.a)}) < LEAST_STEP;
}

}  // namespace kv
