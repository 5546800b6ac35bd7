/*
 * Shows its children through a view that an offset in whole units moves over them. `arrange`
 * settles the room for the bars, the content size and the offset, in that order, and
 * `place_content` puts the children at minus the offset. The wheel, the bars and the calls that
 * show a part all end in `scroll_to`, which limits the offset, notes whether it is at the end and
 * emits `scrolled`. The bars are computed from the same few fields whenever they are drawn or
 * touched.
 */
#include "engine/ui/scroll_area.h"

#include <algorithm>

#include "engine/ui/ui.h"

namespace kv {

ScrollArea::ScrollArea(Axes axes) : axes_(axes) {
    catches = Catch::stop;
    clips = true;
}

// --- layout ---

// It needs no room along the axes that it scrolls.
float ScrollArea::content_width() { return (scrolls(0) ? 0 : widest()) + bar_room(1); }

float ScrollArea::content_height(float width) {
    const float room = std::max(width - bar_room(1), scrolls(0) ? widest() : 0);
    float height = 0;
    if (!scrolls(1))
        for (Control* child : placed()) height = std::max(height, child->needed_height(room));
    return height + bar_room(0);
}

Vec2 ScrollArea::content_in(Vec2 room) {
    // The width comes first, because the height of a child depends on it.
    if (scrolls(0)) room.x = std::max(room.x, widest());
    if (scrolls(1))
        for (Control* child : placed()) room.y = std::max(room.y, child->needed_height(room.x));
    return room;
}

void ScrollArea::arrange() {
    // The bar of the vertical axis takes width and that of the horizontal one takes height, hence
    // the crossed order. `view()` subtracts `bars_`, so they must be set before the content is
    // measured.
    bars_ = {bar_room(1), bar_room(0)};
    content_ = content_in(view().size);
    // Without the bars a text may be a line shorter, and need none. What is far too long is
    // measured only once.
    const bool may_fit = content_.x < 2 * size().x && content_.y < 2 * size().y;
    // Say a bar takes 10 of 200 units: at 190 a text wraps to 110 in a height of 100, at 200 it
    // needs just 100, and the bars go.
    if (may_fit && content_in(size()) == size()) {
        bars_ = {0, 0};
        content_ = size();
    }
    // `at_end_` still tells how things stood before this layout, so content that has grown is
    // followed. It is renewed only after the offset is moved and limited.
    if (follows_end && at_end_) offset_.y = greatest_offset().y;
    offset_ = glm::clamp(offset_, Vec2(0), greatest_offset());
    at_end_ = near_end();
    place_content();
}

void ScrollArea::place_content() {
    for (Control* child : placed()) place(*child, {-offset_, content_});
    redraw();
}

// --- scrolling ---

bool ScrollArea::scroll_to(Vec2 offset) {
    // Before the layout nobody knows how far the content reaches.
    offset = glm::max(glm::round(offset), Vec2(0));
    if (!layout_pending()) offset = glm::min(offset, greatest_offset());
    // An offset that changes nothing emits nothing, so a listener that sets the same offset again
    // does not start a loop.
    if (offset == offset_) return false;
    offset_ = offset;
    at_end_ = near_end();
    if (!layout_pending()) place_content();
    scrolled.emit();
    return true;
}

bool ScrollArea::scroll_by(Vec2 way) {
    rest_ += way;
    // Two calls with 0.6 move by 0 and then by 1, and 0.2 stays in `rest_`. Cutting towards zero
    // treats both directions alike.
    const Vec2 whole = glm::trunc(rest_);
    rest_ -= whole;
    const Vec2 before = offset_;
    scroll_to(offset_ + whole);
    const auto moves = [&](int axis) {
        // A step still below one unit counts as movement, or a slow scroll would look like one
        // that has reached the end.
        return scrolls(axis) && (whole[axis] == 0 || offset_[axis] != before[axis]);
    };
    return moves(0) || moves(1);
}

void ScrollArea::show_child(const Control& child) {
    defer([this, wanted = Ref<const Control>(child)] {
        // By the time this runs the child may be gone or have moved to another parent.
        if (!wanted || !wanted->is_below(*this)) return;
        // From the child to the screen and back into this area; adding the offset turns that into
        // a place in the content, as `show` expects.
        const Rect place =
            (to_screen().inverse() * wanted->to_screen()).bounds(wanted->area()).moved(offset_);
        show(place);
    });
}

void ScrollArea::show(const Rect& part) {
    // Moves just as far as the part sticks out. With 100 to 300 visible, a part from 280 to 330 is
    // clamped to start at 250, so the offset grows by 30; a part already visible gives 0.
    scroll_to(offset_ + part.at - part.clamped_into(visible_part()).at);
}

void ScrollArea::to_end() {
    defer([this] { scroll_to(greatest_offset()); });
}

// --- bars ---

float ScrollArea::bar_room(int axis) const {
    const float width = scrolls(axis) ? style(Measure::bar_width) : 0;
    return width > 0 ? width + style(Measure::gap) : 0;
}

Rect ScrollArea::bar(int axis) const {
    const int across = 1 - axis;
    const float width = style(Measure::bar_width);
    Rect bar = view();
    // The bar lies at the outer edge, so the gap falls between it and the view.
    bar.at[across] = size()[across] - width;
    bar.size[across] = width;
    return bar;
}

Rect ScrollArea::grabber(int axis) const {
    constexpr float SHORTEST = 24;
    Rect grabber = bar(axis);
    const float length = grabber.size[axis];
    const float greatest = greatest_offset()[axis];
    if (greatest <= 0) return grabber;
    // A bar of 200 for content of 800 gets a grabber of 200 * 200 / 800 = 50. For content of 10000
    // that would be 4, so 24 holds, unless the bar itself is shorter.
    grabber.size[axis] = std::min(length, std::max(length * length / content_[axis], SHORTEST));
    // The free way of the bar stands for the whole range: at 300 of 600, a grabber of 50 in a bar
    // of 200 starts at 75.
    grabber.at[axis] = (length - grabber.size[axis]) * offset_[axis] / greatest;
    return grabber;
}

int ScrollArea::bar_at(Vec2 point) const {
    // Also beside the bar, which is thin for a finger.
    for (const int axis : {0, 1})
        if (greatest_offset()[axis] > 0 && point[1 - axis] >= view().size[1 - axis]) return axis;
    return NONE;
}

void ScrollArea::draw(Canvas& canvas) {
    for (const int axis : {0, 1}) {
        if (greatest_offset()[axis] <= 0) continue;
        style(Box::scroll)->draw(canvas, bar(axis));
        const Box look = axis == held_bar_  ? Box::grabber_pressed
                         : axis == lit_bar_ ? Box::grabber_highlight
                                            : Box::grabber;
        style(look)->draw(canvas, grabber(axis));
    }
}

bool ScrollArea::grab_bar(const PointerEvent& event) {
    const int axis = bar_at(event.local);
    if (axis == NONE) return false;
    held_bar_ = axis;
    holder_ = event.pointer;
    const Rect held = grabber(axis);
    // A press beside the grabber brings it under the pointer.
    const float beyond = event.local[axis] - held.at[axis];
    // On the grabber the grip is the very point pressed, so the drag that follows at once leaves
    // it in place; beside it the middle is gripped and jumps there.
    grip_ = beyond >= 0 && beyond < held.size[axis] ? beyond : held.size[axis] / 2;
    drag_bar(event.local);
    redraw();
    return true;
}

void ScrollArea::drag_bar(Vec2 point) {
    const int axis = held_bar_;
    const float room = bar(axis).size[axis] - grabber(axis).size[axis];
    if (room <= 0) return;
    Vec2 offset = offset_;
    // The reverse of the sum in `grabber`: 75 of 150 free units is half of the greatest offset.
    offset[axis] = (point[axis] - grip_) / room * greatest_offset()[axis];
    // Noted as the player's own doing, so a press in this window soon afterwards need not wait
    // until the content has lain still.
    ui().sight.scrolled(*this);
    scroll_to(offset);
}

void ScrollArea::light_bar(int axis) {
    if (std::exchange(lit_bar_, axis) != axis) redraw();
}

void ScrollArea::on_hover(bool inside) {
    if (!inside) light_bar(NONE);
}

void ScrollArea::on_pointer(PointerEvent& event) {
    constexpr float WHEEL_STEP = 60;
    // Another pointer neither drags the held bar nor lets go of it.
    const bool held = held_bar_ != NONE && event.pointer == holder_;
    switch (event.kind) {
        case PointerEvent::Kind::wheel: {
            const float way = -event.amount * WHEEL_STEP;
            // Not taken when nothing could move, which leaves the wheel to others. An area that
            // scrolls both ways goes up and down.
            event.taken = scroll_by(scrolls(1) ? Vec2(0, way) : Vec2(way, 0));
            ui().sight.scrolled(*this);
            return;
        }
        case PointerEvent::Kind::hover:
            return light_bar(bar_at(event.local));
        case PointerEvent::Kind::down:
            event.taken = held_bar_ == NONE && grab_bar(event);
            return;
        case PointerEvent::Kind::move:
            if (held) drag_bar(event.local);
            event.taken = held;
            return;
        case PointerEvent::Kind::up:
            if (held) held_bar_ = NONE;
            event.taken = held;
            return redraw();
        default:
            return;
    }
}

}  // namespace kv
