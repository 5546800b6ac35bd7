/*
 * Draws a round PNG sign for the class ids from 0 to 57 and for a run of mastery ids from 88 on,
 * then writes a JSON index of them. `write_class_marks` walks the table of lines, and for each id
 * `mark` fills an SVG sheet with the line's colour and sign and the diamonds from `steps`. One
 * counter numbers the masteries across the whole table, so the order and the gaps of the table
 * decide which sign each of them gets.
 */
#include "engine/base/fill.h"
#include "engine/files/image_codec.h"
#include "sampleworld/icons.h"
#include "sampleworld/output.h"

namespace kv::sample {
namespace {

// The classes from this one up to the next line's share a sign, drawn on a sheet of 48 by 48.
struct Line {
    // A line ends where the next entry's `first` begins, so the table must rise by this number.
    int first;
    const char *colour, *sign;
    bool beginners = false;  // who everybody of a people begins as
};
constexpr auto HUMAN = "6b5330", ELF = "2f6245", DARK_ELF = "443a74", ORC = "74402c",
               DWARF = "3b586e";
constexpr Line LINES[]{
    {0, HUMAN, "M24 11 L27 21 L37 24 L27 27 L24 37 L21 27 L11 24 L21 21 Z", true},
    {1, HUMAN, "M24 12 L34 15 V24 C34 30 29 34 24 36 C19 34 14 30 14 24 V15 Z"},
    {4, HUMAN, "M14 13 L33 32 M34 13 L15 32 M28 35 L36 27 M20 35 L12 27"},
    {7, HUMAN,
     "M22 19 A5 5 0 1 1 12 19 A5 5 0 1 1 22 19 M21 22 L34 35 M31 32 L35 28 M27 28 L30 25"},
    {10, HUMAN, "M18 17 H30 L32 31 H16 Z M20 17 V13 H28 V17 M24 21 V27 M15 34 H33", true},
    {11, HUMAN,
     "M24 11 C33 20 34 25 31 31 C29 35 19 35 17 31 C14 26 19 23 20 17 C23 19 23 22 23 24"},
    {15, HUMAN,
     "M24 35 C10 25 13 14 19 14 C22 14 24 17 24 19 C24 17 26 14 29 14 C35 14 38 25 24 35 Z"},
    {18, ELF, "M14 34 C12 19 22 13 35 13 C35 27 28 35 17 31 M14 34 L27 21", true},
    {19, ELF,
     "M24 36 V22 M24 29 L17 24 M24 26 L31 21 M24 11 C35 11 38 25 29 27 H19 C10 25 13 11 24 11"},
    {22, ELF, "M15 12 C31 14 35 22 35 34 M15 12 L35 34 M13 35 L29 19 M24 18 H30 V24"},
    {25, ELF,
     "M12 15 C18 13 22 14 24 17 C26 14 30 13 36 15 V33 C30 31 26 32 24 35 C22 32 18 31 12 33 Z M24 "
     "17 V35",
     true},
    {26, ELF,
     "M24 11 C30 19 33 23 33 28 A9 8 0 0 1 15 28 C15 23 18 19 24 11 Z M20 29 C21 32 23 33 25 33"},
    {29, ELF,
     "M24 36 V21 M24 24 C24 15 30 13 36 13 C36 20 32 24 24 24 M24 29 C24 22 18 20 12 20 C12 26 16 "
     "29 24 29"},
    {31, DARK_ELF, "M29 12 A13 13 0 1 0 36 30 A11 11 0 0 1 29 12 Z", true},
    {32, DARK_ELF,
     "M23 23 A5 5 0 1 1 13 23 A5 5 0 1 1 23 23 M35 23 A5 5 0 1 1 25 23 A5 5 0 1 1 35 23 M12 13 L18 "
     "17 M36 13 L30 17 M22 29 L24 33 L26 29"},
    {35, DARK_ELF, "M35 12 L22 25 L19 22 Z M16 22 L26 32 M20 28 L13 35"},
    {38, DARK_ELF,
     "M11 24 C17 15 31 15 37 24 C31 33 17 33 11 24 Z M27 24 A3 3 0 1 1 21 24 A3 3 0 1 1 27 24",
     true},
    {39, DARK_ELF,
     "M24 15 V34 M24 19 C15 9 9 15 13 24 C8 30 16 36 24 28 M24 19 C33 9 39 15 35 24 C40 30 32 36 "
     "24 28"},
    {42, DARK_ELF, "M12 15 C18 11 30 19 36 15 M12 23 C18 19 30 27 36 23 M12 31 C18 27 30 35 36 31"},
    {44, ORC, "M10 34 L20 15 L26 25 L30 20 L38 34 Z", true},
    {45, ORC, "M15 36 L30 13 M21 13 C27 9 35 13 36 20 C33 24 28 24 24 22"},
    {47, ORC, "M15 22 H33 V33 H15 Z M18 22 V16 M23 22 V14 M28 22 V14 M33 22 V17"},
    {49, ORC,
     "M13 18 A11 4 0 1 1 35 18 A11 4 0 1 1 13 18 V31 C16 35 32 35 35 31 V18 M16 22 L21 33 L24 22 "
     "L27 33 L32 22",
     true},
    {50, ORC, "M20 36 C12 30 32 27 24 21 C18 16 30 15 28 11 M30 35 C26 31 36 29 32 24"},
    {53, DWARF, "M13 20 C20 11 28 11 35 20 M24 14 V36", true},
    {54, DWARF,
     "M34 24 A10 10 0 1 1 14 24 A10 10 0 1 1 34 24 M29 24 A5 5 0 1 1 19 24 A5 5 0 1 1 29 24 M34 24 "
     "V36"},
    {56, DWARF, "M11 17 H36 C35 22 30 23 28 23 L29 29 L33 33 H16 L20 29 V23 C15 23 12 21 11 17 Z"},
};
// `END` is one past the last class id. It closes the last line, which has no entry after it: 56
// runs to 57.
constexpr int END = 58, FIRST_MASTERY = 88;

// A diamond for each step up from the beginning.
std::string steps(int rank) {
    std::string path;
    // The diamonds stand 8 apart, evenly around the middle at 24: two at 20 and 28, three at 16,
    // 24 and 32. Each is 6 wide, so 2 units stay free between them. Rank 0 gives an empty path.
    for (int i = 0; i < rank; ++i)
        path += fill("M%d 38 l3 3 l-3 3 l-3 -3 Z ", 24 + (2 * i - rank + 1) * 4);
    return path;
}

Bytes mark(const Line& line, int rank) {
    // The fields are filled in order: colour, sign, diamonds. A percent sign meant for the SVG is
    // doubled, since a single one starts a field.
    constexpr auto SHEET =
        R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48"><defs>
<radialGradient id="g" cx="50%%" cy="35%%" r="65%%"><stop offset="0%%" stop-color="#%s"/>
<stop offset="100%%" stop-color="#12141a"/></radialGradient></defs>
<circle cx="24" cy="24" r="22" fill="url(#g)" stroke="#c9a657" stroke-width="1.6"/>
<path d="%s" fill="#e8c77a" fill-opacity="0.16" stroke="#f2dca6" stroke-width="2.2"
 stroke-linecap="round" stroke-linejoin="round"/>
<path d="%s" fill="#f4d99a" stroke="#12141a" stroke-width="0.8"/></svg>)svg";
    // Twice the size turns 48 units into 96 pixels, which must agree with `EDGE` in the index.
    const auto drawn = draw_svg(fill(SHEET, line.colour, line.sign, steps(rank)), 96.0f / 48);
    // A sheet that cannot be drawn yields empty bytes, which `write` still puts into a file and
    // lists.
    return drawn ? encode_png(*drawn, 6) : Bytes();
}

}  // namespace

void write_class_marks(const std::filesystem::path& folder) {
    constexpr int EDGE = 96;
    const auto package = folder / "ui/zrmetaclassicon";
    Value::List index;
    const auto write = [&](int id, const Line& line, int rank) {
        const std::string name = fill("classmark_%d", id), file = name + ".png";
        write_file(package / file, mark(line, rank));
        index.push_back(Value::List{name, file, EDGE, EDGE, EDGE, EDGE});
    };
    int mastery = FIRST_MASTERY;
    for (const Line* line = LINES; line != std::end(LINES); ++line) {
        const int end = line + 1 == std::end(LINES) ? END : line[1].first;
        write(line->first, *line, line->beginners ? 0 : 1);
        // Ids after the first of a line get two diamonds, and each also takes the next mastery
        // number with three. The line from 1 up to 4 gives id 1 one diamond, 2 and 3 two, and adds
        // masteries 88 and 89. A line with a single id adds none.
        for (int id = line->first + 1; id < end; ++id) {
            write(id, *line, 2);
            write(mastery++, *line, 3);
        }
    }
    write_json(package / "_list.json", index);
}

}  // namespace kv::sample
