#include "sampleworld/faces.h"

#include <fmt/format.h>

#include "engine/base/geometry.h"
#include "engine/files/image_codec.h"
#include "sampleworld/chance.h"

namespace kv::sample {
namespace {

// On a drawing of 64 by 64.
struct Face {
    const char *eyes, *brows;
    float frown;  // how sternly the brows slope
    const char* more;
};
constexpr const char* BEARD = R"(<path d="M22 49 Q32 60 42 49 L44 44 Q46 62 32 63 Q18 62 20 44Z")"
                              R"( fill="#3f2c22" opacity="0.55"/>)";
constexpr const char* FRECKLES =
    R"(<path d="M19 42 h.1 M22 43.5 h.1 M24 41.5 h.1 M45 42 h.1 M42 43.5 h.1 M40 41.5 h.1")"
    R"( stroke="#b5603c" stroke-width="1.7" stroke-linecap="round" opacity="0.5"/>)";
constexpr const char* SCAR =
    R"(<path d="M41 26 L45 46" stroke="#a8604c" stroke-width="1.4" opacity="0.8"/>)";
constexpr const char* PAINT = R"(<path d="M14 40 L25 43 M15 44 L25 46 M50 40 L39 43 M49 44 L39 46")"
                              R"( stroke="#3f6c8c" stroke-width="1.6"/>)";
constexpr Face LOOKS[FACES + 1]{{"4a7a8c", "6b4a32", 0, ""},
                                {"5c7f45", "3f2c22", 1.5f, BEARD},
                                {"7a5a36", "8a5a30", -1, FRECKLES},
                                {"6a5a9c", "2e2a30", 2.5f, SCAR},
                                {"3c6f9c", "c9b48a", 0.5f, PAINT}};

std::string ellipse(float x, float y, float wide, float high, std::string_view colour,
                    float opacity = 1) {
    return fmt::format(R"(<ellipse cx="{}" cy="{}" rx="{}" ry="{}" fill="#{}" opacity="{}"/>)", x,
                       y, wide, high, colour, opacity);
}

// Bent from one end to the other.
std::string line(Vec2 from, Vec2 over, Vec2 to, std::string_view colour, float thick) {
    return fmt::format(
        R"(<path d="M{} {} Q{} {} {} {}" stroke="#{}" stroke-width="{}" fill="none"/>)", from.x,
        from.y, over.x, over.y, to.x, to.y, colour, thick);
}

}  // namespace

Bytes face_picture(Colour skin, bool female, int face) {
    constexpr float MIDDLE = 32;
    const Face& look = LOOKS[face];
    const std::string blush = skin.mixed(Colour::hex(0xD8604C), 0.4f).hex_text();
    const std::string lips =
        female ? "b8504c" : skin.mixed(Colour::hex(0x8A4A3C), 0.45f).hex_text();
    std::string svg =
        fmt::format(R"(<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64">)"
                    R"(<rect width="64" height="64" fill="#{}"/>)",
                    skin.hex_text());
    if (!female || look.more != BEARD) svg += look.more;
    for (const float side : {-1.0f, 1.0f}) {
        const float x = MIDDLE + side * 9.5f;
        svg += ellipse(MIDDLE + side * 12, 45, 6, 4, blush, 0.35f);
        svg += ellipse(x, 36.2f, 5, 4.2f, "fbf8f3");
        svg += ellipse(x, 36.4f, 3.3f, 3.7f, look.eyes);
        svg += ellipse(x, 36.4f, 1.7f, 2.1f, "1d191e");
        svg += ellipse(x + 1.1f, 34.9f, 1.1f, 1.1f, "ffffff");
        svg += line({x - side * 5, 36}, {x, 28.8f}, {x + side * 5.6f, 35.2f}, "2c201d",
                    female ? 2.2f : 1.5f);
        svg += line({MIDDLE + side * 4, 29 + look.frown}, {MIDDLE + side * 10, 26.5f},
                    {MIDDLE + side * 15, 29 - look.frown * 0.4f}, look.brows, female ? 1.2f : 2.2f);
    }
    svg +=
        line({27, 53}, {MIDDLE, 55.5f - look.frown * 0.6f}, {37, 53}, lips, female ? 2.2f : 1.6f);
    return encode_png(*draw_svg(svg + "</svg>", 4), 9);
}

Bytes hair_picture(Colour colour) {
    Image strands(32, 32);
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x) {
            const float lit = 1.12f - static_cast<float>(y) * 0.011f +
                              (chance(static_cast<std::uint32_t>(x)) - 0.5f) * 0.16f;
            strands.set(x, y, colour * Colour{lit, lit, lit, 1});
        }
    return encode_png(strands, 9);
}

}  // namespace kv::sample
