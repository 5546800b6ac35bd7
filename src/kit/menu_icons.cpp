/*
 * Draws line icons from SVG path data and keeps the finished textures by id. A constant table
 * holds the paths; tex looks an id up there, and on its first request has draw turn the path into
 * an image for a texture. draw wraps the path in a small SVG document that gives each icon the
 * same stroke and gradient, so a path brings nothing but its shape. It needs no object, which lets
 * other code pass paths of its own, as lock_pictures does.
 */
#include "kit/menu_icons.h"

#include <algorithm>

#include "core/drawn_texture.h"
#include "engine/base/fill.h"
#include "engine/engine.h"
#include "engine/files/image_codec.h"
#include "kit/ui_style.h"

namespace kv {
namespace {

// On a grid of 48 by 48.
constexpr MenuIcons::Icon ICONS[]{
    {"prof",
     "M24 4 L26.6 10.4 L33.5 10.9 L28.2 15.4 L29.9 22.1 L24 18.4 L18.1 22.1 L19.8 15.4 "
     "L14.5 10.9 L21.4 10.4 Z M11 29 L24 35.5 L37 29 M11 37 L24 43.5 L37 37"},
    {"character",
     "M24 10 V4 M18 31 V37 H10 V24 a14 14 0 0 1 28 0 V37 H30 V31 M10 26 H38 M24 26 V35 M8 43 H40"},
    {"inventory", "M11 17 H37 L41 42 H7 Z M17 17 V13 a7 7 0 0 1 14 0 V17 M9.4 27 H38.6"},
    {"skills", "M7 7 L41 41 M26 37 L37 26 M41 7 L7 41 M22 37 L11 26"},
    {"actions",
     "M15 27 V13.5 a2.5 2.5 0 0 1 5 0 V23 M20 23 V8.5 a2.5 2.5 0 0 1 5 0 V23 M25 23 V10 "
     "a2.5 2.5 0 0 1 5 0 V24 M30 24 V14.5 a2.5 2.5 0 0 1 5 0 V31 C35 39 31 44 24 44 C18 44 "
     "15.5 41.5 13 37 L8.5 29 a2.6 2.6 0 0 1 4.4 -2.8 L15 29"},
    {"macros",
     "M12 6 H36 a5 5 0 0 1 5 5 V37 a5 5 0 0 1 -5 5 H12 a5 5 0 0 1 -5 -5 V11 a5 5 0 0 1 5 "
     "-5 Z M26 12 L17 26 H24 L22 36 L31 22 H24 Z"},
    {"autouse",
     "M17 6 H31 M20 6 V17 L10 36 a5 5 0 0 0 4.5 7 H33.5 a5 5 0 0 0 4.5 -7 L28 17 V6 M13.7 "
     "29 H34.3"},
    {"autofarm",
     "M36.7 11.3 A18 18 0 1 0 42 24 M29.8 10.1 L36.7 11.3 L35.5 4.4 M24 12 L26.5 15.5 V27 H21.5 "
     "V15.5 Z M18 27 H30 M24 27 V34.5"},
    {"enchant",
     "M20 10 C21.5 20.5 25.5 24.5 36 26 C25.5 27.5 21.5 31.5 20 42 C18.5 31.5 14.5 27.5 4 "
     "26 C14.5 24.5 18.5 20.5 20 10 Z M37 4 C37.6 8.6 39.4 10.4 44 11 C39.4 11.6 37.6 13.4 "
     "37 18 C36.4 13.4 34.6 11.6 30 11 C34.6 10.4 36.4 8.6 37 4 Z"},
    {"recipes",
     "M24 13 C19 9 12 8 5 9 V38 C12 37 19 38 24 42 C29 38 36 37 43 38 V9 C36 8 29 9 24 13 "
     "Z M24 13 V42 M11 17 C14 17 17 17.7 19 19 M11 25 C14 25 17 25.7 19 27"},
    {"talents",
     "M19.5 8 a4.5 4.5 0 1 0 9 0 a4.5 4.5 0 1 0 -9 0 M35.5 24 a4.5 4.5 0 1 0 9 0 a4.5 4.5 "
     "0 1 0 -9 0 M19.5 40 a4.5 4.5 0 1 0 9 0 a4.5 4.5 0 1 0 -9 0 M3.5 24 a4.5 4.5 0 1 0 9 "
     "0 a4.5 4.5 0 1 0 -9 0 M27.2 11.2 L36.8 20.8 M36.8 27.2 L27.2 36.8 M20.8 36.8 L11.2 "
     "27.2 M11.2 20.8 L20.8 11.2 M12.5 24 H35.5"},
    {"quests",
     "M17 6 H36 a5 5 0 0 1 5 5 V15 H33 M36 6 a3 5 0 0 0 -3 5 V37 a5 5 0 0 1 -5 5 H12 a5 5 "
     "0 0 1 -5 -5 V34 H24 V38 a4 4 0 0 0 4 4 M17 6 a5 5 0 0 0 -5 5 V34 M22.5 13 V22 M22.5 "
     "28 V28.1"},
    {"map", "M5 11 L17 6 L31 11 L43 6 V37 L31 42 L17 37 L5 42 Z M17 6 V37 M31 11 V42"},
    {"olympiad",
     "M14 6 H34 V18 a10 10 0 0 1 -20 0 Z M14 10 H6 V13 a8.5 8.5 0 0 0 8.5 8.5 M34 10 H42 "
     "V13 a8.5 8.5 0 0 1 -8.5 8.5 M24 28 V36 M15 42 V39 a3 3 0 0 1 3 -3 H30 a3 3 0 0 1 3 3 "
     "V42 Z"},
    {"siege", "M6 42 V8 H13 V14 H20 V8 H28 V14 H35 V8 H42 V42 Z M17 42 V31 a7 7 0 0 1 14 0 V42"},
    {"pet",
     "M24 23 C30 23 37 31 36 37 C35 42 29 41 24 41 C19 41 13 42 12 37 C11 31 18 23 24 23 Z "
     "M4.9 22 a3.6 5 0 1 0 7.2 0 a3.6 5 0 1 0 -7.2 0 M14.4 11.5 a3.6 5 0 1 0 7.2 0 a3.6 5 "
     "0 1 0 -7.2 0 M26.4 11.5 a3.6 5 0 1 0 7.2 0 a3.6 5 0 1 0 -7.2 0 M35.9 22 a3.6 5 0 1 0 "
     "7.2 0 a3.6 5 0 1 0 -7.2 0"},
    {"store",
     "M9 6 H39 L44 18 H4 Z M4 18 a5 5 0 0 0 10 0 a5 5 0 0 0 10 0 a5 5 0 0 0 10 0 a5 5 0 0 "
     "0 10 0 M8 24 V42 H40 V24 M19 42 V31 H29 V42"},
    {"fishing",
     "M4 24 C11 12 25 12 34 24 C25 36 11 36 4 24 Z M34 24 L44 15 V33 Z M12.5 22.5 V22.6 "
     "M19.5 16.5 C22.5 21 22.5 27 19.5 31.5"},
    {"records",
     "M14 5 H34 a3 3 0 0 1 3 3 V40 a3 3 0 0 1 -3 3 H14 a3 3 0 0 1 -3 -3 V8 a3 3 0 0 1 3 -3 "
     "Z M18 14 H30 M18 21 H30 M18 28 H30 M18 35 H24"},
    {"party",
     "M17.5 14 a6.5 6.5 0 1 0 13 0 a6.5 6.5 0 1 0 -13 0 M12 41 V37 a12 11 0 0 1 24 0 V41 Z "
     "M4.5 18 a4 4 0 1 0 8 0 a4 4 0 1 0 -8 0 M35.5 18 a4 4 0 1 0 8 0 a4 4 0 1 0 -8 0 M3 37 "
     "V35 a7 8 0 0 1 6 -7.5 M45 37 V35 a7 8 0 0 0 -6 -7.5"},
    {"partymatch",
     "M5 20 a15 15 0 1 0 30 0 a15 15 0 1 0 -30 0 M31 31 L43 43 M16 14.5 a4 4 0 1 0 8 0 a4 "
     "4 0 1 0 -8 0 M12 27.5 a8 7 0 0 1 16 0"},
    {"clan", "M11 5 V42 M6 43 H16 M11 8 H41 L34 17 L41 26 H11"},
    {"channel",
     "M5 19 H13 L28 9 V39 L13 29 H5 Z M34.5 17 a10 10 0 0 1 0 14 M39 11 a19 19 0 0 1 0 26"},
    {"friends",
     "M24 41 C12 32 5 25 5 17 C5 11 9.5 7.5 14.5 7.5 C19 7.5 22.5 10 24 14 C25.5 10 29 7.5 "
     "33.5 7.5 C38.5 7.5 43 11 43 17 C43 25 36 32 24 41 Z"},
    {"mail",
     "M8 10 H40 a3 3 0 0 1 3 3 V35 a3 3 0 0 1 -3 3 H8 a3 3 0 0 1 -3 -3 V13 a3 3 0 0 1 3 -3 "
     "Z M6 12 L24 26 L42 12"},
    {"board",
     "M7 6 H30 a2 2 0 0 1 2 2 V22 a2 2 0 0 1 -2 2 H17 L10 30 V24 H7 a2 2 0 0 1 -2 -2 V8 a2 "
     "2 0 0 1 2 -2 Z M37 15 H41 a2 2 0 0 1 2 2 V31 a2 2 0 0 1 -2 2 H38.5 V39.5 L31.5 33 "
     "H20"},
    {"settings",
     "M20.6 10.2 L21.2 5.2 L26.8 5.2 L27.4 10.2 L31.3 11.8 L35.3 8.7 L39.3 12.7 L36.2 16.7 "
     "L37.8 20.6 L42.8 21.2 L42.8 26.8 L37.8 27.4 L36.2 31.3 L39.3 35.3 L35.3 39.3 L31.3 "
     "36.2 L27.4 37.8 L26.8 42.8 L21.2 42.8 L20.6 37.8 L16.7 36.2 L12.7 39.3 L8.7 35.3 "
     "L11.8 31.3 L10.2 27.4 L5.2 26.8 L5.2 21.2 L10.2 20.6 L11.8 16.7 L8.7 12.7 L12.7 8.7 "
     "L16.7 11.8 Z M18 24 a6 6 0 1 0 12 0 a6 6 0 1 0 -12 0"},
    {"petition", "M11 5 H28 L37 14 V43 H11 Z M28 5 V14 H37 M17 23 H31 M17 29 H31 M17 35 H26"},
    {"support",
     "M5 24 a19 19 0 1 0 38 0 a19 19 0 1 0 -38 0 M18 19 a6 6 0 1 1 9.2 5 C25 25.4 24 26.6 "
     "24 29 M24 35 V35.1"},
    {"telegram", "M43 6 L5 21 L17 26.5 L21 41 L27 33 L36 38 Z M17 26.5 L33 15 M21 41 L22.5 29"},
    {"restart",
     "M9 18.5 A16 16 0 0 1 39 18.5 M39.5 9 V18.5 H30 M39 29.5 A16 16 0 0 1 9 29.5 M8.5 39 "
     "V29.5 H18"},
    {"exit", "M18 14 V6 H41 V42 H18 V34 M5 24 H30 M23 16.5 L30.5 24 L23 31.5"},
    {"menu", "M7 12 H41 M7 24 H41 M7 36 H41"},
};

}  // namespace

// Registers itself in the engine's tree, so that nodes can reach it through service. The engine is
// held by reference and must outlive this object.
MenuIcons::MenuIcons(Engine& engine) : engine_(engine) { engine.tree.provide(*this); }

// A view of the constant table, in the table's order. It stays valid for the whole run and can be
// had without any MenuIcons object.
std::span<const MenuIcons::Icon> MenuIcons::all() { return ICONS; }

// One picture stands for the whole set: if the style has this one, the classic icons are taken to
// be there. The style is asked anew each time and nothing is remembered, so the answer follows
// what it holds now. UiStyle must be in the tree by the time of the call.
bool MenuIcons::has_classic_ones() const {
    return engine_.tree.service<UiStyle>().tex("ZrUI.maininventory_large") != nullptr;
}

// Works from its argument and constants alone and touches no member or cache, which is what lets
// any thread call it. Keep it so, as tex hands it over inside a closure that may run later. The
// path goes into a quoted attribute as it stands, so it must not contain quotes or markup
// characters.
Image MenuIcons::draw(std::string_view path) {
    // This is a format for fill, not finished SVG: %s takes the path, and a per cent sign meant
    // for the SVG has to be doubled, so "100%%" comes out as "100%".
    constexpr const char* FORM =
        R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64">
  <defs><linearGradient id="gold" x1="0%%" y1="0%%" x2="100%%" y2="100%%">
    <stop offset="0%%" stop-color="#f8e0a0"/><stop offset="100%%" stop-color="#c8963f"/>
  </linearGradient></defs>
  <g transform="translate(2 2) scale(1.25)">
    <path d="%s" fill="none" stroke="url(#gold)" stroke-width="2.4" stroke-linecap="round"
      stroke-linejoin="round"/>
  </g>
</svg>)svg";
    // 64 units at a scale of 2 give an image of 128 by 128 pixels, and mipmaps serve the smaller
    // sizes on screen.
    constexpr float SVG_SCALE = 2;
    // A path that cannot be drawn gives an empty image and no error.
    return draw_svg(fill(FORM, path), SVG_SCALE).value_or({});
}

TexturePtr MenuIcons::tex(std::string_view id) {
    // Compares the text of the ids one after another, which is enough for a table this short.
    const auto icon = std::ranges::find(ICONS, id, &Icon::id);
    // Leaves before the map is touched, so unknown ids add no empty entries to it.
    if (icon == std::end(ICONS)) return nullptr;
    // The key is the table's own id and not the argument. The map keeps just a view of the text,
    // and the caller's string may be gone by the next request, while the table's lasts.
    TexturePtr& texture = textures_[icon->id];
    // A new entry starts as null, so the first request makes the texture and later ones share it.
    // The closure holds a pointer into the constant table, which stays good however late the
    // drawing runs.
    if (!texture)
        texture = drawn_texture(
            engine_, [icon] { return draw(icon->path); }, 1, Sampling::mipmaps);
    return texture;
}

}  // namespace kv
