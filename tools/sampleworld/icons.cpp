#include "sampleworld/icons.h"

#include <array>
#include <map>
#include <set>

#include "engine/base/fill.h"
#include "engine/base/numbers.h"
#include "engine/files/image_codec.h"
#include "sampleworld/output.h"
#include "sampleworld/tables.h"

namespace kv::sample {
namespace {

// Lines on a sheet of 48 by 48.
const std::map<std::string, const char*, std::less<>> DRAWINGS{
    {"sword", "M38 10 L20 28 M15 25 L23 33 M18 30 L10 38"},
    {"greatsword", "M40 8 L21 31 L17 27 Z M12 25 L23 36 M17 31 L8 40"},
    {"mace", "M40 16 A8 8 0 1 1 24 16 A8 8 0 1 1 40 16 M26 22 L10 38"},
    {"staff", "M12 41 L28 17 M38 12 A6 6 0 1 1 26 12 A6 6 0 1 1 38 12"},
    {"dagger", "M34 14 L23 25 M18 22 L26 30 M21 27 L14 34"},
    {"spear", "M9 39 L31 17 M27 13 L39 9 L35 21 Z"},
    {"fists", "M13 23 H35 V36 H13 Z M16 23 V17 M22 23 V14 M28 23 V14 M34 23 V17"},
    {"bow", "M12 10 C32 12 37 28 38 36 M12 10 L38 36 M11 37 L33 15 M26 14 H34 V22"},
    {"orb", "M36 20 A12 12 0 1 1 12 20 A12 12 0 1 1 36 20 M15 39 H33 M18 16 C20 13 22 12 25 12"},
    {"duals", "M10 10 L36 36 M38 10 L12 36 M31 40 L40 31 M17 40 L8 31"},
    {"rod", "M9 40 L34 9 C40 16 39 24 39 31 C39 37 32 37 32 32"},
    {"shield", "M24 8 L38 13 V24 C38 33 31 38 24 41 C17 38 10 33 10 24 V13 Z M24 14 V34"},
    {"helmet", "M11 38 V27 C11 6 37 6 37 27 V38 H30 V27 H18 V38 Z"},
    {"gloves", "M15 40 V25 L10 19 M15 25 V13 M21 24 V9 M27 24 V10 M33 26 V14 M33 26 V40 H15"},
    {"chest", "M14 12 L20 9 C22 14 26 14 28 9 L34 12 L41 20 L34 24 V39 H14 V24 L7 20 Z"},
    {"legs", "M14 9 H34 L37 40 H28 L24 20 L20 40 H11 Z"},
    {"boots", "M14 8 H24 V27 L37 33 V39 H14 Z"},
    {"cloak", "M18 9 H30 L40 39 C30 35 18 35 8 39 Z M18 9 C20 16 28 16 30 9"},
    {"necklace", "M9 9 C12 27 36 27 39 9 M24 23 L30 31 L24 40 L18 31 Z"},
    {"earring", "M20 17 C14 6 34 6 28 17 M24 19 C36 32 32 40 24 40 C16 40 12 32 24 19"},
    {"ring", "M36 29 A12 12 0 1 1 12 29 A12 12 0 1 1 36 29 M18 13 L24 7 L30 13 L24 17 Z"},
    {"material", "M9 31 L16 19 H32 L39 31 V37 H9 Z M9 31 H39"},
    {"recipe", "M13 8 H30 L36 14 V40 H13 Z M19 18 H30 M19 24 H30 M19 30 H25"},
    {"relic", "M24 7 L28 20 L41 24 L28 28 L24 41 L20 28 L7 24 L20 20 Z"},
    {"silver", "M30 18 A9 9 0 1 1 12 18 A9 9 0 1 1 30 18 M36 30 A9 9 0 1 1 18 30 A9 9 0 1 1 36 30"},
    {"coin", "M38 24 A14 14 0 1 1 10 24 A14 14 0 1 1 38 24 M24 15 L29 33 H19 Z"},
    {"bar", "M8 34 L14 20 H30 L36 34 Z M14 20 L20 13 H34 L30 20 M36 34 L41 27 L34 13"},
    {"amber", "M24 7 C34 19 37 25 37 29 A13 12 0 0 1 11 29 C11 25 14 19 24 7 Z M21 30 L27 26"},
    {"arrow", "M10 38 L36 12 M27 11 H37 V21 M10 38 V30 M10 38 H18"},
    {"potion", "M19 8 H29 M21 8 V18 C9 24 12 40 24 40 C36 40 39 24 27 18 V8 M15 29 H33"},
    {"shot", "M28 7 L13 27 H23 L20 41 L35 21 H25 Z"},
    {"spell_shot", "M24 7 V41 M7 24 H41 M14 14 L34 34 M34 14 L14 34"},
    {"scroll", "M15 12 H35 V31 M15 12 C8 12 8 20 15 20 V37 H33 C40 37 40 30 33 30 H22"},
    {"gem", "M16 11 H32 L41 21 L24 41 L7 21 Z M7 21 H41 M16 11 L24 41 L32 11"},
    {"collar",
     "M38 25 A14 11 0 1 1 10 25 A14 11 0 1 1 38 25 M24 36 V41 M14 34 L11 38 M34 34 L37 38"},
    {"book",
     "M9 12 C16 9 22 10 24 13 C26 10 32 9 39 12 V36 C32 33 26 34 24 37 C22 34 16 33 9 36 Z "
     "M24 13 V37"},
    {"lure", "M7 24 C15 12 29 12 35 24 C29 36 15 36 7 24 Z M35 24 L42 16 V32 Z M15 22 H16"},
    {"fish",
     "M7 25 C13 14 27 12 36 23 L42 16 V34 L36 27 C27 37 13 36 7 25 Z M14 23 H15 M22 17 V32"},
    {"pump", "M9 40 L30 12 M36 40 V26 M30 32 L36 25 L42 32"},
    {"reel", "M36 24 A12 12 0 1 1 12 24 A12 12 0 1 1 36 24 M24 24 L36 36 M33 39 L39 33"},
    {"seed",
     "M14 18 C20 12 24 20 18 26 C12 28 10 22 14 18 Z M32 14 C38 16 36 24 30 26 C26 22 26 16 32 14 "
     "Z "
     "M24 30 C30 32 30 40 24 41 C18 40 18 32 24 30 Z"},
    {"crop",
     "M24 41 V12 M24 20 L16 13 M24 20 L32 13 M24 28 L15 21 M24 28 L33 21 M24 36 L16 30 M24 36 L32 "
     "30"},
    {"life_stone", "M24 7 L38 15 V33 L24 41 L10 33 V15 Z M24 16 L31 24 L24 32 L17 24 Z"},
    {"dye", "M38 9 L22 25 M26 29 L18 21 C10 24 14 33 8 39 C18 41 26 37 26 29 Z"},
};

// What everybody can do; the rest has runes.
const std::map<std::string, const char*, std::less<>> DEEDS{
    {"action_attack", "M38 10 L20 28 M15 25 L23 33 M18 30 L10 38"},
    {"action_sit", "M26 11 A4 4 0 1 1 18 11 A4 4 0 1 1 26 11 M22 16 V28 H34 V40 M22 28 L13 39"},
    {"action_walk",
     "M30 10 A4 4 0 1 1 22 10 A4 4 0 1 1 30 10 M25 16 L21 28 L29 40 M21 28 L11 38 M23 20 L35 25"},
    {"action_trade", "M10 18 H38 L31 11 M38 30 H10 L17 37"},
    {"action_targetnext",
     "M34 24 A10 10 0 1 1 14 24 A10 10 0 1 1 34 24 M24 7 V17 M24 31 V41 M7 24 H17 M31 24 H41"},
    {"action_pickup", "M24 8 V29 M15 20 L24 29 L33 20 M10 39 H38"},
    {"action_assist", "M8 13 L23 24 L8 35 M40 13 L25 24 L40 35"},
    {"action_vendor", "M9 12 H39 L35 22 H13 Z M13 22 V40 M35 22 V40 M13 32 H35"},
    {"action_buy", "M12 18 H36 L39 40 H9 Z M18 18 V15 A6 6 0 0 1 30 15 V18 M24 24 V35 M18 30 H30"},
    {"action_dwarvenmanufacture", "M12 11 H33 V20 H12 Z M22 20 V40"},
    {"action_mount", "M14 10 C6 34 16 40 24 40 C32 40 42 34 34 10 M13 10 H19 M29 10 H35"},
};

constexpr std::array GRADE_GROUNDS{"4a4f5c", "3d5a3f", "2f5a7a", "5d4380",
                                   "7a3030", "8a5a1e", "2b6f6a", "7a2f5e"};
const std::map<std::string, const char*, std::less<>> GROUNDS{
    {"potion_red", "7a3030"}, {"potion_blue", "2f4f8a"}, {"potion_gold", "8a5a1e"},
    {"silver", "4a5560"},     {"amber", "8a5a1e"},       {"bar", "7a5a20"}};

// Strokes between the points of a small grid; equal names give equal runes.
std::string rune(std::string_view name) {
    std::uint32_t state = 2166136261;  // a hash that goes on as a source of numbers
    for (const char c : name) state = (state ^ static_cast<std::uint8_t>(c)) * 16777619;
    const auto pick = [&](std::uint32_t count) {
        state = state * 1664525 + 1013904223;
        return static_cast<int>((state >> 16) % count);
    };
    std::string path = "M24 8 V40";
    for (int stroke = 0; stroke < 3; ++stroke) {
        const int from = 10 + pick(4) * 8, to = 10 + pick(4) * 8, side = 10 + pick(2) * 4;
        path += fill(" M24 %d L%d %d", from, 24 - side, to);
        if (pick(3) > 0) path += fill(" M24 %d L%d %d", from, 24 + side, to);
    }
    return path;
}

}  // namespace

Image icon(const std::string& name) {
    const std::string plain = name.substr(0, name.rfind('.'));
    const auto mark = plain.rfind('_');
    const auto grade = mark == plain.npos ? std::nullopt : strict_int(plain.substr(mark + 1));
    std::string shape = grade ? plain.substr(0, mark) : plain;
    if (shape.starts_with("potion")) shape = "potion";

    const auto drawing = DRAWINGS.find(shape);
    const auto ground = GROUNDS.find(plain);
    const std::string colour = ground != GROUNDS.end()       ? ground->second
                               : drawing != DRAWINGS.end()   ? GRADE_GROUNDS[grade.value_or(0) % 8]
                               : plain.starts_with("action") ? "37424f"
                                                             : "3a3560";
    constexpr auto SHEET =
        R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48"><defs>
<linearGradient id="g" x1="0%%" y1="0%%" x2="0%%" y2="100%%"><stop offset="0%%" stop-color="#%s"/>
<stop offset="100%%" stop-color="#14161c"/></linearGradient></defs>
<rect width="48" height="48" fill="url(#g)"/>
<path d="%s" fill="#e8c77a" fill-opacity="0.18" stroke="#f2dca6" stroke-width="2.4"
 stroke-linecap="round" stroke-linejoin="round"/></svg>)svg";
    const auto deed = DEEDS.find(plain);
    const auto lines = drawing != DRAWINGS.end() ? std::string(drawing->second)
                       : deed != DEEDS.end()     ? std::string(deed->second)
                                                 : rune(plain);
    const auto drawn = draw_svg(fill(SHEET, colour, lines), 64.0f / 48);
    return drawn ? *drawn : Image();
}

