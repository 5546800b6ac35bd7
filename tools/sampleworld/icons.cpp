/*
 * Draws the pictures of items, skills and actions as SVG text and turns that into images. A
 * drawing is a string of layers found by its name; painted() and painted_layer() make shapes of
 * it, calling each other where one drawing contains another, and drawn() adds the gradients that
 * the shapes refer to, the ground and the frame. icon() reads drawing and grade from the name of a
 * file. write_icons() stores a picture for each name in the tables and a faint one for each place
 * of the inventory.
 */
#include "sampleworld/icons.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/files/image_codec.h"
#include "sampleworld/drawings.h"
#include "sampleworld/output.h"
#include "sampleworld/tables.h"

namespace kv::sample {
namespace {

// Drawings are laid out on a square of 48 units, which becomes 64 pixels wide.
constexpr float SCALE = 64.0f / 48;

// Colours of a material in the light and in the shadow.
struct Material {
    const char *name, *light, *deep;
};
// Each name becomes the id of a gradient that layers refer to, so it must be unique and differ
// from "grade" and "under", which drawn() defines itself. Where both colours are equal, as in
// "ink", the surface is flat.
constexpr Material MATERIALS[]{
    {"steel", "f2f6fa", "8393a5"},  {"iron", "a3aebb", "4c5662"},  {"gold", "ffe38c", "b57a1e"},
    {"wood", "c28d52", "734824"},   {"bone", "fdf1d4", "c9ad7e"},  {"leather", "b87a48", "653a1c"},
    {"fur", "9c7250", "523624"},    {"paper", "f8eccb", "d4b27c"}, {"glass", "e4f6fc", "7fb4cc"},
    {"skin", "f2c89e", "b47a50"},   {"amber", "ffd768", "c8701a"}, {"glow", "fff6c0", "ffb43a"},
    {"fire", "ffe27a", "e2481e"},   {"ice", "e6fbff", "7cc4e8"},   {"snow", "ffffff", "c2d6e8"},
    {"red", "ee6a52", "93251f"},    {"pink", "ffc4b8", "d07a7a"},  {"green", "92cc62", "3a6e2c"},
    {"teal", "8ee4d4", "237a72"},   {"blue", "7fb6f2", "2b559c"},  {"violet", "c49af0", "5f3a9c"},
    {"white", "ffffff", "ffffff"},  {"dark", "555062", "1e1c28"},  {"ink", "1e1c28", "1e1c28"},
    {"ground", "3a3e48", "2a2d35"},
};

// Under a drawing, from its middle to its edges.
struct Ground {
    std::string_view name;
    const char *middle, *edge, *frame;
};
// A drawing picks one of these by starting with a layer such as "^heal;". Without that, its ground
// follows the grade.
constexpr Ground GROUNDS[]{
    {"fight", "c4452f", "3d0d0a", "f0846a"},   // skills that harm,
    {"hinder", "7d4cb4", "260f47", "c8a0f4"},  // that hold enemies up,
    {"heal", "43a04e", "0f3318", "8fe08a"},    // that restore,
    {"guard", "3d7cc0", "0d2a4a", "8cc4f8"},   // that protect,
    {"boost", "c2922a", "432c05", "ffd97a"},   // that make one better for a while,
    {"own", "767b88", "22242c", "b4bac8"},     // that one simply has
    {"deed", "4d5a68", "1c2229", "8593a3"},    // what everybody can do
    {"plain", "3c414c", "15171c", "6a7180"},   // things whose colour is no grade
};

// Of things without a grade, of D, C, B and A, and of three kinds of S: the colours of the letters
// in the bag. The material "grade" takes them, too; on plain ground it tells things apart by their
// origin or kind.
struct Grade {
    const char *ground, *frame, *light;
};
// The number at the end of an icon's name is the index here. The order is that of GRADES in
// items.cpp, from "none" to "s84", so the two lists must change together.
constexpr std::array GRADES{
    Grade{"3c414c", "6a7180", "e8ecf2"}, Grade{"25456b", "4f8fd0", "b4dcff"},
    Grade{"27552f", "4fae5a", "b8f0a8"}, Grade{"6b5318", "d8b03a", "fff0a0"},
    Grade{"73401a", "e8863a", "ffd09a"}, Grade{"742522", "e0503f", "ffb0a0"},
    Grade{"4b2a70", "b06ae0", "e0c0ff"}, Grade{"6e6a80", "f0e6ff", "ffffff"}};

std::string_view layers_of(std::string_view name) {
    // Built once, at the first call. As emplace keeps what is there, a name found in two tables is
    // drawn as the earlier one has it.
    static const auto ALL = [] {
        std::map<std::string_view, std::string_view> all;
        for (const auto* table :
             {&PART_DRAWINGS, &WEAPON_DRAWINGS, &CLOTHES_DRAWINGS, &THING_DRAWINGS, &DEED_DRAWINGS})
            for (const auto& drawing : *table) all.emplace(drawing.name, drawing.layers);
        return all;
    }();
    const auto found = ALL.find(name);
    return found == ALL.end() ? "" : found->second;
}

// "o24 24 10" is a circle around (24, 24) with radius 10; anything else is SVG path data. With
// fewer than three numbers for a circle, at() throws.
std::string form(std::string_view path, const std::string& look) {
    if (!path.starts_with('o')) return fmt::format(R"svg(<path d="{}" {}/>)svg", path, look);
    const auto circle = text::split(path.substr(1), " ");
    return fmt::format(R"svg(<circle cx="{}" cy="{}" r="{}" {}/>)svg", circle.at(0), circle.at(1),
                       circle.at(2), look);
}

std::string painted(std::string_view layers);

// The first character decides what a layer is, so a layer must not be empty. Drawings that contain
// others by "&" or "<" must not form a ring, or the calls would not end.
std::string painted_layer(std::string_view layer) {
    constexpr auto LINE =
        R"svg(fill="none" stroke="{}" stroke-width="{}" stroke-linecap="round" stroke-linejoin="round")svg";
    constexpr auto OUTLINE = "#17130f";
    const char sign = layer.front();
    // drawn() reads the ground from the outermost drawing alone; that of a contained one is
    // dropped here.
    if (sign == '^') return "";
    if (sign == '&') return painted(layers_of(layer.substr(1)));
    // Mirrored about the middle: x becomes 48 - x, so what was at 10 is at 38.
    if (sign == '<')
        return fmt::format(R"svg(<g transform="translate(48 0) scale(-1 1)">{}</g>)svg",
                           painted(layers_of(layer.substr(1))));
    const bool is_line = sign == '-' || sign == '~' || sign == '#';
    if (is_line) layer.remove_prefix(1);
    // What remains is a material, a space and a form: "steel o24 24 10" is a circle filled with
    // url(#steel).
    const auto end = layer.find(' ');
    const std::string material = fmt::format("url(#{})", layer.substr(0, end));
    const std::string_view path = layer.substr(end + 1);
    if (!is_line)
        return form(path, fmt::format(R"svg(fill="{}" stroke="{}" stroke-width="1.7" )svg"
                                      R"svg(stroke-linejoin="round")svg",
                                      material, OUTLINE));
    if (sign == '-') return form(path, fmt::format(LINE, material, 1.5));
    const double width = sign == '~' ? 3.2 : 5.6;
    // The dark line comes first and is 3.2 wider, so that 1.6 of it shows on either side of the
    // coloured one: for "~", 6.4 lies under 3.2.
    return form(path, fmt::format(LINE, OUTLINE, width + 3.2)) +
           form(path, fmt::format(LINE, material, width));
}

std::string painted(std::string_view layers) {
    // Counts only as the very first character, and turns this drawing with all it contains.
    // Shrinking leaves the middle almost where it was: 24 * 0.94 + 1.4 = 23.96.
    const bool lies = layers.starts_with('@');
    if (lies) layers.remove_prefix(1);
    std::string all;
    for (const std::string& layer : text::split(layers, "; ")) all += painted_layer(layer);
    return lies ? fmt::format(
                      R"svg(<g transform="rotate(45 24 24) translate(1.4 1.4) scale(0.94)">)svg"
                      "{}</g>",
                      all)
                : all;
}

// Colours from the upper left to the lower right.
std::string shades(std::string_view name, std::string_view light, std::string_view deep) {
    return fmt::format(R"svg(<linearGradient id="{}" x1="0%" y1="0%" x2="100%" y2="100%">)svg"
                       R"svg(<stop offset="0%" stop-color="#{}"/><stop offset="100%" )svg"
                       R"svg(stop-color="#{}"/></linearGradient>)svg",
                       name, light, deep);
}

Image drawn(std::string_view layers, const Grade& grade, bool on_ground) {
    // A "^" layer replaces all these colours, while the material "grade" below still follows the
    // grade.
    Ground ground{"", grade.ground, "15171c", grade.frame};
    for (const Ground& other : GROUNDS)
        if (layers.starts_with(fmt::format("^{};", other.name))) ground = other;
    std::string defined = shades("grade", grade.light, grade.frame);
    for (const auto& [name, light, deep] : MATERIALS) defined += shades(name, light, deep);
    std::string under, over;
    if (on_ground) {
        defined += fmt::format(R"svg(<radialGradient id="under" cx="50%" cy="40%" r="70%">)svg"
                               R"svg(<stop offset="0%" stop-color="#{}"/><stop offset="100%" )svg"
                               R"svg(stop-color="#{}"/></radialGradient>)svg",
                               ground.middle, ground.edge);
        under = R"svg(<rect width="48" height="48" fill="url(#under)"/>)svg";
        // A stroke lies half on either side of its path, so the inset of 0.75 keeps a line of 1.5
        // just inside the 48 units.
        over =
            fmt::format(R"svg(<rect x="0.75" y="0.75" width="46.5" height="46.5" fill="none" )svg"
                        R"svg(stroke="#{}" stroke-width="1.5"/>)svg",
                        ground.frame);
    }
    return draw_svg(fmt::format(
                        R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48">)svg"
                        "<defs>{}</defs>{}{}{}</svg>",
                        defined, under, painted(layers), over),
                    SCALE)
        .value_or({});
}

// Empty places of the inventory show what belongs there.
constexpr std::pair<const char*, const char*> PLACES[]{
    {"hair", "circlet"},  {"head", "helmet"},     {"hair2", "feather"},  {"gloves", "gloves"},
    {"chest", "tunic"},   {"feet", "boots"},      {"back", "cloak"},     {"legs", "trousers"},
    {"belt", "belt"},     {"rhand", "sword"},     {"lhand", "shield"},   {"lear", "earring"},
    {"rear", "earring"},  {"under", "jacket"},    {"lfinger", "ring"},   {"rfinger", "ring"},
    {"neck", "necklace"}, {"brooch", "gemstone"}, {"rbracelet", "torc"}, {"lbracelet", "torc"}};

Image faint(std::string_view name) {
    constexpr float ALPHA = 0.3f;
    Image image = drawn(layers_of(name), GRADES[0], false);
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x) {
            const Colour colour = image.at(x, y);
            // The mean of the channels takes the hue away; the factors below then lower green and
            // blue for a warm grey.
            const float light = (colour.r + colour.g + colour.b) / 3;
            image.set(x, y, Colour(light, light * 0.93f, light * 0.78f, colour.a * ALPHA));
        }
    return image;
}

}  // namespace

Image icon(const std::string& file) {
    std::string name = file.substr(0, file.rfind('.'));
    std::size_t grade = 0;
    // "sabre_3.png" gives "sabre" and 3. In "wolf_collar.png" no number follows the mark, so the
    // name stays whole and the grade 0.
    if (const auto mark = name.rfind('_'); mark != name.npos)
        if (const auto number = strict_int(name.substr(mark + 1))) {
            grade = static_cast<std::size_t>(*number);
            name.resize(mark);
        }
    const std::string_view layers = layers_of(name);
    // A number outside GRADES makes at() throw, but only if the drawing exists.
    return layers.empty() ? Image() : drawn(layers, GRADES.at(grade), true);
}

Image macro_icon(int number) {
    // Deeds come first, then weapons: the number DEED_DRAWINGS.size() is the first weapon. Past
    // the last weapon, at() throws.
    const auto at = static_cast<std::size_t>(number), deeds = DEED_DRAWINGS.size();
    return icon(
        std::string(at < deeds ? DEED_DRAWINGS[at].name : WEAPON_DRAWINGS.at(at - deeds).name) +
        ".png");
}

void write_icons(const std::filesystem::path& folder) {
    for (const auto& [place, drawing] : PLACES)
        write_file(folder / "ui/inv_meta" / fmt::format("slot_{}.png", place),
                   encode_png(faint(drawing), 6));
    // Many records share an icon; the set has each file drawn once. For items one tongue is
    // enough, as their icons are named after the English names in every tongue.
    std::set<std::string> names;
    for (const auto& table :
         {items(Tongue::english), skills_index(Tongue::english), actions(Tongue::english)})
        for (const auto& [id, record] : table) names.insert(record["icon"].text());
    for (const std::string& name : names)
        write_file(folder / "icons" / name, encode_png(icon(name), 6));
}

}  // namespace kv::sample
