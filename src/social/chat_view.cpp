/*
 * Shows chat lines as paragraphs of one rich text and remembers their ids in held_. Both must keep
 * the same order and number, since add() drops from the front of both by count, and renew() finds
 * a paragraph by its id's distance from the end. The ids have to ascend for its binary searches.
 */
#include "social/chat_view.h"

#include <algorithm>
#include <cmath>

#include "engine/base/numbers.h"
#include "engine/ui/ui.h"
#include "social/chat_log.h"

namespace kv {

// A line that goes on stands back, or its words could pass for another's name.
constexpr float INDENT = 14;

ChatView::ChatView() : text_(make<RichText>(INDENT)) {
    follows_end = true;
    text_.set_style(Measure::outline, 5);
    text_.link_pressed.connect(*this, [this](const std::string& link) {
        constexpr int UNTIL_SEEN_MS = 300;  // else another name was meant
        if (tree().clock().ms() - moved_ms_ >= UNTIL_SEEN_MS) name_pressed.emit(leading_int(link));
    });
}

void ChatView::set_scrolls(bool on) {
    scrolls_ = drags = on;
    catches = on ? Catch::stop : Catch::ignore;
    text_.catches = on ? Catch::pass : Catch::ignore;
    redraw();
}

float ChatView::line_height() const {
    constexpr float FONT_SIZE = 17, GAP = 1;
    return ui().fonts().line_height(FONT_SIZE) + GAP;
}

void ChatView::set_room(Vec2 room) {
    constexpr float SHADOW = 2;  // of the line above, which would peep in
    const float line = line_height();
    set_min_size({room.x, std::floor(room.y / line) * line - SHADOW});
}

void ChatView::clear() {
    text_.clear();
    held_.clear();
    to_end();
}

void ChatView::add(const ChatLine& line, std::size_t most) {
    // Whoever reads older lines keeps them where they are.
    const bool reads = offset().y < greatest_offset().y - 2;
    if (!reads) moved_ms_ = tree().clock().ms();
    text_.append(line.runs());
    held_.push_back(line.id);
    if (held_.size() <= most) return;
    // Counted after the new line was added, so the difference below is just what the removal took
    // away. Scrolling up by that height leaves the reader's text in place.
    const std::size_t before = reads ? text_.lines() : 0;
    const std::size_t surplus = held_.size() - most;
    text_.remove_first(surplus);
    held_.erase(held_.begin(), held_.begin() + static_cast<std::ptrdiff_t>(surplus));
    if (reads) scroll_by({0, -line_height() * static_cast<float>(before - text_.lines())});
}

bool ChatView::renew(const std::list<ChatLine>& lines, std::int64_t id) {
    constexpr std::ptrdiff_t MOST = 20;
    const auto place = std::ranges::lower_bound(held_, id);
    if (place == held_.end() || *place != id) return true;  // it does not show
    // The line itself and up to 20 newer ones are laid anew.
    if (held_.end() - place > MOST + 1) return false;
    text_.remove_last(static_cast<std::size_t>(held_.end() - place));
    // The same ids come back in the same order, so held_ stays as it is.
    for (const ChatLine& line : lines)
        if (std::ranges::binary_search(place, held_.end(), line.id)) text_.append(line.runs());
    return true;
}

void ChatView::draw(Canvas& canvas) {
    if (scrolls_) ScrollArea::draw(canvas);
}

}  // namespace kv
