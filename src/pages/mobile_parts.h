#pragma once

#include <algorithm>
#include <string>

#include "engine/base/numbers.h"
#include "kit/palette.h"
#include "pages/html_node.h"

// The parts of a page for phones, each from its element and in its column.
namespace kv {

class MobileBoard;
class ScrollArea;

void add_list(MobileBoard& board, Node& parent, const HtmlNode& list);
void add_plans(MobileBoard& board, Node& parent, const HtmlNode& plans);
void add_form(MobileBoard& board, Node& parent, const HtmlNode& form);
void add_note(MobileBoard& board, Node& parent, const HtmlNode& note);
void add_result(MobileBoard& board, Node& parent, const HtmlNode& result);
void add_embedded(MobileBoard& board, Node& parent, const HtmlNode& page);
void add_side(MobileBoard& board, Node& parent, const HtmlNode& side, float least_width);

// --- what they read ---

struct InnerText {
    std::string text;
    std::optional<Colour> colour;  // the first one in it
};
InnerText inner_text(const HtmlNode& node);

// What a list of options offers, without those that are blank.
std::vector<std::string> options_of(const HtmlNode& node);

inline bool is_on(const HtmlNode& node, std::string_view flag) { return node.attr(flag) == "1"; }
inline std::int64_t number_of(const HtmlNode& node, std::string_view name, std::int64_t otherwise) {
    return node.attrs.contains(name) ? typed_amount(node.attr(name)) : otherwise;
}
inline int columns_of(const HtmlNode& node, int otherwise) {
    constexpr int MOST = 24;
    return static_cast<int>(std::clamp<std::int64_t>(number_of(node, "cols", otherwise), 1, MOST));
}

}  // namespace kv
