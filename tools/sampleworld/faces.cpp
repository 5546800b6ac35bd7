/*
 * Draws the pictures for heads. A face is put together as SVG text, from the skin upwards, and
 * turned into a PNG at the end; since later shapes cover earlier ones, the order in which pieces
 * are appended matters. Small helpers return one shape each as text, and a table of looks supplies
 * what differs from face to face. Hair needs no drawing: it is shaded pixel by pixel.
 */
#include <fmt/format.h>

#include "engine/base/geometry.h"
#include "engine/files/image_codec.h"
#include "sampleworld/chance.h"
#include "sampleworld/heads.h"

namespace kv::sample {
namespace {

// On a drawing of 64 by 64: the eyes are at 36, the mouth at 52.5.
struct Look {
    // Hex digits without the "#", which line() puts in front.
    const char* brows;
    float frown;  // how sternly the brows slope
    const char* more;
};
// Three layers of the same faint colour start at 44, 46 and 48. Where all of them overlap, the
// cover is 1 - 0.9^3, about 0.27, against 0.1 at the upper edge.
constexpr const char* STUBBLE =  // thicker downwards
    R"(<path d="M14 44 Q20 60 32 62 Q44 60 50 44 Q47 50 41 49 Q32 46 23 49 Q17 50 14 44Z")"
    R"( fill="#3f2c22" opacity="0.1"/><path d="M15 46 Q20 60 32 62 Q44 60 49 46 Q46 51.5 41 50.5)"
    R"( Q32 47.5 23 50.5 Q18 51.5 15 46Z" fill="#3f2c22" opacity="0.1"/><path d="M16 48 Q21 60 32)"
    R"( 62 Q43 60 48 48 Q45 53 41 52 Q32 49 23 52 Q19 53 16 48Z" fill="#3f2c22" opacity="0.1"/>)";
constexpr const char* FRECKLES =
    R"(<path d="M19 42 h.1 M22 43.5 h.1 M24 41.5 h.1 M45 42 h.1 M42 43.5 h.1 M40 41.5 h.1")"
    R"( stroke="#b5603c" stroke-width="1.5" stroke-linecap="round" opacity="0.5"/>)";
constexpr const char* SCAR =
    R"(<path d="M43 24 L46 46" stroke="#a8604c" stroke-width="1.2" opacity="0.8"/>)";
constexpr const char* PAINT = R"(<path d="M12 40 L23 43.5 M13 44 L23 47 M52 40 L41 43.5 M51 44)"
                              R"( L41 47" stroke="#3f6c8c" stroke-width="1.5"/>)";
// Entry 0 is the usual face and 1 to FACES are the choices. The same number also picks the colour
// of the eyes, so both lists must reach as far.
constexpr Look LOOKS[FACES + 1]{{"6b4a32", 0, ""},
                                {"3f2c22", 1.5f, STUBBLE},
                                {"8a5a30", -1, FRECKLES},
                                {"2e2a30", 2.5f, SCAR},
                                {"c9b48a", 0.5f, PAINT}};

std::string ellipse(Vec2 at, Vec2 half, std::string_view colour, float opacity = 1) {
    return fmt::format(R"(<ellipse cx="{}" cy="{}" rx="{}" ry="{}" fill="#{}" opacity="{}"/>)",
                       at.x, at.y, half.x, half.y, colour, opacity);
}

// Fades towards its edge.
std::string soft(Vec2 at, Vec2 half, std::string_view colour, float opacity) {
    // The ellipses share a centre, so their cover adds up inwards: an opacity of 0.5 gives 0.15 at
    // the rim and 1 - 0.85^4, about 0.48, in the middle.
    std::string rings;
    for (const float size : {1.0f, 0.8f, 0.6f, 0.4f})
        rings += ellipse(at, half * size, colour, opacity * 0.3f);
    return rings;
}

// Bent from one end to the other.
std::string line(Vec2 from, Vec2 over, Vec2 to, std::string_view colour, float thick) {
    // The middle point only pulls the curve, which gets about half-way to it. Callers therefore
    // place it further out than the bend they want.
    return fmt::format(R"(<path d="M{} {} Q{} {} {} {}" stroke="#{}" stroke-width="{}" fill="none")"
                       R"( stroke-linecap="round"/>)",
                       from.x, from.y, over.x, over.y, to.x, to.y, colour, thick);
}

}  // namespace

