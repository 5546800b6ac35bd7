/*
 * Rewrites a simple page as a phone page, or gives nothing if anything in it would be lost that
 * way. CardReader walks the tree once in reading order, gathering words in text_ and links in
 * rows_; the first node it can't take ends the walk and refuses the whole page. Only after a full
 * walk does page() build the result. What was gathered is never cleared, so each page needs a
 * reader of its own.
 */
#include "pages/card_page.h"

#include <algorithm>

#include "engine/base/text.h"
#include "pages/html_tree.h"
#include "pages/page_layout.h"

namespace kv {
namespace {

// With one blank between its words.
std::string tidy_line(std::string_view line) {
    std::string tidy;
    for (const std::string& word : text::split(line, " ", text::Empty::drop))
        tidy += (tidy.empty() ? "" : " ") + word;
    return text::trim(tidy);
}

// Never two empty lines in a row.
std::string tidy_text(std::string_view text) {
    // "a", three empty lines and "b" come out with a single empty line between them. Hard blanks
    // are replaced first, so that a line of nothing else counts as empty.
    std::string tidy;
    for (const std::string& raw : text::split(text::replace(text, "\u00A0", " "), "\n")) {
        const std::string line = tidy_line(raw);
        if (!line.empty() || (!tidy.empty() && !tidy.ends_with("\n\n"))) tidy += line + "\n";
    }
    return text::trim(tidy);
}

// A line end in the source of a page is a blank.
std::string words_of(std::string_view text) { return text::replace(text, "\n", " "); }

class CardReader {
public:
    bool read(const HtmlNode& parent) {  // false: the page doesn't fit
        return std::ranges::all_of(parent.children,
                                   [this](const HtmlNode& child) { return take(child); });
    }
    std::optional<HtmlNode> page() const;

private:
    bool take(const HtmlNode& node);
    bool take_link(const HtmlNode& node);
    void end_line();  // unless it is empty
    static bool is_plain_cell(const HtmlNode& node);

    std::string text_, title_;
    std::vector<HtmlNode> rows_;
};

bool CardReader::take(const HtmlNode& node) {
    const std::string_view tag = node.tag;
    if (node.is_text()) {
        text_ += words_of(node.text);
        return true;
    }
    // Fields have no place on a card, and a page for phones needs no rewriting.
    if (is_one_of(tag, {"edit", "multiedit", "combobox", "input", "mpage"})) return false;
    // The title is kept apart and its children are skipped, or its words would show up on the card
    // too.
    if (tag == "title") title_ = text::trim(all_text(node));
    if (is_one_of(tag, {"title", "style", "script"})) return true;
    // Pictures without a source and these two fillers are dropped; any other picture refuses the
    // page.
    if (tag == "img")
        return is_one_of(text::lower(node.attr("src")),
                         {"", "zrui.squareblank", "zrui.squaregray"});
    if (is_one_of(tag, {"a", "button"})) return take_link(node);
    if (is_one_of(tag, {"table", "tr", "td"}) && !is_plain_cell(node)) return false;
    // Each break adds a line end, so two in a row leave an empty line. Blocks only end a line that
    // has words, so nested ones add no gaps.
    if (is_one_of(tag, {"br", "br1"})) text_ += '\n';
    const bool is_block = is_one_of(tag, {"center", "div", "hr", "p", "table", "tr"});
    if (is_block) end_line();
    if (!read(node)) return false;
    if (is_block) end_line();
    return true;
}

void CardReader::end_line() {
    // Blanks after the last line end don't make a line: "abc " gets a line end, while "abc", a
    // line end and a blank stay as they are.
    const auto last = text_.find_last_not_of(' ');
    if (last != text_.npos && text_[last] != '\n') text_ += '\n';
}

// Of a table whose rows have one cell each, and no looks of their own.
bool CardReader::is_plain_cell(const HtmlNode& node) {
    for (const char* look : {"background", "bgcolor", "colspan", "rowspan"})
        if (node.attrs.contains(look)) return false;
    // Two cells side by side would lose their columns in running text.
    return node.tag != "tr" || std::ranges::count(node.children, "td", &HtmlNode::tag) == 1;
}

bool CardReader::take_link(const HtmlNode& node) {
    const bool is_button = node.tag == "button";
    // Buttons with these faces belong to pages that are drawn as pictures.
    if (is_button && text::lower(node.attr("fore")).starts_with("kv")) return false;
    // Only the outer action could be kept, so a link within a link refuses the page.
    const auto holds_link = [](const HtmlNode& child) { return find_element(child, "a"); };
    if (!is_button && std::ranges::any_of(node.children, holds_link)) return false;

    const std::string title = tidy_line(is_button ? words_of(node.attr("value")) : all_text(node));
    const std::string action = is_button ? node.attr("action") : link_action(node);
    // What is only a picture can be pressed on the page alone.
    if (is_button && title.empty() && !action.empty() && !node.attr("fore").empty()) return false;
    // With a title and a real action it becomes a row. A link that leads nowhere leaves its words
    // in the text, a button of that kind vanishes.
    if (!title.empty() && !is_one_of(action, {"", "#"}))
        rows_.push_back(
            {.tag = "mrow",
             .attrs = {
                 {"title", title}, {"action", action}, {"msg", node.attr("msg")}, {"wrap", "1"}}});
    else if (!is_button)
        text_ += title;
    return true;
}

std::optional<HtmlNode> CardReader::page() const {
    constexpr std::size_t LONG_TEXT = 220, LONG_TITLE = 34, FEW_ROWS = 5;
    // Words alone make no card page; at least one link is needed.
    if (rows_.empty()) return {};
    const std::string text = tidy_text(text_);
    // Two columns need more than five rows, no text beside them and no title over 34 characters:
    // six short links get two columns, five get one.
    const bool narrow = rows_.size() > FEW_ROWS && text.empty() &&
                        std::ranges::none_of(rows_, [](const HtmlNode& row) {
                            return text::length(row.attr("title")) > LONG_TITLE;
                        });
    // A text of 220 characters gets the side 380 wide, one of 221 gets 540.
    HtmlNode page{.tag = "mpage",
                  .attrs = {{"side", "left"},
                            {"title", title_},
                            {"sidew", text::length(text) > LONG_TEXT ? "540" : "380"}}};
    if (!text.empty()) {
        HtmlNode note{.tag = "mnote", .attrs = {{"big", "1"}}, .children = {{.text = text}}};
        HtmlNode card{.tag = "mcard", .children = {std::move(note)}};
        page.children.push_back({.tag = "mside", .children = {std::move(card)}});
    }
    page.children.push_back(
        {.tag = "mlist", .attrs = {{"cols", narrow ? "2" : "1"}}, .children = rows_});
    return HtmlNode{.tag = std::string(HtmlNode::ROOT), .children = {std::move(page)}};
}

}  // namespace

std::optional<HtmlNode> card_page(const HtmlNode& page) {
    CardReader reader;
    if (!reader.read(page)) return {};
    return reader.page();
}

}  // namespace kv
