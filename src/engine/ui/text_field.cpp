/*
 * Shows one line of text or, when masked, a dot for each character, and turns places in the text
 * into places on the screen and back. Places count bytes, not characters. Scrolling happens in
 * draw(): it has follow_caret() set first_seen_, which place_at() reads when the pointer is used
 * later. Typing, pasting and the clear button all end in type().
 */
#include "engine/ui/text_field.h"

#include <algorithm>

#include "engine/base/text.h"
#include "engine/ui/ui.h"

namespace kv {
namespace {

constexpr std::string_view DOT = "•";

}  // namespace

void TextField::set_masked(bool on) {
    masked_ = on;
    redraw();
}

void TextField::set_centred(bool on) {
    centred_ = on;
    placeholder_.align_x = on ? Align::centre : Align::start;
    redraw();
}

void TextField::set_clear_button(bool on) {
    clears_ = on;
    redraw();
}

float TextField::content_height(float) { return line_height() + inset().sum().y; }

// Pasted lines become one. The end of the last would be a blank that no password has.
void TextField::type(std::string_view text) {
    while (text.ends_with('\n')) text.remove_suffix(1);
    TextEntry::type(text::replace(text, "\n", " "));
}

// --- places ---

std::string TextField::visible() const {
    if (!masked_) return shown();
    std::string dots;
    for (std::size_t left = text::length(shown()); left > 0; --left) dots += DOT;
    return dots;
}

// A dot takes three bytes in UTF-8, so the place after "é1", itself 3 bytes long, becomes 2 * 3 =
// 6.
std::size_t TextField::visible_place(std::size_t place) const {
    return masked_ ? text::length(shown().substr(0, place)) * DOT.size() : place;
}

Rect TextField::room() const {
    Rect room = area().shrunk(inset());
    // The text ends where the button begins: 200 x 30 units with margins of 6 leave 170 - 6 = 164.
    // A very narrow field gets 0 rather than a negative width.
    if (clearable()) room.size.x = std::max(0.0f, clear_button().at.x - room.at.x);
    return room;
}

float TextField::text_start(std::string_view seen) const {
    return room().at.x + (centred_ ? std::max(0.0f, (room().size.x - width(seen)) / 2) : 0);
}

std::size_t TextField::place_at(Vec2 point) const {
    const std::string line = visible();
    // The text may have become shorter since the last draw, and substr throws beyond the end.
    const std::size_t first = std::min(first_seen_, line.size());
    const std::string_view seen = std::string_view(line).substr(first);
    const std::size_t place = first + nearest(seen, point.x - text_start(seen));
    return masked_ ? text::cut(text(), place / DOT.size()).size() : place;
}

// Scrolls by whole letters, so that the caret is seen and no room is left at the end. Where nobody
// writes the beginning is seen.
void TextField::follow_caret(std::string_view line) {
    // The first place to show so that the line up to `end` fits. With letters 10 wide, room for 55
    // and an end after 8 letters, 25 must go: two letters fit into that, so the line starts at 3.
    const auto start_for = [&](std::size_t end) -> std::size_t {
        const float hidden = width(line.substr(0, end)) - room().size.x;
        return hidden <= 0 ? 0 : next_place(line, fit(line, hidden));
    };
    const std::size_t caret = has_focus() ? visible_place(shown_caret()) : 0;
    const std::size_t most = std::min(caret, start_for(line.size()));
    // Moves the start no further than needed. The inner min keeps the lower bound from passing
    // `most`, since clamp needs its bounds in order.
    first_seen_ = std::clamp(first_seen_, std::min(start_for(caret), most), most);
}

// --- drawing ---

void TextField::draw(Canvas& canvas) {
    TextEntry::draw(canvas);
    const std::string line = visible();
    if (line.empty()) placeholder_.draw(*this, canvas, room(), text_style(Tone::placeholder));
    follow_caret(line);

    std::string_view seen = std::string_view(line).substr(first_seen_);
    seen = seen.substr(0, fit(seen, room().size.x));
    const auto in_line = [&](std::size_t place) {
        return std::clamp(visible_place(place), first_seen_, first_seen_ + seen.size()) -
               first_seen_;
    };
    const float top = room().at.y + (room().size.y - line_height()) / 2;
    draw_line(canvas, {text_start(seen), top}, seen,
              {in_line(edited().selection_start()), in_line(edited().selection_end()),
               in_line(shown_caret())});
    if (clearable())
        canvas.text_block({{clear_button().at.x, top}, clear_button().size}, "✕",
                          text_style(Tone::placeholder), 1, Align::centre);
}

// A held Enter would also submit the field that the first one has led to.
void TextField::on_key(KeyEvent& event) {
    const bool enter = event.key == Key::enter || event.key == Key::keypad_enter;
    if (enter && event.repeat)
        event.taken = true;
    else
        TextEntry::on_key(event);
}

void TextField::on_pointer(PointerEvent& event) {
    const bool on_button = clearable() && clear_button().contains(event.local);
    // Where the press began decides who gets the rest of it: once the button holds it, TextEntry
    // sees none of it, and sliding off before letting go clears nothing.
    if (event.kind == PointerEvent::Kind::down) clearing_ = on_button;
    if (!clearing_) return TextEntry::on_pointer(event);
    if (event.kind != PointerEvent::Kind::up) return;
    clearing_ = false;
    if (event.cancelled || !on_button) return;
    select_all();
    type("");
}

}  // namespace kv
