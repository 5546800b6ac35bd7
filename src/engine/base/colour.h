#pragma once

#include <cstdint>

namespace kv {

// Straight alpha. Parts above 1 are legal: they brighten.
struct Colour {
    float r = 1, g = 1, b = 1, a = 1;

    // 0xRRGGBB
    static constexpr Colour hex(std::uint32_t rgb, float alpha = 1) {
        return {static_cast<float>(rgb >> 16 & 255) / 255, static_cast<float>(rgb >> 8 & 255) / 255,
                static_cast<float>(rgb & 255) / 255, alpha};
    }
    constexpr Colour with_alpha(float alpha) const { return {r, g, b, alpha}; }

    friend constexpr Colour operator*(Colour x, Colour y) {
        return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a};
    }
    friend bool operator==(const Colour&, const Colour&) = default;
};

inline constexpr Colour WHITE{};
inline constexpr Colour BLACK{0, 0, 0, 1};
inline constexpr Colour CLEAR{0, 0, 0, 0};

}  // namespace kv
