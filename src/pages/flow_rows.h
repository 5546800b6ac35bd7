#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/colour.h"
#include "pages/html_node.h"

namespace kv {

// What stands in one line of a usual page, or in one cell of a table.
struct FlowCell {
    struct Text {
        std::string text;
        std::optional<Colour> colour = {};
        friend bool operator==(const Text&, const Text&) = default;
    };
    struct Press {
        std::string label, action, msg;
        std::optional<Colour> colour = {};
        friend bool operator==(const Press&, const Press&) = default;
    };
    std::vector<Text> texts;
    std::vector<Press> presses;
    std::vector<std::string> icons;
    std::vector<const HtmlNode*> fields;  // to fill in

    bool empty() const {
        return texts.empty() && presses.empty() && icons.empty() && fields.empty();
    }
};

struct FlowRow {
    std::vector<FlowCell> cells;          // none of them is empty
    bool header = false, marked = false;  // by the colour of its table or its own

    // What all cells have, in one.
    FlowCell whole() const;

    enum class Kind : std::uint8_t {
        icon_items,
        column_heads,
        presses,
        heading,
        paragraph,
        data,
    };
    Kind kind() const;
};

// A usual page, line by line. The rows refer to the page.
std::vector<FlowRow> flow_rows(const HtmlNode& page);

}  // namespace kv
