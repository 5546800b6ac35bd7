#pragma once

#include <functional>
#include <string_view>

#include "pages/html_node.h"

namespace kv {

class GameData;

// What the references "&$57;", "&#57;" and "&@57;" stand for; "" where the tables have nothing.
struct HtmlNames {
    std::function<std::string(int)> system_string, item, person;
};

// Any text gives a tree: what is not closed ends with the page, what forms no tag is text. A page
// takes time and memory in proportion to its length, whatever it holds.
HtmlNode parse_html(std::string_view page, const HtmlNames& names = {});
HtmlNode parse_html(std::string_view page, GameData& data);

inline constexpr std::size_t MAX_HTML = 131072;  // characters of a page; the rest is cut off
inline constexpr int MAX_NODES = 20000;          // elements; the page ends there
inline constexpr std::size_t MAX_DEPTH = 40;     // elements in one another, with the page itself

}  // namespace kv
