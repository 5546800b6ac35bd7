/*
 * Lays out items and words line by line. They gather in line_ until end_line() trims, aligns and
 * centres them and adds the line to size_, so the last line counts only after that call. Without
 * items_ the block is only measured.
 */
#include "pages/page_block.h"

#include <algorithm>

namespace kv {
namespace {

bool look_alike(const PageItem& a, const PageItem& b) {
    const auto same_link = [&] {
        return a.node == b.node ||
               (a.node && b.node && link_action(*a.node) == link_action(*b.node));
    };
    return a.kind == b.kind && a.font_size == b.font_size && a.colour == b.colour && same_link();
}

}  // namespace

void PageBlock::add(PageItem item, Vec2 size) {
    // An empty line is never ended, so an item too wide for the block still gets its place.
    if (!line_empty() && !has_room(size.x)) end_line();
    item.place = {{line_width_, 0}, size};
    line_.push_back(std::move(item));
    line_width_ += size.x;
    blank_ = 0;
}

void PageBlock::add_word(const PageItem& look, std::string_view word, float width, float blank) {
    const bool joins = !line_empty() && look_alike(line_.back(), look);
    if (!joins) line_.push_back(look), line_.back().place.at.x = line_width_;
    PageItem& item = line_.back();
    if (items_) item.text += word;
    item.place.size.x += width;
    line_width_ += width;
    // Blanks in a row add up to be trimmed together: 4 and 4 make 8.
    blank_ = joins && blank == width ? blank_ + blank : blank;
}

void PageBlock::end_line() {
    if (line_empty()) return;
    line_width_ -= blank_;
    line_.back().place.size.x -= blank_;
    std::string& last = line_.back().text;
    if (blank_ > 0) last.resize(last.find_last_not_of(' ') + 1);
    blank_ = 0;

    float height = LINE;
    for (const PageItem& item : line_) height = std::max(height, item.place.size.y);
    const Vec2 start = next_place(align, line_width_);
    for (PageItem& item : line_) {
        // An item 20 high in a line of 36 moves down by 8.
        item.place.at += start + Vec2(0, (height - item.place.size.y) / 2);
        if (items_) items_->push_back(std::move(item));
    }
    line_.clear();
    add_block({std::exchange(line_width_, 0.0f), height});
}

void PageBlock::add_block(Vec2 size) { size_ = {std::max(size_.x, size.x), size_.y + size.y}; }

Vec2 PageBlock::next_place(Align align, float width) {
    constexpr float SHARES[] = {0, 0.5f, 1};  // by Align
    // A line of 200 in a width of 300 is indented by 50 at half share; one that is too wide starts
    // at the left.
    const float left_over = bounded() ? std::max(0.0f, this->width - width) : 0;
    const float indent = left_over * SHARES[static_cast<int>(align)];
    spans |= indent > 0;
    return next_place() + Vec2(indent, 0);
}

}  // namespace kv
