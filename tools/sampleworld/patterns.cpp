/*
 * Draws the cloth of garments and hands it out as picture bytes. pattern() picks one of four
 * drawings by the cut; each consists of a trunk, a skirt and a sleeve, built up from a plain
 * ground with strokes added on top. The drawings keep to pale and greyish tones, while patterned()
 * joins the garment's own colours to the pieces of fabric.
 */
#include "sampleworld/patterns.h"

#include <fmt/format.h>

#include "sampleworld/tailoring.h"

namespace kv::sample {
namespace {

constexpr const char *WHITE_CLOTH = "ffffff", *SEAM = "8c8480", *DEEP = "5e5654", *LIT = "fffaf0";

// Along the shoulders and down the sides.
Svg seams() {
    // The points stay left of the middle line at x 128; both() is there for the other half. The
    // pale line runs 2 below the dark one, which makes the seam look raised.
    return both(line(SEAM, 2, "M0 34 H34 M94 36 L126 30 M64 62 Q70 96 62 144") +
                line(LIT, 1, "M0 36 H34 M94 38 L126 32"));
}

// Dashes 4 long, one every 8 from x 2, so 32 of them span a width of 256.
Svg stitches(float y) {
    return row(32, 2, 8, [y](float x) { return line(SEAM, 1.8f, fmt::format("M{} {} h4", x, y)); });
}

SuitDrawing jacket() {
    return {.trunk = all(WHITE_CLOTH) + seams() + line(DEEP, 2.4f, "M128 0 V144") +
                     row(5, 20, 24,
                         [](float y) {
                             // A short, thick stroke across the middle line makes a button, and
                             // the thin pale one 1 higher is its shine.
                             return line(DEEP, 4.5f, fmt::format("M121 {0} H135", y)) +
                                    line(LIT, 1.4f, fmt::format("M121 {0} H135", y - 1));
                         }) +
                     both(line(SEAM, 2, "M84 92 H112 V120 Q98 126 84 120Z M84 100 H112")),
            .skirt = all(WHITE_CLOTH),
            .sleeve = all(WHITE_CLOTH) + line(SEAM, 2, "M48 0 V144 M0 112 H96")};
}

SuitDrawing tunic() {
    return {.trunk = all(WHITE_CLOTH) + seams() + area("a0948c", "M116 0 L128 52 L140 0Z") +
                     line(DEEP, 2.4f, "M115 0 L128 54 L141 0") + laces(DEEP, 12, 48, 8) +
                     both(line(SEAM, 1.8f, "M108 66 Q112 96 110 112 M40 66 Q44 96 40 112")),
            .skirt = all(WHITE_CLOTH) + stitches(88) + line(SEAM, 2.4f, "M128 30 V112") +
                     both(line(SEAM, 2.4f, "M64 20 V112")),
            .sleeve = all(WHITE_CLOTH) + line(SEAM, 2, "M48 0 V144") +
                      line(SEAM, 2, "M0 62 Q20 68 40 62 M0 70 Q24 78 44 68")};
}

SuitDrawing robe() {
    return {.trunk = all(WHITE_CLOTH) + area("cfc4b8", "M98 0 L152 118 L168 118 L116 0Z") +
                     area("cfc4b8", "M158 0 L124 74 L132 92 L176 0Z") +
                     line(SEAM, 2, "M98 0 L152 118 M116 0 L168 118 M158 0 L124 74 M176 0 L132 92") +
                     row(5, 16, 20,
                         [](float y) {
                             // The shift of 0.45 for each y follows the slanting edge of the
                             // collar, which goes from 98 to 152 over a height of 118. At y 16 the
                             // mark starts at 110.2, about 5 beside the edge.
                             return line(DEEP, 2,
                                         fmt::format("M{} {} l5 4 l-2 5", 103 + y * 0.45f, y));
                         }) +
                     both(line(SEAM, 1.8f, "M0 40 H34 M64 62 V118")),
            .skirt =
                all(WHITE_CLOTH) + area("d8cec2", "M116 0 H140 L148 112 H108Z") +
                line(SEAM, 2, "M116 0 L108 112 M140 0 L148 112") +
                row(16, 0, 16,
                    [](float x) { return line(SEAM, 2.2f, fmt::format("M{} 96 l8 -9 l8 9", x)); }) +
                stitches(100),
            .sleeve = all(WHITE_CLOTH) + line(SEAM, 2, "M48 0 V144 M0 88 H96 M0 94 H96")};
}

SuitDrawing plate() {
    // Two sets of diagonals, 8 apart, cross to form the mesh. They begin left of the picture, at
    // -48, so that the slanting lines reach further into its left side.
    const Svg mail = row(20, -48, 8, [](float x) {
        return line("9a9a9e", 1.6f, fmt::format("M{0} 0 l144 144 M{0} 144 l144 -144", x));
    });
    return {
        .trunk = all("f4f4f6") + line(DEEP, 2.2f, "M128 14 V92") + line(LIT, 2, "M131 14 V90") +
                 both(line(DEEP, 2.4f, "M128 92 Q100 90 88 66 Q82 40 96 12") +
                      line(LIT, 1.6f, "M128 89 Q102 87 91 65 Q85 40 99 12") +
                      line(DEEP, 2.4f,
                           "M128 102 Q64 92 0 102 M128 116 Q64 106 0 116 M128 130 Q64 "
                           "120 0 130") +
                      line(LIT, 1.2f, "M128 104 Q64 94 0 104 M128 118 Q64 108 0 118") +
                      line(DEEP, 4, "M96 24 h.1 M92 44 h.1 M100 74 h.1 M70 100 h.1 M70 114 h.1") +
                      line(DEEP, 2.2f, "M0 88 Q30 84 40 60 Q42 34 30 14")),
        .skirt = all("f4f4f6"),
        .sleeve = all("e4e4e8") + mail};
}

}  // namespace

// Belted, robe and armoured have drawings of their own; any other cut gets the jacket.
Bytes pattern(Cloth::Cut cut) {
    return picture_of(cut == Cloth::belted     ? tunic()
                      : cut == Cloth::robe     ? robe()
                      : cut == Cloth::armoured ? plate()
                                               : jacket());
}

// Works on a copy, so the caller's cloth stays as it was. The limbs and the skirt take the main
// colour, and whatever colours they had before are dropped.
Cloth patterned(Cloth cloth) {
    // Taken out first, because the next line overwrites cloth.main and two more lines still need
    // the bare colour.
    const Colour main = cloth.main;
    cloth.main = {main, &fabric::TRUNK};
    cloth.limbs = {main, &fabric::SLEEVE};
    cloth.skirt = {main, &fabric::SKIRT};
    cloth.trim = {cloth.trim, &fabric::CLOTH};
    return cloth;
}

}  // namespace kv::sample
