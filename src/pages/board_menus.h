#pragma once

#include <string>
#include <vector>

#include "pages/html_node.h"

namespace kv {

// Pages of the board carry its menus with them, as buttons with pictures of their own.
struct BoardMenus {
    struct Entry {
        std::string title, action, msg;
        std::string picture;  // which tells the languages apart
    };
    std::vector<Entry> top, left, languages;
};

// Takes them out of the page, with the frames that held them and the room left at its top.
BoardMenus take_menus(HtmlNode& page);

// What stands for a language on its button; `index`: its place among them.
std::string language_title(const BoardMenus::Entry& entry, std::size_t index);

}  // namespace kv
