#pragma once

#include <vector>

#include "engine/render/canvas.h"
#include "pages/page_layout.h"

namespace kv {

// A column of lines and blocks, for example a cell of a table. Lengths are in units of the page.
class PageBlock {
public:
    static constexpr float LINE = 16;         // height
    static constexpr float NO_END = 100'000;  // a width that no line reaches

    // Without `items` it only finds out how wide it gets.
    PageBlock(float width, Align align, Vec2 at = {0, 0}, std::deque<PageItem>* items = nullptr)
        : width(width), align(align), at_(at), items_(items) {}

    const float width;
    Align align;         // of the lines that end from now on
    bool spans = false;  // something stands in its middle, at its right, or from edge to edge

    bool bounded() const { return width < NO_END; }
    bool line_empty() const { return line_.empty(); }
    bool has_room(float width) const { return line_width_ + width <= this->width + 0.5f; }

    // Into the line, or into the next one where there is no room.
    void add(PageItem item, Vec2 size);
    // A word, as high as its look, the last part of whose width is blank. It joins the one before
    // when both look alike.
    void add_word(const PageItem& look, std::string_view word, float width, float blank);
    void end_line();

    // Below the lines so far.
    Vec2 next_place() const { return at_ + Vec2(0, size_.y); }
    Vec2 next_place(Align align, float width);  // of something that is so wide
    void add_block(Vec2 size);
    std::deque<PageItem>* items() const { return items_; }

    Vec2 size() const { return size_; }

private:
    const Vec2 at_;
    std::deque<PageItem>* const items_;
    std::vector<PageItem> line_;
    float line_width_ = 0;
    float blank_ = 0;  // of that, behind the last word
    Vec2 size_{0, 0};
};

}  // namespace kv
