#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>

#include "engine/render/fonts.h"
#include "kit/palette.h"
#include "pages/html_node.h"

namespace kv {

// A part of a page in its place, as wide and high as it was written: the page's scale turns that
// into units of the interface.
struct PageItem {
    enum class Kind : std::uint8_t {
        text,  // of the link `node`, or of none
        button,
        field,      // of one line
        text_area,  // of many
        options,    // to choose one of
        picture,
        backdrop,  // a picture behind a table or cell
        fill,      // in one colour
        frame,
    };
    Kind kind;
    Rect place;
    const HtmlNode* node = nullptr;  // what it was made of
    std::string text;                // what it says, or the name of its picture
    Colour colour = TEXT;
    float font_size = 0;  // in units of the interface
};

struct PageForm {
    float width;         // of the room, in units of the interface
    float design = 280;  // width for which the page was written
    bool fills = false;  // what is narrower is made larger
};

struct LaidPage {
    float scale = 1;
    Vec2 size{0, 0};             // in units of the interface
    std::deque<PageItem> items;  // later ones lie on top; they refer to the tree
};

// The size of a picture with this name, 0 by 0 when there is none.
using PictureSizes = std::function<Vec2(std::string_view)>;

LaidPage lay_out(const HtmlNode& page, const PageForm& form, Fonts& fonts,
                 const PictureSizes& pictures);

// "LEVEL" is gold; others are written in hexadecimal digits.
std::optional<Colour> page_colour(std::string_view name);

// What a link does; "" when it does nothing.
std::string link_action(const HtmlNode& link);

}  // namespace kv
