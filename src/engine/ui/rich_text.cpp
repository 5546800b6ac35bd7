/*
 * Wraps its paragraphs on demand: whatever needs lines, a height or a drawing first wraps to the
 * width in question, and edits only report that the content changed. A link is pressed when one
 * pointer goes down and up on it.
 */
#include "engine/ui/rich_text.h"

#include <utility>

#include "engine/ui/ui.h"

namespace kv {

RichText::RichText(float indent) {
    text_.indent = indent;
    catches = Catch::pass;
    draws_only_seen = true;
}

void RichText::append(std::span<const TextRun> runs) {
    text_.append(runs);
    content_changed();
}

void RichText::remove_first(std::size_t paragraphs) {
    text_.remove_first(paragraphs);
    content_changed();
}

void RichText::remove_last(std::size_t paragraphs) {
    text_.remove_last(paragraphs);
    content_changed();
}

std::size_t RichText::lines() {
    text_.wrap(ui().fonts(), size().x);
    return text_.lines();
}

float RichText::content_height(float width) {
    text_.wrap(ui().fonts(), width);
    return text_.size().y;
}

void RichText::draw(Canvas& canvas) {
    text_.wrap(ui().fonts(), size().x);
    text_.draw(canvas, {{0, seen().at.y}, {size().x, seen().size.y}}, seen().at.y,
               style(Measure::outline));
}

void RichText::on_pointer(PointerEvent& event) {
    if (!event.presses()) return;
    // A string of its own, so it outlives changes that a listener of `link_pressed` makes to the
    // paragraphs.
    const std::string link(text_.link_at(event.local));
    // One pointer at a time can hold a link. A press on plain text is not taken.
    if (event.kind == PointerEvent::Kind::down && holder_ == PointerEvent::NONE && !link.empty()) {
        holder_ = event.pointer;
        held_link_ = link;
    }
    if (event.pointer != holder_) return;
    event.taken = true;
    if (event.kind != PointerEvent::Kind::up) return;
    holder_ = PointerEvent::NONE;
    // A held link is never empty, so letting go beside all links emits nothing.
    if (!event.cancelled && link == held_link_) link_pressed.emit(link);
}

}  // namespace kv
