/*
 * Walks the tree of a page and turns it into the lines and blocks of a PageBlock. flow() hands
 * each child to text() or to the method for its tag, and those that hold other elements call
 * flow() again, with a style of their own where they change it. The same walk measures and places:
 * a block without items only grows, and one without bounds breaks no words and grants no shares in
 * percent. Places and widths are in units of the page but font sizes in those of the interface, so
 * the scale stands between them.
 */
#include "pages/page_flow.h"

#include <algorithm>

#include "engine/base/numbers.h"
#include "engine/base/text.h"

namespace kv {
namespace {

using std::string_view;

constexpr double LONGEST = 10'000;
constexpr float FONT_SIZE = 12, LEAST_FONT_SIZE = 8;  // in units of the page, of the interface
constexpr float NARROWEST = 8;                        // where words are broken
constexpr float SHRINKS = 0.6f;                       // no word gets smaller
constexpr Colour LINK = Colour::hex(0x79a8ec), RULE = {0.6f, 0.6f, 0.6f, 0.6f};

// Without the cast, bytes of letters beyond ASCII would be negative where char is signed, and
// count as blanks.
bool is_blank(char c) { return static_cast<unsigned char>(c) <= ' '; }

bool is_link(const HtmlNode& node) { return node.tag == "a" && !link_action(node).empty(); }

// Takes a word with the blanks behind it off the text, or the blanks that it starts with.
string_view take_word(string_view& text) {
    // "ab  cd" gives "ab  " and leaves "cd"; " cd" gives the blank alone. At least one character
    // goes each time, which is what ends the loop in text().
    const auto blanks = std::ranges::find_if(text, is_blank);
    const std::size_t end = std::ranges::find_if_not(blanks, text.end(), is_blank) - text.begin();
    const string_view word = text.substr(0, end);
    text.remove_prefix(end);
    return word;
}

}  // namespace

std::optional<float> length_of(const HtmlNode& node, string_view attribute) {
    const std::string text = text::trim(node.attr(attribute));
    // A percentage counts as no length here, so that the caller falls back on share_of() or a
    // usual size.
    const double length = text.ends_with('%') ? 0 : leading_real(text);
    return length > 0 ? std::optional(static_cast<float>(std::min(length, LONGEST))) : std::nullopt;
}

std::optional<float> share_of(const HtmlNode& node, string_view attribute, float whole) {
    const std::string text = text::trim(node.attr(attribute));
    const double length = text.ends_with('%') ? whole * leading_real(text) / 100 : 0;
    // A block that is only measured may have no end, and a share of that would mean nothing. In
    // one of 280, "50%" gives 140.
    const bool counts = length > 0 && whole < PageBlock::NO_END;
    return counts ? std::optional(static_cast<float>(std::min(length, LONGEST))) : std::nullopt;
}

// --- what an element holds ---

PageFlow::Handler PageFlow::handler(string_view tag) {
    static const std::unordered_map<string_view, Handler> HANDLERS{
        {"title", &PageFlow::nothing},   {"script", &PageFlow::nothing},
        {"style", &PageFlow::nothing},   {"meta", &PageFlow::nothing},
        {"br", &PageFlow::line_break},   {"br1", &PageFlow::line_break},
        {"p", &PageFlow::paragraph},     {"tr", &PageFlow::paragraph},
        {"td", &PageFlow::paragraph},    {"th", &PageFlow::paragraph},
        {"center", &PageFlow::centre},   {"font", &PageFlow::font},
        {"a", &PageFlow::link},          {"hr", &PageFlow::rule},
        {"img", &PageFlow::picture},     {"button", &PageFlow::button},
        {"edit", &PageFlow::field},      {"input", &PageFlow::field},
        {"multiedit", &PageFlow::field}, {"combobox", &PageFlow::field},
        {"table", &PageFlow::table},
    };
    const auto found = HANDLERS.find(tag);
    // Elements with an unknown tag leave no trace, but what they hold is laid out; nothing() drops
    // the contents as well.
    return found == HANDLERS.end() ? &PageFlow::flow : found->second;
}

void PageFlow::flow(PageBlock& block, const HtmlNode& parent, const PageStyle& style) {
    const auto& children = parent.children;
    // For the first child, i - 1 wraps round to the largest number, which the check of the bounds
    // turns down.
    const auto link_at = [&](std::size_t i) { return i < children.size() && is_link(children[i]); };
    for (std::size_t i = 0; i < children.size(); ++i) {
        const HtmlNode& child = children[i];
        if (!child.is_text())
            (this->*handler(child.tag))(block, child, style);
        else if (child.text != HtmlNode::LINE_END)
            text(block, child.text, style);
        else if (link_at(i - 1) || link_at(i + 1))
            block.end_line();  // links that were written below each other stay so
        else
            text(block, " ", style);
    }
}

// --- words ---

float PageFlow::font_size(const PageStyle& style) const {
    // Rounded and limited in units of the interface. At a scale of 0.5 a usual text would get 6
    // and is raised to 8, so it takes more of the page's width than at a scale of 1.
    return std::max(LEAST_FONT_SIZE, std::round(FONT_SIZE * scale_ * style.size));
}

void PageFlow::text(PageBlock& block, string_view text, const PageStyle& style) {
    const PageItem look{.kind = PageItem::Kind::text,
                        .place = {{0, 0}, {0, PageBlock::LINE * std::max(1.0f, style.size)}},
                        .node = style.link,
                        .colour = style.coloured || !style.link ? style.colour : LINK,
                        .font_size = font_size(style)};
    // Back to units of the page, from the size after rounding, so that measured and drawn widths
    // agree: 18 at a scale of 1.5 gives 12.
    const float em = look.font_size / scale_;
    while (!text.empty()) {
        const string_view word = take_word(text);
        const string_view bare =
            word.substr(0, std::ranges::find_if(word, is_blank) - word.begin());
        const float width = widths_(bare) * em, blank = widths_(word.substr(bare.size())) * em;
        // Only the word itself needs room; the blanks behind it may reach over the edge.
        if (!block.has_room(width)) block.end_line();
        // Comes after the line may have ended, so blanks are dropped at the start of a new line
        // too.
        if (block.line_empty() && bare.empty()) continue;

        const bool breaks = block.bounded() && block.width >= NARROWEST;
        // A word that is somewhat too wide shrinks to fit: 150 in a block of 100 gets two thirds
        // of its font size. One of 200 would have to go below 0.6 and is broken instead. The
        // blanks behind a shrunk word are left out, since it fills the line.
        if (breaks && width > block.width + 0.5f && width * SHRINKS <= block.width) {
            PageItem smaller = look;
            smaller.font_size *= block.width / width;
            block.add_word(smaller, bare, block.width, 0);
        } else if (breaks && width > block.width + 0.01f) {  // no mere error of rounding
            add_broken(block, look, bare, em);
            block.add_word(look, word.substr(bare.size()), blank, blank);
        } else {
            block.add_word(look, word, width + blank, blank);
        }
    }
}

// Goes on in as many lines as it takes.
void PageFlow::add_broken(PageBlock& block, const PageItem& look, string_view word, float em) {
    std::size_t start = 0;
    float width = 0;
    for (string_view rest = word; !rest.empty();) {
        // Taken before text::next() moves on, so it is the offset in bytes at which this letter
        // starts.
        const std::size_t at = word.size() - rest.size();
        const float letter = widths_.letter(text::next(rest)) * em;
        // A piece holds at least one letter, even one that is wider than the block; otherwise
        // empty pieces would follow each other without end.
        if (at > start && width + letter > block.width) {
            block.add_word(look, word.substr(start, at - start), width, 0);
            block.end_line();
            start = at, width = 0;
        }
        width += letter;
    }
    // The line stays open, so that the blanks and the words behind can go on in it.
    block.add_word(look, word.substr(start), width, 0);
}

// --- elements ---

void PageFlow::line_break(PageBlock& block, const HtmlNode& node, const PageStyle&) {
    // "br" on an empty line leaves a gap of one line, while "br1" there adds no height. So two
    // "br" after a word give one empty line.
    if (block.line_empty() && node.tag == "br") block.add_block({0, PageBlock::LINE});
    block.end_line();
}

void PageFlow::paragraph(PageBlock& block, const HtmlNode& node, const PageStyle& style) {
    block.end_line();
    flow(block, node, style);
    block.end_line();
}

void PageFlow::centre(PageBlock& block, const HtmlNode& node, const PageStyle& style) {
    block.end_line();
    // The alignment counts when a line ends. So the line before has to end ahead of the change,
    // and the last one within ahead of the way back.
    const Align before = std::exchange(block.align, Align::centre);
    flow(block, node, style);
    block.end_line();
    block.align = before;
}

void PageFlow::font(PageBlock& block, const HtmlNode& node, const PageStyle& style) {
    PageStyle own = style;
    // A colour that can't be read leaves the one from outside, and links keep their own.
    if (const auto colour = page_colour(node.attr("color"))) {
        own.colour = *colour;
        own.coloured = true;
    }
    if (text::lower(node.attr("name")).starts_with("hs")) own.size = 1.25f;
    flow(block, node, own);
}

void PageFlow::link(PageBlock& block, const HtmlNode& node, const PageStyle& style) {
    PageStyle own = style;
    // An "a" without an action doesn't cut off a link around it.
    if (is_link(node)) own.link = &node;
    flow(block, node, own);
}

void PageFlow::rule(PageBlock& block, const HtmlNode&, const PageStyle&) {
    block.end_line();
    // There are no items while the block is only measured, but its size has to grow the same way.
    if (block.items())
        block.items()->push_back({.kind = PageItem::Kind::fill,
                                  .place = {block.next_place() + Vec2(0, 2), {block.width, 1}},
                                  .colour = RULE});
    block.spans = true;
    // 2 above the line, 1 for it and 2 below. The full width is told by `spans` instead, as a cell
    // would otherwise ask for all the room it was tried with.
    block.add_block({std::min(block.width, 1.0f), 5});  // widens no cell
}

void PageFlow::picture(PageBlock& block, const HtmlNode& node, const PageStyle&) {
    constexpr float UNKNOWN = 32;
    const std::string& source = node.attr("src");
    Vec2 size{length_of(node, "width").value_or(0), length_of(node, "height").value_or(0)};
    if (const auto share = share_of(node, "width", block.width)) size.x = std::max(1.0f, *share);
    if (size.x <= 0 || size.y <= 0) {
        const Vec2 own = pictures_(source);
        // Each side is completed by itself, without keeping the proportions: a width of 50 for a
        // picture of 100 by 80 gives 50 by 80.
        for (const int axis : {0, 1})
            if (size[axis] <= 0) size[axis] = own[axis] > 0 ? own[axis] : UNKNOWN;
    }
    block.add({.kind = PageItem::Kind::picture, .node = &node, .text = source}, size);
}

void PageFlow::button(PageBlock& block, const HtmlNode& node, const PageStyle&) {
    constexpr float HEIGHT = 21, AROUND_TEXT = 16;
    const std::string label = text::trim(node.attr("value"));
    const float font_size = this->font_size({});
    auto width = length_of(node, "width");
    // The label is measured at its size in units of the page: one 40 wide makes a button of 56.
    if (!width) width = widths_(label) * font_size / scale_ + AROUND_TEXT;
    block.add(
        {.kind = PageItem::Kind::button, .node = &node, .text = label, .font_size = font_size},
        {*width, length_of(node, "height").value_or(HEIGHT)});
}

void PageFlow::field(PageBlock& block, const HtmlNode& node, const PageStyle&) {
    struct Form {
        string_view tag;
        PageItem::Kind kind;
        Vec2 size;
        float least_height;
    };
    using Kind = PageItem::Kind;
    // The last form has no tag and fits all others, so the search finds one each time; it has to
    // stay last.
    constexpr Form FORMS[]{{"multiedit", Kind::text_area, {200, 60}, 20},
                           {"combobox", Kind::options, {100, 17}, 15},
                           {"", Kind::field, {120, 15}, 13}};
    const Form& form = *std::ranges::find_if(
        FORMS, [&](const Form& f) { return f.tag == node.tag || f.tag.empty(); });
    const float height = length_of(node, "height").value_or(form.size.y);
    // A height of 10 written for a field of one line becomes 13; a width is taken as it is.
    block.add(
        {.kind = form.kind, .node = &node, .font_size = font_size({})},
        {length_of(node, "width").value_or(form.size.x), std::max(height, form.least_height)});
}

}  // namespace kv
