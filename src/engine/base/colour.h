#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace kv {

// Each part from 0 to 1.
struct Hsv {
    float hue, saturation, value;
};

// What pictures store of a colour.
struct Pixel {
    std::uint8_t r = 0, g = 0, b = 0, a = 0;
    friend bool operator==(const Pixel&, const Pixel&) = default;
};

// Straight alpha. Parts above 1 are legal: they brighten.
struct Colour {
    float r = 1, g = 1, b = 1, a = 1;

    // 0xRRGGBB
    static constexpr Colour hex(std::uint32_t rgb, float alpha = 1) {
        return {static_cast<float>(rgb >> 16 & 255) / 255, static_cast<float>(rgb >> 8 & 255) / 255,
                static_cast<float>(rgb & 255) / 255, alpha};
    }
    // Three, four, six or eight digits, alpha last, with or without "#".
    static std::optional<Colour> parse(std::string_view hex);
    static Colour of(Hsv hsv, float alpha = 1);
    static constexpr Colour of(Pixel p) {
        return {static_cast<float>(p.r) / 255, static_cast<float>(p.g) / 255,
                static_cast<float>(p.b) / 255, static_cast<float>(p.a) / 255};
    }

    std::string hex_text(bool with_alpha = false) const;  // "f8e0a0"
    Hsv hsv() const;
    Pixel pixel() const;  // rounded, and cut to what fits

    constexpr Colour with_alpha(float alpha) const { return {r, g, b, alpha}; }
    // By an amount from 0 (nothing changes) to 1 (white, black, the other colour).
    Colour lightened(float amount) const;
    Colour darkened(float amount) const;
    Colour mixed(Colour other, float amount) const;
    bool near(Colour other) const;  // no eye tells them apart

    friend constexpr Colour operator*(Colour x, Colour y) {
        return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a};
    }
    friend bool operator==(const Colour&, const Colour&) = default;
};

inline constexpr Colour WHITE{};
inline constexpr Colour BLACK{0, 0, 0, 1};
inline constexpr Colour CLEAR{0, 0, 0, 0};

}  // namespace kv
