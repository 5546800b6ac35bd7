#pragma once

#include <span>
#include <string_view>

#include "engine/render/texture.h"

namespace kv {

class Node;

// What the main menu opens.
struct MenuTile {
    std::string_view id;  // of the window
    const char* caption;
    // "menu:" and the id of a drawing, "item:" and a number, "icon/" and a file, or a picture of
    // the interface.
    std::string_view icon;
    std::string_view classic_icon = icon;  // by the player's choice
};
const MenuTile* find_menu_tile(std::string_view id);

// The menu's columns, each with groups of tiles.
struct MenuGroup {
    const char* title;
    int column;
    std::span<const MenuTile> tiles;
};
std::span<const MenuGroup> menu_groups();

TexturePtr menu_icon(const Node& from, std::string_view icon);  // null when there is none

}  // namespace kv
