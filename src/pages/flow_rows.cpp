/*
 * Flattens a page of nested tables into a plain list of rows, whose cells hold texts, things to
 * press, icons and fields. Rows of data become one FlowRow each, while rows that only frame other
 * content are opened and their cells read like pages. Words outside such rows gather in line_
 * until a block or break turns them into a row of one cell. Fields are kept as pointers into the
 * page's tree, so the page must outlive the rows.
 */
#include "pages/flow_rows.h"

#include <algorithm>

#include "engine/base/text.h"
#include "kit/palette.h"
#include "pages/html_tree.h"
#include "pages/page_layout.h"

namespace kv {
namespace {

using MaybeColour = std::optional<Colour>;

bool contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

// Asks the children only: a row doesn't count as holding itself, just those nested in it.
bool holds_row(const HtmlNode& node) {
    return std::ranges::any_of(node.children,
                               [](const HtmlNode& child) { return find_element(child, "tr"); });
}

// A single cell with several lines: the page's frame, and no row of a table.
bool is_frame(const HtmlNode& row) {
    const auto cells = std::ranges::count_if(row.children, std::not_fn(&HtmlNode::is_text));
    return cells == 1 && (find_element(row, "br") || find_element(row, "p"));
}

// No value means that no colour was given. One that can't be read becomes TEXT and still counts as
// a colour, which matters to kind().
MaybeColour colour_of(const HtmlNode& font) {
    if (font.tag != "font" || !font.attrs.contains("color")) return {};
    return page_colour(font.attr("color")).value_or(TEXT);
}

// Goes down into each child before the next, so the first in reading order wins.
MaybeColour first_colour(const HtmlNode& node) {
    for (const HtmlNode& child : node.children) {
        if (const auto colour = colour_of(child)) return colour;
        if (const auto colour = first_colour(child)) return colour;
    }
    return {};
}

// What its pictures show, for a button without a text.
std::string arrow_of(const HtmlNode& button) {
    // Both faces are searched as one text; a hint at "back" in either wins over one at "forward".
    const std::string faces = text::lower(button.attr("fore") + " " + button.attr("back"));
    const auto shows = [&](std::string_view part) { return contains(faces, part); };
    if (shows("prev") || shows("_left")) return "<<";
    return shows("next") || shows("_right") ? ">>" : "";
}

// --- one cell ---

void take_text(FlowCell& cell, const std::string& raw, MaybeColour colour) {
    const std::string text = text::trim(raw);
    if (text.empty()) return;
    // Neighbours of one colour join with a blank: "Level" and "80" become "Level 80". Another
    // colour starts a new text.
    if (!cell.texts.empty() && cell.texts.back().colour == colour)
        cell.texts.back().text += " " + text;
    else
        cell.texts.push_back({text, colour});
}

void take_link(FlowCell& cell, const HtmlNode& link, MaybeColour colour) {
    const std::string label = text::trim(all_text(link));
    // An action attribute wins over href, even when it is empty; the link then stays as mere text.
    const std::string& action = link.attr(link.attrs.contains("action") ? "action" : "href");
    if (label.empty()) return;
    if (action.empty())
        cell.texts.push_back({label, colour});
    else
        cell.presses.push_back({label, action, link.attr("msg"), first_colour(link)});
}

void take_button(FlowCell& cell, const HtmlNode& button) {
    std::string label = text::trim(button.attr("value"));
    if (label.empty()) label = arrow_of(button);
    const std::string& action = button.attr("action");
    // A button without an action, or without both text and arrow, leaves no trace in the cell.
    if (!label.empty() && !action.empty())
        cell.presses.push_back({label, action, button.attr("msg")});
}

void take(FlowCell& cell, const HtmlNode& node, MaybeColour colour = {}) {
    if (node.is_text()) return take_text(cell, node.text, colour);
    if (node.tag == "a") return take_link(cell, node, colour);
    if (node.tag == "button") return take_button(cell, node);
    if (is_one_of(node.tag, {"edit", "multiedit", "combobox"})) cell.fields.push_back(&node);
    if (node.tag == "img") {
        const std::string source = text::lower(node.attr("src"));
        // The lower-case copy is for comparing only; the icon keeps its source as written. Other
        // pictures are left out.
        if (source.starts_with("icon.") || source.starts_with("icon-") ||
            contains(source, ".skill") || contains(source, "_i0"))
            cell.icons.push_back(node.attr("src"));
    }
    // Parts of tables don't pour their words into a cell; the reader below goes into rows by
    // itself.
    if (is_one_of(node.tag, {"table", "tr", "td"})) return;
    // colour is a copy, so a font colours what is inside it and not what follows.
    if (const auto own = colour_of(node)) colour = own;
    for (const HtmlNode& child : node.children) take(cell, child, colour);
}

// --- the page ---

class FlowReader {
public:
    std::vector<FlowRow> rows;

    void read(const HtmlNode& parent) {
        walk(parent);
        // The last line has no block after it to end it. Cells of a frame come through here as
        // well; line_ is empty by then, because walk ends the line before it reads a table.
        end_line();
    }

private:
    void walk(const HtmlNode& parent);
    void read_table(const HtmlNode& table);
    void read_row(const HtmlNode& row, bool header);
    void end_line() {
        if (!line_.empty()) add({.cells = {std::exchange(line_, {})}});
    }
    void add(FlowRow row);

