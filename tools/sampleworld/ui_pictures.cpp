/*
 * Draws the small pictures of the user interface and writes them as PNG files, with a `_list.json`
 * for each package that names them and their sizes. Most come from short pieces of SVG in a table:
 * each is set into a common sheet with named colour blends, drawn, encoded and stored. The macro
 * icons come from macro_icon() instead and join the same lists. The lists are gathered in memory
 * and written at the end, when nothing more can be added to them.
 */
#include <map>

#include "engine/base/fill.h"
#include "engine/files/image_codec.h"
#include "sampleworld/icons.h"
#include "sampleworld/output.h"

namespace kv::sample {
namespace {

// Of the grey look with thin gold, and the marks beside names. Looks stretch most of them, so all
// that counts lies within a few pixels of the edges. The colours have names: see `SHEET`.
struct Drawing {
    // The package is both the folder below `ui` and the key of the list the picture goes into, so
    // a new one needs nothing but a row that names it. The name, without an ending, goes into the
    // list as it stands, and with ".png" becomes the file.
    const char *package, *name;
    int width, height;
    // Measured in pixels from the top left corner, as the sheet has no scale of its own; what lies
    // beyond `width` and `height` is cut off.
    const char* body;
};
// A stroke lies half on each side of its path. So thin frames run along half pixels, where a line
// at 0.5 covers just the first pixel, and those 2 wide along whole ones; otherwise the edges would
// blur. The raw strings need the mark `svg`, since a plain one would end at the bracket and quote
// in `url(#stone)"`.
constexpr Drawing DRAWINGS[]{
    {"zrui_ch3", "npc2_back", 64, 64,
     R"svg(<rect x="1" y="1" width="62" height="62" rx="4" fill="none" stroke="#101014" stroke-width="2"/>
<rect x="2.5" y="2.5" width="59" height="59" rx="3" fill="none" stroke="#8d7546"/>
<rect x="4.5" y="4.5" width="55" height="55" rx="2" fill="none" stroke="#3a3a40"/>)svg"},
    {"zrui_ch3", "btn1_normal", 32, 24,
     R"svg(<rect x="0.5" y="0.5" width="31" height="23" rx="3" fill="url(#stone)" stroke="#8d7546"/>)svg"},
    {"zrui_ch3", "btn1_normal_over", 32, 24,
     R"svg(<rect x="0.5" y="0.5" width="31" height="23" rx="3" fill="url(#light)" stroke="#d8b566"/>)svg"},
    {"zrui_ch3", "btn1_normalon", 32, 24,
     R"svg(<rect x="0.5" y="0.5" width="31" height="23" rx="3" fill="url(#dark)" stroke="#d8b566"/>)svg"},
    {"zrui_ch3", "btn1_normaldisable", 32, 24,
     R"svg(<rect x="0.5" y="0.5" width="31" height="23" rx="3" fill="#242428" stroke="#3f3f46"/>)svg"},
    {"zrui_ch3", "normal_tab", 32, 28,
     R"svg(<path d="M0.5 28 V4 L4 0.5 H28 L31.5 4 V28" fill="url(#dark)" stroke="#5d5138"/>)svg"},
    {"zrui_ch3", "normal_tab_on", 32, 28,
     R"svg(<path d="M0.5 28 V4 L4 0.5 H28 L31.5 4 V28" fill="url(#light)" stroke="#d8b566"/>)svg"},
    {"zrui_ch3", "iconbox", 36, 36,
     R"svg(<rect x="0.5" y="0.5" width="35" height="35" rx="2" fill="#16161a" stroke="#6b5a38"/>
<rect x="2" y="2" width="32" height="32" fill="none" stroke="#2e2e34"/>)svg"},
    {"zrui_ch3", "menu_outline", 36, 36,
     R"svg(<rect x="1" y="1" width="34" height="34" rx="2" fill="none" stroke="#f0cf7c" stroke-width="2"/>)svg"},
    {"zrui_ch3", "inventory_outline", 36, 36,
     R"svg(<rect x="1" y="1" width="34" height="34" rx="2" fill="#f0cf7c" fill-opacity="0.18" stroke="#b8975a" stroke-width="2"/>)svg"},
    {"zrui_ch3", "textbox1", 8, 24,
     R"svg(<path d="M8 0.5 H3 L0.5 3 V21 L3 23.5 H8" fill="#0d0d10" stroke="#5d5138"/>)svg"},
    {"zrui_ch3", "textbox2", 8, 24,
     R"svg(<rect width="8" height="24" fill="#0d0d10"/><path d="M0 0.5 H8 M0 23.5 H8" stroke="#5d5138"/>)svg"},
    {"zrui_ch3", "textbox3", 8, 24,
     R"svg(<path d="M0 0.5 H5 L7.5 3 V21 L5 23.5 H0" fill="#0d0d10" stroke="#5d5138"/>)svg"},
    {"zrui_ch3", "scrollbarback", 12, 16,
     R"svg(<rect x="0.5" y="0.5" width="11" height="15" rx="2" fill="#0d0d10" stroke="#33333a"/>)svg"},
    {"zrui_ch3", "sliderbartop", 12, 8,
     R"svg(<path d="M0.5 8 V3 L3 0.5 H9 L11.5 3 V8" fill="url(#stone)" stroke="#8d7546"/>)svg"},
    {"zrui_ch3", "sliderbarcenter", 12, 8,
     R"svg(<rect width="12" height="8" fill="#3c3c43"/><path d="M0.5 0 V8 M11.5 0 V8" stroke="#8d7546"/>)svg"},
    {"zrui_ch3", "sliderbarbottom", 12, 8,
     R"svg(<path d="M0.5 0 V5 L3 7.5 H9 L11.5 5 V0" fill="#34343a" stroke="#8d7546"/>)svg"},
    {"zrui_ch3", "ps_cpbar", 16, 12, R"svg(<rect width="16" height="12" fill="url(#amber)"/>)svg"},
    {"zrui_ch3", "ps_hpbar", 16, 12, R"svg(<rect width="16" height="12" fill="url(#red)"/>)svg"},
    {"zrui_ch3", "ps_mpbar", 16, 12, R"svg(<rect width="16" height="12" fill="url(#blue)"/>)svg"},
    {"zrui_ch3", "ps_expbar", 16, 12, R"svg(<rect width="16" height="12" fill="url(#olive)"/>)svg"},
    {"zrui_ch3", "ps_cpbar_back", 16, 12, R"svg(<rect width="16" height="12" fill="#2b1f0c"/>)svg"},
    {"zrui_ch3", "ps_hpbar_back", 16, 12, R"svg(<rect width="16" height="12" fill="#2a0f0f"/>)svg"},
    {"zrui_ch3", "ps_mpbar_back", 16, 12, R"svg(<rect width="16" height="12" fill="#0f1730"/>)svg"},
    {"zrui_ch3", "ps_expbar_back", 16, 12,
     R"svg(<rect width="16" height="12" fill="#22220f"/>)svg"},
    {"zrui_ch3", "pledge.war_single", 24, 24,
     R"svg(<path d="M4 4 L19 19 M19 15 V20 H14" fill="none" stroke="#e06a4a" stroke-width="3"/>)svg"},
    {"zrui_ch3", "pledge.war_double", 24, 24,
     R"svg(<path d="M4 4 L20 20 M20 4 L4 20 M15 20 H20 V15 M9 20 H4 V15" fill="none" stroke="#f04a3a" stroke-width="3"/>)svg"},
    {"zrui_ch3", "dialog.warningicon", 32, 32,
     R"svg(<path d="M16 4 L29 27 H3 Z" fill="#e0a030" stroke="#6e4610" stroke-width="2" stroke-linejoin="round"/>
<path d="M16 12 V19 M16 22.5 V24" stroke="#301c08" stroke-width="3"/>)svg"},
    {"zrui_ch3", "consolebtn.mailbtn_light", 48, 48,
     R"svg(<path d="M4 11 H44 V38 H4 Z" fill="#e8dcc0" stroke="#8d7546" stroke-width="2"/>
<path d="M4 11 L24 28 L44 11 M4 38 L18 23 M44 38 L30 23" fill="none" stroke="#8d7546" stroke-width="2"/>
<circle cx="24" cy="27" r="5" fill="#c8402e"/>)svg"},
    {"zrui", "windowicon.mainskill_small", 32, 32,
     R"svg(<path d="M16 4 L19 13 L28 16 L19 19 L16 28 L13 19 L4 16 L13 13 Z" fill="#7ab8e8" stroke="#23506e"/>)svg"},
    {"zrui", "windowicon.maininventory_small", 32, 32,
     R"svg(<path d="M7 12 H25 L28 28 H4 Z M11 12 V9 A5 5 0 0 1 21 9 V12" fill="#a8804a" stroke="#e8c77a" stroke-width="1.5"/>)svg"},
    {"zrui", "windowicon.dider", 32, 32,
     R"svg(<circle cx="16" cy="16" r="11" fill="#c4cad4" stroke="#5a6472" stroke-width="1.5"/>
<circle cx="16" cy="16" r="6" fill="none" stroke="#5a6472" stroke-width="1.5"/>)svg"},
    {"zrui", "windowicon.weight", 32, 32,
     R"svg(<path d="M9 12 H23 L27 27 H5 Z M12 12 A4 4 0 1 1 20 12" fill="#6d7480" stroke="#b8c0cc" stroke-width="1.5"/>)svg"},
    {"zrmeta_ostrel", "flags.pvp", 32, 32,
     R"svg(<path d="M6 6 L25 25 M26 6 L7 25 M20 27 L27 20 M12 27 L5 20" fill="none" stroke="#c9a0f0" stroke-width="3"/>)svg"},
    {"zrmeta_ostrel", "flags.pk", 32, 32,
     R"svg(<path d="M16 4 C7 4 5 11 5 15 C5 19 8 20 9 22 V27 H23 V22 C24 20 27 19 27 15 C27 11 25 4 16 4 Z" fill="#d8d0c4"/>
<circle cx="11.5" cy="15" r="3.2" fill="#301818"/><circle cx="20.5" cy="15" r="3.2" fill="#301818"/>)svg"},
    {"zrmeta_ostrel", "achievements", 32, 32,
     R"svg(<path d="M16 3 L20 12 L29 13 L22 19 L24 28 L16 23 L8 28 L10 19 L3 13 L12 12 Z" fill="#f0cf7c" stroke="#8d6a24"/>)svg"},
};

// Filled in this order: width, height, blends, body. All blends go into every picture, whether it
// uses them or not, so a body may name whichever it likes.
constexpr auto SHEET =
    R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="%d" height="%d"><defs>%s</defs>%s</svg>)svg";

// From top to bottom.
std::string colours() {
    struct Blend {
        // The name is what bodies write in `url(#...)`, so renaming one means changing the bodies
        // too. Colours stand without their `#`, which the text below puts in front.
        const char *name, *top, *bottom;
    };
    constexpr Blend BLENDS[]{{"stone", "4b4b53", "2c2c32"}, {"light", "62626c", "3a3a42"},
                             {"dark", "222227", "34343b"},  {"amber", "d89a3a", "8a5a1a"},
                             {"red", "d8483c", "8a1f1a"},   {"blue", "4a7ae0", "23408f"},
                             {"olive", "a8a848", "5c5c22"}};
    std::string all;
    // The line from 0 to 1 is measured on the shape that is filled, not on the picture, so a blend
    // reaches from top to bottom of a bar 12 pixels high just as of a button of 24. `red` thus
    // begins at d8483c and ends at 8a1f1a.
    for (const auto& [name, top, bottom] : BLENDS)
        all += fill(R"(<linearGradient id="%s" x1="0" y1="0" x2="0" y2="1"><stop offset="0" )"
                    R"(stop-color="#%s"/><stop offset="1" stop-color="#%s"/></linearGradient>)",
                    name, top, bottom);
    return all;
}

}  // namespace

void write_ui_pictures(const std::filesystem::path& folder) {
    // The same for all pictures, so it is put together only once, before the loop.
    const std::string defined = colours();
    // An empty list is enough to have `zidu/_list.json` written by the last loop, though no
    // picture goes there. Other packages get their list when their first picture is added.
    std::map<std::string, Value::List> indexes{
        {"zidu", {}}};  // asked for; menus have signs of their own
    for (const auto& [package, name, width, height, body] : DRAWINGS) {
        const std::string file = std::string(name) + ".png";
        const auto drawn = draw_svg(fill(SHEET, width, height, defined, body), 1);
        write_file(folder / "ui" / package / file, encode_png(*drawn, 6));
        // The size stands in the list twice, and both times it is the size the picture is drawn
        // at. The macro icons below follow the same order of six values, so change both together.
        indexes[package].push_back(Value::List{name, file, width, height, width, height});
    }
    // `EDGE` goes only into the list and does not scale anything, so it has to agree with the size
    // that macro_icon() draws.
    constexpr int MACRO_ICONS = 140, EDGE = 64;
    for (int i = 0; i < MACRO_ICONS; ++i) {
        // Names count from 1, but macro_icon() from 0: `macrownd.macro_icon1` shows icon 0, and
        // the last, 140, shows icon 139.
        const std::string name = fill("macrownd.macro_icon%d", i + 1), file = name + ".png";
        write_file(folder / "ui/zrui" / file, encode_png(macro_icon(i), 6));
        // The list already holds the `windowicon` pictures from the table, and these are added
        // behind them. Writing the lists before this loop would leave all the macro icons out.
        indexes["zrui"].push_back(Value::List{name, file, EDGE, EDGE, EDGE, EDGE});
    }
    // Goes through the packages by name, as the map sorts them; within a list the pictures keep
    // the order in which they were drawn.
    for (const auto& [package, index] : indexes)
        write_json(folder / "ui" / package / "_list.json", index);
}

}  // namespace kv::sample