Bytes face_picture(const Countenance& looks, Colour skin, bool female, int face) {
    constexpr float MIDDLE = 32, EYES = 35.8f, APART = 8.2f;
    const Look& look = LOOKS[face];
    const std::string shade = skin.mixed(Colour::hex(0x5A2E34), 0.55f).hex_text(),
                      blush = skin.mixed(Colour::hex(0xE8705C), 0.35f).hex_text(),
                      light = skin.lightened(0.3f).hex_text(), lips = looks.lips.hex_text(),
                      dark = skin.mixed(Colour::hex(0x241618), 0.8f).hex_text();
    const Vec2 eye(looks.eye_width, looks.eye_height);
    std::string svg =
        fmt::format(R"(<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64">)"
                    R"(<rect width="64" height="64" fill="#{}"/>)",
                    skin.hex_text());
    svg += soft({MIDDLE, 46.5f}, {4.5f, 2}, shade, 0.5f) +   // below the nose
           soft({MIDDLE, 56.8f}, {5, 1.6f}, shade, 0.45f) +  // below the lips
           soft({MIDDLE, 41}, {1.7f, 5}, light, 0.5f);       // along the nose
    // Compares pointers, not text: it works because the table holds STUBBLE itself. A woman with
    // that look keeps its brows and frown.
    if (!female || look.more != STUBBLE) svg += look.more;
    for (const float side : {-1.0f, 1.0f}) {
        // Mirrors both halves of the face: a positive "out" leads away from the nose on either
        // side. With 0 the eyes lie at 23.8 and 40.2.
        const auto at = [&](float out, float y) { return Vec2(MIDDLE + side * (APART + out), y); };
        // Heights grow downwards, so a slant of 1 lowers the inner corner to 36.3 and lifts the
        // outer one to 34.8.
        const float inner = EYES + looks.slant * 0.5f, outer = EYES - looks.slant;
        svg += soft(at(3, 45), {6, 4.5f}, blush, 0.22f);
        svg += soft(at(0, EYES - 1.5f), eye + Vec2(2.2f, 3), shade, 0.45f);
        // An almond with its iris, the upper lid and its shadow above.
        const Vec2 from = at(-eye.x, inner + 0.4f), to = at(eye.x, outer);
        svg += fmt::format(R"(<path d="M{} {} Q{} {} {} {} Q{} {} {} {}Z" fill="#f4efe6"/>)",
                           from.x, from.y, at(0, 0).x, EYES - eye.y * 1.9f, to.x, to.y,
                           at(0.4f, 0).x, EYES + eye.y * 1.7f, from.x, from.y);
        // The lid lies on the iris: white above it would look startled.
        const float iris = eye.y * 0.9f, middle = EYES - eye.y * 0.13f;
        svg += ellipse(at(0, middle), Vec2(iris * 0.95f, iris), looks.eyes[face]);
        svg += ellipse(at(0, middle), Vec2(iris * 0.45f), "17131a");
        // Multiplying by side twice moves the glint to the right in both eyes, to 24.9 and 41.1,
        // as if from one lamp; mirrored glints would fall on opposite sides.
        svg += ellipse(at(side * 1 - 0.1f, middle - iris * 0.4f), Vec2(iris * 0.26f), "ffffff");
        svg += line(from, {at(-0.2f, 0).x, EYES - eye.y * 2.05f}, {to.x + side * 0.5f, to.y - 0.3f},
                    "2a1c1c", female ? 1.6f : 1.1f);
        svg += line(at(-eye.x + 1, inner + eye.y * 0.8f), {at(0.5f, 0).x, EYES + eye.y * 1.5f},
                    {to.x, to.y + 0.4f}, dark, 0.4f);
        // A frown pushes the inner end down and the outer end up: 2.5 gives 31.4 and 28.4 before
        // slant, where the usual face has 29.4 for both.
        svg += line(at(-APART + 4, 29.4f + look.frown * 0.8f), at(0.5f, 26.3f - looks.slant * 0.4f),
                    at(6, 29.4f - look.frown * 0.4f - looks.slant), look.brows,
                    (female ? 1.1f : 1.9f) * looks.brows);
        svg += ellipse(at(-APART + 1.3f, 45.3f), {0.7f, 0.4f}, dark, 0.7f);  // nostrils
    }
    // Without a frown this is 0.8, which lifts the corners to 51.9; a frown of 2.5 gives -0.45 and
    // drops them to about 52.5. The line between the lips must use the same corners as the lips.
    const float smile = 0.8f - look.frown * 0.5f, full = female ? 1.5f : 1;
    svg += fmt::format(
        R"(<path d="M26.5 {0} Q29.5 {1} 32 {2} Q34.5 {1} 37.5 {0} Q32 {3} 26.5 {0}Z")"
        R"( fill="#{4}"/>)",
        52.3f - smile * 0.5f, 51.2f - full * 0.6f, 51.8f - full * 0.4f, 54 + full * 1.7f, lips);
    svg += line({26.5f, 52.3f - smile * 0.5f}, {MIDDLE, 53.4f + smile * 0.6f},
                {37.5f, 52.3f - smile * 0.5f}, dark, 0.6f);
    // Drawn last, so that nothing of the face tints this corner.
    svg += R"(<rect width="4" height="4" fill="#efe6cf"/>)";  // ivory
    return encode_png(*draw_svg(svg + "</svg>", 4), 9);
}

Bytes hair_picture(Colour colour) {
    Image strands(32, 32);
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x) {
            // Darkens from 1.12 at the top row to about 0.78 at the bottom. The random part
            // depends on the column alone, so it runs down as strands and comes out the same each
            // time.
            const float lit = 1.12f - static_cast<float>(y) * 0.011f +
                              (chance(static_cast<std::uint32_t>(x)) - 0.5f) * 0.16f;
            strands.set(x, y, colour * Colour{lit, lit, lit, 1});
        }
    return encode_png(strands, 9);
}

}  // namespace kv::sample