    FlowCell line_;
};

// What one row cannot show in a frame goes on in others below it.
void FlowReader::add(FlowRow row) {
    constexpr std::size_t MOST = 64;  // of each kind
    const FlowCell all = row.whole();
    // The fullest kind decides: 150 texts and 10 icons give rows with 64, 64 and 22 texts, the
    // icons all in the first. Split rows lose their division into cells but keep their flags.
    const std::size_t longest =
        std::max({all.texts.size(), all.presses.size(), all.icons.size(), all.fields.size()});
    if (longest <= MOST) return rows.push_back(std::move(row));
    for (std::size_t first = 0; first < longest; first += MOST) {
        const auto part = [first]<class T>(const std::vector<T>& from) {
            // A kind that has run out gives an empty list: with 10 icons and first at 64, both
            // ends of the range are 10.
            const auto end = std::min(first + MOST, from.size());
            return std::vector<T>(from.begin() + std::min(first, end), from.begin() + end);
        };
        row.cells = {{part(all.texts), part(all.presses), part(all.icons), part(all.fields)}};
        rows.push_back(row);
    }
}

void FlowReader::walk(const HtmlNode& parent) {
    for (const HtmlNode& child : parent.children) {
        const bool within_line =
            child.is_text() || is_one_of(child.tag, {"a", "button", "img", "font", "b", "i", "u",
                                                     "edit", "multiedit", "combobox"});
        const bool is_block = is_one_of(child.tag, {"br", "br1", "p", "center", "div", "table"});
        // Ended before and after, so that a block never shares a line with its neighbours. Tags of
        // neither list are just walked through, and their words join the current line.
        if (is_block) end_line();
        if (is_one_of(child.tag, {"title", "style", "script"})) continue;
        if (child.tag == "table")
            read_table(child);
        else if (within_line && !holds_row(child))
            take(line_, child);
        else
            walk(child);
        if (is_block) end_line();
    }
}

void FlowReader::read_table(const HtmlNode& table) {
    const std::string colour = text::lower(text::replace(table.attr("bgcolor"), "#", ""));
    // A table of one row with a background other than black is taken for the heads of a table that
    // follows.
    const bool header = std::ranges::count(table.children, "tr", &HtmlNode::tag) == 1 &&
                        !is_one_of(colour, {"", "000000"});
    for (const HtmlNode& child : table.children) {
        if (child.tag == "table") read_table(child);
        if (child.tag != "tr") continue;
        // Only a row without rows inside, and not a lone cell of several lines, is data. The cells
        // of others are read one by one like pages, so their content comes out from left to right.
        if (!holds_row(child) && !is_frame(child)) {
            read_row(child, header);
            continue;
        }
        for (const HtmlNode& cell : child.children)
            if (!cell.is_text()) read(cell);
    }
}

void FlowReader::read_row(const HtmlNode& node, bool header) {
    constexpr std::size_t MOST_COLUMNS = 24;
    // Each piece of a wide row starts from this one, so all have the same flags.
    const FlowRow none{.header = header, .marked = !header && node.attrs.contains("bgcolor")};
    FlowRow row = none;
    for (const HtmlNode& child : node.children) {
        if (child.is_text()) continue;
        FlowCell cell;
        for (const HtmlNode& part : child.children) take(cell, part);
        // Empty cells are dropped, so a cell's place in the row need not be its column in the
        // table.
        if (cell.empty()) continue;
        // Done before adding the next cell: 30 filled cells give rows of 24 and 6, and 24 give
        // just one.
        if (row.cells.size() == MOST_COLUMNS) add(std::exchange(row, none));
        row.cells.push_back(std::move(cell));
    }
    if (!row.cells.empty()) add(std::move(row));
}

}  // namespace

FlowCell FlowRow::whole() const {
    FlowCell whole;
    const auto append = [](auto& to, const auto& from) {
        to.insert(to.end(), from.begin(), from.end());
    };
    for (const FlowCell& cell : cells) {
        append(whole.texts, cell.texts);
        append(whole.presses, cell.presses);
        append(whole.icons, cell.icons);
        append(whole.fields, cell.fields);
    }
    return whole;
}

FlowRow::Kind FlowRow::kind() const {
    // The checks below depend on their order: each relies on what the earlier ones have ruled out,
    // such as fields, which make any row data.
    constexpr std::size_t LONG_HEADING = 60, LONG_DATA = 40;
    const auto [texts, presses, icons, fields] = whole();
    const auto has_digit = [](const FlowCell::Text& text) {
        return text.text.find_first_of("0123456789") != text.text.npos;
    };
    const auto ends_with_colon = [](const FlowCell::Text& text) {
        return text.text.ends_with(':');
    };
    const bool only_texts = presses.empty() && icons.empty();

    if (!fields.empty()) return Kind::data;
    // As many icons as things to press, and no words: each icon is taken to belong to one press.
    if (!icons.empty() && texts.empty() && icons.size() == presses.size()) return Kind::icon_items;
    if (header && only_texts && std::ranges::none_of(texts, has_digit)) return Kind::column_heads;
    if (texts.empty()) return presses.empty() ? Kind::data : Kind::presses;
    if (only_texts && texts.size() == 1) {
        const auto& [text, colour] = texts[0];
        const std::size_t length = text::length(text);
        // A lone text with a colour, a colon at its end or this mark is a heading up to 60
        // characters and a paragraph beyond. A bare one is data up to 40 characters, and a
        // paragraph from 41.
        if (colour || text.ends_with(':') || contains(text, "»"))
            return length <= LONG_HEADING ? Kind::heading : Kind::paragraph;
        return length > LONG_DATA ? Kind::paragraph : Kind::data;
    }
    // texts can't be empty here, so all_of doesn't hold for want of any: "Name:" and "Level:" are
    // heads, "Name:" and "80" are data.
    return only_texts && std::ranges::all_of(texts, ends_with_colon) ? Kind::column_heads
                                                                     : Kind::data;
}

std::vector<FlowRow> flow_rows(const HtmlNode& page) {
    FlowReader reader;
    reader.read(page);
    return std::move(reader.rows);
}

}  // namespace kv
