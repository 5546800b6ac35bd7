#pragma once

#include <unordered_map>

#include "pages/page_block.h"
#include "pages/text_widths.h"

namespace kv {

// What elements hand down to all within them.
struct PageStyle {
    Colour colour = TEXT;
    bool coloured = false;           // by an element; else links have a colour of their own
    const HtmlNode* link = nullptr;  // around it
    float size = 1;                  // of the font, times the usual one
};

// Lays out a page at one scale. The contents of a cell are measured once, however deep it lies, and
// placed once.
class PageFlow {
public:
    PageFlow(float scale, TextWidths& widths, const PictureSizes& pictures)
        : scale_(scale), widths_(widths), pictures_(pictures) {}

    void flow(PageBlock& block, const HtmlNode& parent, const PageStyle& style);

private:
    using Handler = void (PageFlow::*)(PageBlock&, const HtmlNode&, const PageStyle&);
    static Handler handler(std::string_view tag);

    float font_size(const PageStyle& style) const;  // in units of the interface
    void text(PageBlock& block, std::string_view text, const PageStyle& style);
    void add_broken(PageBlock& block, const PageItem& look, std::string_view word, float em);

    void nothing(PageBlock&, const HtmlNode&, const PageStyle&) {}
    void line_break(PageBlock& block, const HtmlNode& node, const PageStyle& style);
    void paragraph(PageBlock& block, const HtmlNode& node, const PageStyle& style);
    void centre(PageBlock& block, const HtmlNode& node, const PageStyle& style);
    void font(PageBlock& block, const HtmlNode& node, const PageStyle& style);
    void link(PageBlock& block, const HtmlNode& node, const PageStyle& style);
    void rule(PageBlock& block, const HtmlNode& node, const PageStyle& style);
    void picture(PageBlock& block, const HtmlNode& node, const PageStyle& style);
    void button(PageBlock& block, const HtmlNode& node, const PageStyle& style);
    void field(PageBlock& block, const HtmlNode& node, const PageStyle& style);

    // --- tables ---
    struct Cell;
    struct Row;
    struct Table;
    struct Need {
        float least = -1, preferred = -1;  // below 0: not measured yet
    };
    static void find_rows(const HtmlNode& node, std::vector<Row>& rows);
    void table(PageBlock& block, const HtmlNode& node, const PageStyle& style);
    Table measured(const HtmlNode& node, float room, const PageStyle& style);
    float needed(const HtmlNode& cell, float Need::*need, const PageStyle& style);
    Vec2 place(const Table& table, const PageStyle& style, Vec2 at, std::deque<PageItem>& items);
    float place(const Row& row, const Table& table, const PageStyle& style, Vec2 at,
                std::deque<PageItem>& items);  // gives its height

    const float scale_;
    TextWidths& widths_;
    const PictureSizes& pictures_;
    std::unordered_map<const HtmlNode*, Need> needs_;  // of cells
};

// Readers of attributes; none gives a length that isn't above 0, or more than a page can use.
std::optional<float> length_of(const HtmlNode& node, std::string_view attribute);
std::optional<float> share_of(const HtmlNode& node, std::string_view attribute, float whole);

}  // namespace kv