Image macro_icon(int number) {
    constexpr int SHAPES = 35;  // then they come in the next colour
    return icon(fill("%s_%d.png", std::next(DRAWINGS.begin(), number % SHAPES)->first,
                     number / SHAPES * 2));
}

namespace {

// Empty places of the inventory show what belongs there.
constexpr std::pair<const char*, const char*> PLACES[]{
    {"hair", "collar"},   {"head", "helmet"}, {"hair2", "collar"},   {"gloves", "gloves"},
    {"chest", "chest"},   {"feet", "boots"},  {"back", "cloak"},     {"legs", "legs"},
    {"belt", "silver"},   {"rhand", "sword"}, {"lhand", "shield"},   {"lear", "earring"},
    {"rear", "earring"},  {"under", "chest"}, {"lfinger", "ring"},   {"rfinger", "ring"},
    {"neck", "necklace"}, {"brooch", "gem"},  {"rbracelet", "coin"}, {"lbracelet", "coin"}};

Image faint(std::string_view drawing) {
    const auto lines = DRAWINGS.find(drawing);
    const auto drawn = draw_svg(
        fill(R"(<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48"><path d="%s" )"
             R"(fill="none" stroke="#cdbb90" stroke-opacity="0.4" stroke-width="2"/></svg>)",
             lines->second),
        64.0f / 48);
    return drawn ? *drawn : Image();
}

}  // namespace

void write_icons(const std::filesystem::path& folder) {
    for (const auto& [place, drawing] : PLACES)
        write_file(folder / "ui/inv_meta" / fill("slot_%s.png", place),
                   encode_png(faint(drawing), 6));
    std::set<std::string> names;
    for (const auto& table :
         {items(Tongue::english), skills_index(Tongue::english), actions(Tongue::english)})
        for (const auto& [id, record] : table) names.insert(record["icon"].text());
    for (const std::string& name : names)
        write_file(folder / "icons" / name, encode_png(icon(name), 6));
}

}  // namespace kv::sample
