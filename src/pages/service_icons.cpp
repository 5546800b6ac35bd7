/*
 * Finds an icon by its key and draws it into a texture when it is first asked for. Each entry of
 * the table pairs an id with a path in the notation of SVG: capital letters take absolute
 * coordinates, small ones count from the current point, and a circle is made of two half arcs.
 * MenuIcons::draw() gets the path, and drawn_texture() makes the texture from it. The result stays
 * in textures_, so later calls with the same key share it.
 */
#include "pages/service_icons.h"

#include <algorithm>

#include "core/drawn_texture.h"
#include "kit/menu_icons.h"

namespace kv {
namespace {

// On a grid of 48 by 48.
constexpr MenuIcons::Icon ICONS[]{
    {"teleport",
     "M24 5 a19 19 0 1 0 19 19 M24 13 a11 11 0 1 0 11 11 M24 21 a3 3 0 1 0 3 3 M31 17 L43 5 M34 5 "
     "H43 V14"},
    {"buffer",
     "M24 4 L28 18 L42 14 L32 24 L42 34 L28 30 L24 44 L20 30 L6 34 L16 24 L6 14 L20 18 Z"},
    {"shop",
     "M5 8 H11 L16 31 H37 L42 14 H12.5 M16 39 a3 3 0 1 0 6 0 a3 3 0 1 0 -6 0 M31 39 a3 3 0 1 0 6 0 "
     "a3 3 0 1 0 -6 0"},
    {"meta", "M24 5 L40 14.5 V33.5 L24 43 L8 33.5 V14.5 Z M8 14.5 L24 24 L40 14.5 M24 24 V43"},
    {"events",
     "M9 10 H39 a3 3 0 0 1 3 3 V38 a3 3 0 0 1 -3 3 H9 a3 3 0 0 1 -3 -3 V13 a3 3 0 0 1 3 -3 Z M6 19 "
     "H42 M15 5 V13 M33 5 V13 M24 24 V36 M18 30 H30"},
    {"rating",
     "M6 42 V27 H17 V42 M17 42 V10 H31 V42 M31 42 V20 H42 V42 M4 42 H44 M22 17 L24.5 15 V25"},
    {"more",
     "M7 24 a4 4 0 1 0 8 0 a4 4 0 1 0 -8 0 M20 24 a4 4 0 1 0 8 0 a4 4 0 1 0 -8 0 M33 24 a4 4 0 1 0 "
     "8 0 a4 4 0 1 0 -8 0"},
    {"achievements",
     "M11 17 a13 13 0 1 0 26 0 a13 13 0 1 0 -26 0 M16 28 L12 44 L24 37 L36 44 L32 28 M18 17 L22.5 "
     "21.5 L30.5 13"},
    {"first", "M12 43 V5 M12 8 H39 L33 16.5 L39 25 H12 M21 14 L24 12 V21 M7 43 H17"},
    {"epic",
     "M6 36 L9 13 L18 24 L24 8 L30 24 L39 13 L42 36 Z M6 42 H42 M22 30 a2 2 0 1 0 4 0 a2 2 0 1 0 "
     "-4 "
     "0"},
    {"roulette",
     "M5 24 a19 19 0 1 0 38 0 a19 19 0 1 0 -38 0 M19 24 a5 5 0 1 0 10 0 a5 5 0 1 0 -10 0 M24 5 V19 "
     "M24 29 V43 M5 24 H19 M29 24 H43 M10.6 10.6 L20.5 20.5 M27.5 27.5 L37.4 37.4 M37.4 10.6 L27.5 "
     "20.5 M20.5 27.5 L10.6 37.4"},
    {"vote", "M6 24 H12 L15 34 H33 L36 24 H42 V43 H6 Z M17 16 L23 22 L33 7"},
    {"language",
     "M5 24 a19 19 0 1 0 38 0 a19 19 0 1 0 -38 0 M5 24 H43 M24 5 C15 11 15 37 24 43 M24 5 C33 11 "
     "33 "
     "37 24 43"},
    {"sell",
     "M24 5 H42 V23 L23 42 a3 3 0 0 1 -4 0 L5 28 a3 3 0 0 1 0 -4 Z M32 13 a2.5 2.5 0 1 0 5 0 a2.5 "
     "2.5 0 1 0 -5 0 M15 26 L22 33"},
    {"ancient",
     "M6 17 L24 5 L42 17 Z M10 17 V36 M19 17 V36 M29 17 V36 M38 17 V36 M7 36 H41 M4 43 H44"},
    {"premium",
     "M13 7 H35 L44 18 L24 43 L4 18 Z M4 18 H44 M16 18 L24 43 L32 18 M16 18 L20 7 M32 18 L28 7"},
    {"weapon", "M42 6 L39 17 L19 37 L11 29 L31 9 Z M8 26 L22 40 M15 33 L6 42 M39 9 L18 30"},
    {"armor",
     "M16 6 C18 12 30 12 32 6 L42 12 L38 22 V38 C33 42 15 42 10 38 V22 L6 12 Z M24 11 V41 M10 28 "
     "H38"},
    {"jewelry",
     "M11 29 a13 13 0 1 0 26 0 a13 13 0 1 0 -26 0 M24 16 L17 9 L20 4 H28 L31 9 Z M17 9 H31"},
    {"potion",
     "M19 5 H29 M21 5 V17 a14 14 0 1 0 6 0 V5 M11 31 C17 27 21 35 27 31 C31 28 34 29 37 31"},
    {"recipe",
     "M12 5 H32 a5 5 0 0 1 5 5 V43 H12 a5 5 0 0 1 -5 -5 V10 a5 5 0 0 1 5 -5 Z M7 38 a5 5 0 0 1 5 "
     "-5 "
     "H37 M15 13 H29 M15 20 H25"},
    {"crystal",
     "M24 4 L34 16 L30 44 H18 L14 16 Z M14 16 H34 M24 4 V44 M9 27 L5 34 L8 44 M39 27 L43 34 L40 "
     "44"},
    {"quest", "M24 5 L42 24 L24 43 L6 24 Z M24 14 V27 M24 33 V33.1"},
    {"accessory",
     "M5 35 C14 40 34 40 43 35 M11 36 C11 16 16 9 24 9 C32 9 37 16 37 36 M11 28 C18 32 30 32 37 "
     "28"},
    {"misc",
     "M10 19 C4 30 6 43 24 43 C42 43 44 30 38 19 C35 15 31 14 29 13 H19 C17 14 13 15 10 19 Z M19 "
     "13 "
     "L15 5 H33 L29 13"},
    {"dye",
     "M24 4 C32 15 38 22 38 30 a14 14 0 0 1 -28 0 C10 22 16 15 24 4 Z M16 30 a8 8 0 0 0 8 8"},
    {"shirt", "M17 6 L5 13 L9 23 L14 21 V42 H34 V21 L39 23 L43 13 L31 6 a7 7 0 0 1 -14 0 Z"},
    {"familiar",
     "M9 21 L8 6 L18 12 H30 L40 6 L39 21 C42 33 34 42 24 42 C14 42 6 33 9 21 Z M17 24 V25 M31 24 "
     "V25 "
     "M21 32 L24 34.5 L27 32"},
    {"augment",
     "M24 5 L30 15 L24 25 L18 15 Z M12 24 L17 32 L12 40 L7 32 Z M36 24 L41 32 L36 40 L31 32 Z M24 "
     "30 "
     "V43"},
    {"cure", "M18 6 H30 V18 H42 V30 H30 V42 H18 V30 H6 V18 H18 Z"},
    {"profile",
     "M16 15 a8 8 0 1 0 16 0 a8 8 0 1 0 -16 0 M8 43 V38 C8 31 15 28 24 28 C33 28 40 31 40 38 V43 "
     "Z"},
};

}  // namespace

TexturePtr ServiceIcons::find(std::string_view key) {
    // Compares whole ids, with their case: shop is found, Shop or shops is not. A new icon needs
    // no more than an entry in the table with an id of its own.
    const auto* icon = std::ranges::find(ICONS, key, &MenuIcons::Icon::id);
    // Has to come before icon is read, as it points behind the table here. It also keeps unknown
    // keys from leaving empty entries in the map.
    if (icon == std::end(ICONS)) return nullptr;
    // The map holds only views of its keys, so it is given the id from the constant table, which
    // lasts as long as the program. The caller's key may belong to a string that is gone after the
    // call.
    TexturePtr& texture = textures_[icon->id];
    // Null when the line above has just made the entry. The result is assigned through the
    // reference and so lands in the map. The lambda copies the pointer to the entry, which stays
    // good however late it is called.
    if (!texture)
        texture = drawn_texture(
            engine_, [icon] { return MenuIcons::draw(icon->path); }, 1, Sampling::mipmaps);
    return texture;
}

}  // namespace kv
