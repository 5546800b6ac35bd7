/*
 * Wraps the text of a field into lines, draws them on a page inside a scroll area, and converts
 * between places in the text and points on that page. wrap() fills lines_, and everything else
 * reads them, so places and points hold only for the text, width and look of the last wrap. Places
 * are byte offsets into the shown text. Points of the control are moved by the positions of the
 * scroll area and the page before they are looked up.
 */
#include "engine/ui/text_area.h"

#include <algorithm>

#include "engine/ui/ui.h"

namespace kv {

TextArea::TextArea(std::string placeholder) {
    set_placeholder(std::move(placeholder));
    placeholder_.wraps = true;
    placeholder_.align_y = Align::start;
    scroll_.catches = Catch::pass;
}

TextArea::Page::Page(TextArea& owner) : owner(owner) {
    catches = Catch::pass;
    draws_only_seen = true;
}

// --- lines ---

void TextArea::wrap(float width) {
    std::string text = shown();
    const TextStyle look = text_style();
    if (text == wrapped_ && width == width_ && look == look_) return;
    // The text has to be in wrapped_ before it is wrapped, because the lines are views into that
    // string and start_of() subtracts its address.
    wrapped_ = std::move(text);
    width_ = width, look_ = look;
    lines_ = ui().fonts().wrap(wrapped_, look.size, width, 0, look.face);
}

float TextArea::Page::content_height(float width) {
    owner.wrap(width);
    return owner.line_height() * static_cast<float>(owner.lines_.size());
}

void TextArea::text_changed() { page_.content_changed(); }

std::size_t TextArea::line_of(std::size_t place) const {
    // Counts on at least one line. A place where a line starts belongs to that line: with starts
    // at 0, 6 and 12, place 6 is on the second line, and so is 11.
    std::size_t line = lines_.size() - 1;
    while (line > 0 && start_of(line) > place) --line;
    return line;
}

// --- places ---

Rect TextArea::caret_on_page() const {
    // The whole row, not the narrow caret, so showing it asks for no sideways scrolling to the
    // caret.
    return {{0, static_cast<float>(line_of(shown_caret())) * line_height()},
            {page_.size().x, line_height()}};
}

Rect TextArea::caret_line() const {
    return caret_on_page().moved(scroll_.position() + page_.position());
}

std::size_t TextArea::place_on_page(Vec2 point) const {
    const float last = static_cast<float>(lines_.size() - 1);
    // Points above the text count as the first line and points below as the last, so a drag may
    // leave the page.
    const auto line = static_cast<std::size_t>(std::clamp(point.y / line_height(), 0.0f, last));
    return start_of(line) + nearest(lines_[line].text, point.x);
}

std::size_t TextArea::place_at(Vec2 point) const {
    return place_on_page(point - scroll_.position() - page_.position());
}

std::optional<std::size_t> TextArea::target(const KeyEvent& key) const {
    if (key.mods.ctrl) return TextEntry::target(key);
    const std::size_t caret = edited().caret(), line = line_of(caret);
    const auto lines_away = [&](float count) {
        // The column is measured anew from the caret each time, so passing through a short line
        // loses the old one.
        const float x = width(lines_[line].text.substr(0, caret - start_of(line)));
        return place_on_page({x, caret_on_page().centre().y + count * line_height()});
    };
    const float page = std::floor(scroll_.visible_part().size.y / line_height());
    switch (key.key) {
        case Key::home:
            return start_of(line);
        case Key::end:
            return start_of(line) + lines_[line].text.size();
        case Key::up:
            return lines_away(-1);
        case Key::down:
            return lines_away(1);
        case Key::page_up:
            return lines_away(-page);
        case Key::page_down:
            return lines_away(page);
        default:
            return TextEntry::target(key);
    }
}

// After the layout, when the page has its new height.
void TextArea::show_caret() {
    if (in_tree()) defer([this] { scroll_.show(caret_on_page()); });
}

// --- drawing ---

// The page has no looks of its own, so it changes with the area.
void TextArea::draw(Canvas& canvas) {
    TextEntry::draw(canvas);
    page_.content_changed();
}

void TextArea::draw_lines(Canvas& canvas, const Rect& seen) {
    // The last wrap may have been for another width that content_height() was asked about.
    wrap(page_.size().x);
    const float height = line_height();
    if (wrapped_.empty())
        placeholder_.draw(*this, canvas, {{0, 0}, {page_.size().x, height}},
                          text_style(Tone::placeholder));
    const std::size_t caret_at = line_of(shown_caret());
    for (std::size_t i = 0; i < lines_.size(); ++i) {
        const float top = static_cast<float>(i) * height;
        if (top > seen.end().y || top + height < seen.at.y) continue;
        const std::size_t start = start_of(i);
        const auto in_line = [&](std::size_t place) {
            return std::clamp(place, start, start + lines_[i].text.size()) - start;
        };
        // A selection from 3 to 14 over lines of 5 bytes that start at 0, 6 and 12 gives 3 to 5, 0
        // to 5 and 0 to 2. Lines outside it get two equal ends, which draw_line() doesn't paint.
        Marks marks{in_line(edited().selection_start()), in_line(edited().selection_end()), {}};
        if (i == caret_at) marks.caret = in_line(shown_caret());
        draw_line(canvas, {0, top}, lines_[i].text, marks);
    }
}

}  // namespace kv
