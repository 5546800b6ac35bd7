/*
 * Paints the clothes of a figure into one picture of 512 by 256 pixels and tells meshes where each
 * piece lies in it. The helpers at the end return SVG text, which a caller joins into a
 * SuitDrawing. picture_of() has paint() render each part at the size of its Piece, shade it with
 * folds and put it in its rectangle. The same Piece constants give the grains in fabric, so
 * picture and meshes agree on the places.
 */
#include "sampleworld/tailoring.h"

#include <fmt/format.h>

#include <cmath>

#include "engine/files/image_codec.h"
#include "sampleworld/grains.h"

namespace kv::sample {
namespace {

constexpr int WIDE = 512, HIGH = 256;

struct Piece {
    int x, y, wide, high;
    int sides = 0;       // of the tube that it goes around
    bool hangs = false;  // its tube grows downwards

    // Pixels become shares of the picture: the skirt at 16, 144 starts at 0.03125, 0.5625.
    constexpr Grain grain() const {
        return {{{static_cast<float>(x) / WIDE, static_cast<float>(y) / HIGH},
                 {static_cast<float>(wide) / WIDE, static_cast<float>(high) / HIGH}},
                Vec2(0.001f),
                false,
                sides > 0};
    }
};
// The rectangles must not overlap, as paint() overwrites what is there. BARE is never painted and
// keeps the white that the picture starts with.
constexpr Piece BARE{0, 0, 16, 256}, TRUNK{16, 0, 256, 144, 12}, SKIRT{16, 144, 256, 112, 18, true},
    SLEEVE{272, 0, 96, 144, 0, true}, LEG{368, 0, 96, 144, 0, true},
    SHAFT{272, 144, 96, 112, 0, true}, CLOTH{368, 144, 96, 112, 0, true};

void paint(Image& picture, const Piece& piece, const Svg& drawing) {
    const Image drawn = *draw_svg(
        fmt::format(R"(<svg xmlns="http://www.w3.org/2000/svg" width="{}" height="{}">{}</svg>)",
                    piece.wide, piece.high, drawing),
        1);
    // In front of a tube is the middle of a side, not a corner.
    const int shift = piece.sides > 0 ? piece.wide / piece.sides / 2 : 0;
    // The shift wraps around within the piece: the trunk has 256 / 12 / 2 = 10 in whole numbers,
    // so column 250 lands in column 4.
    for (int y = 0; y < piece.high; ++y)
        for (int x = 0; x < piece.wide; ++x) {
            const Vec2 at(static_cast<float>(x) / static_cast<float>(piece.wide),
                          static_cast<float>(y) / static_cast<float>(piece.high));
            // Around a tube the folds are mirrored at the front, so both edges, where the share is
            // 1, match at the back.
            const float folds =
                            grains::folds({piece.sides > 0 ? std::abs(at.x * 2 - 1) : at.x, at.y}),
                        light = 0.45f + 0.55f * folds;
            // A hanging tube starts at the top, so its rows are stored upside down; if it closes
            // around the figure, its columns are reversed too.
            const int across = piece.hangs && piece.sides > 0 ? piece.wide - 1 - x : x;
            picture.set(piece.x + (across + shift) % piece.wide,
                        piece.y + (piece.hangs ? piece.high - 1 - y : y),
                        drawn.at(x, y) * Colour{light, light, light, 1});
        }
}

}  // namespace

namespace fabric {
// The prefix is needed: a bare TRUNK would mean the constant being declared here.
constexpr Grain TRUNK = sample::TRUNK.grain(), SKIRT = sample::SKIRT.grain(),
                SLEEVE = sample::SLEEVE.grain(), LEG = sample::LEG.grain(),
                SHAFT = sample::SHAFT.grain(), CLOTH = sample::CLOTH.grain(),
                BARE = sample::BARE.grain();
}  // namespace fabric

Bytes picture_of(const SuitDrawing& drawing) {
    Image picture(WIDE, HIGH, WHITE);
    paint(picture, TRUNK, drawing.trunk);
    paint(picture, SKIRT, drawing.skirt);
    paint(picture, SLEEVE, drawing.sleeve);
    paint(picture, LEG, drawing.leg);
    paint(picture, SHAFT, drawing.shaft);
    paint(picture, CLOTH, all("ffffff"));
    return encode_png(picture, 9);
}

Svg area(std::string_view colour, std::string_view path, float opacity) {
    return fmt::format(R"(<path d="{}" fill="#{}" opacity="{}"/>)", path, colour, opacity);
}
Svg line(std::string_view colour, float thick, std::string_view path, float opacity) {
    // Without fill none, SVG would fill the path in black.
    return fmt::format(R"(<path d="{}" fill="none" stroke="#{}" stroke-width="{}" opacity="{}")"
                       R"( stroke-linecap="round" stroke-linejoin="round"/>)",
                       path, colour, thick, opacity);
}
Svg band(std::string_view colour, float top, float bottom, float opacity) {
    return fmt::format(R"(<rect x="0" y="{}" width="256" height="{}" fill="#{}" opacity="{}"/>)",
                       top, bottom - top, colour, opacity);
}
Svg all(std::string_view colour) { return band(colour, 0, 256); }

Svg both(const Svg& right) {
    // Mirroring takes x to 256 - x, so 150 appears at 106 as well.
    return right + R"svg(<g transform="translate(256 0) scale(-1 1)">)svg" + right + "</g>";
}

Svg row(int count, float from, float apart, const std::function<Svg(float)>& each) {
    Svg made;
    for (int i = 0; i < count; ++i) made += each(from + apart * static_cast<float>(i));
    return made;
}

Svg laces(std::string_view colour, float top, float bottom, float half) {
    // Four crosses fill the height: from 20 to 60 they start at 20, 30, 40 and 50.
    return row(4, top, (bottom - top) / 4, [&](float y) {
        const float low = y + (bottom - top) / 4;
        return line(colour, 1.8f,
                    fmt::format("M{} {} L{} {} M{} {} L{} {}", 128 - half, y, 128 + half, low,
                                128 + half, y, 128 - half, low));
    });
}

Svg belt(std::string_view leather, std::string_view metal, float top, float bottom) {
    // The buckle stands 1 over the leather at both edges: a belt from 100 to 110 has one from 99
    // to 111.
    const float middle = (top + bottom) / 2, half = (bottom - top) / 2 + 1;
    return band("000000", bottom, bottom + 3, 0.25f) + band(leather, top, bottom) +
           line(metal, 2.6f,
                fmt::format("M{0} {2} H{1} V{3} H{0}Z M128 {2} V{4}", 128 - half * 1.1f,
                            128 + half * 1.1f, middle - half, middle + half, middle + half * 0.4f));
}

}  // namespace kv::sample
