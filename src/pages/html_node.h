#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ordered_map.h"

namespace kv {

// An element of a page that the server has written, or a text in it.
struct HtmlNode {
    std::string tag;                             // in lower case; "#root": a page, "": a text
    std::string text;                            // LINE_END stands for blanks with a line end
    OrderedMap<std::string, std::string> attrs;  // by their names in lower case
    std::vector<HtmlNode> children;

    static constexpr std::string_view ROOT = "#root", LINE_END = "\n";

    bool is_text() const { return tag.empty(); }
    const std::string& attr(std::string_view name) const {  // "" when it has none
        static const std::string NONE;
        const std::string* found = attrs.find(name);
        return found ? *found : NONE;
    }
};

}  // namespace kv
