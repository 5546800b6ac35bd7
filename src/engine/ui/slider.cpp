/*
 * Turns presses and drags along a line into a stepped number, and draws that number back as the
 * place of a knob. on_pointer() tells a tap from a drag and hands the point to follow(), which
 * goes through set_value() and emits changed only if the number became another. draw() and
 * follow() share one geometry, the width less one knob, so a change to either needs the same
 * change in the other.
 */
#include "engine/ui/slider.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

namespace kv {

Slider::Slider(double least, double most, double step)
    : least_(least), step_(step), most_(most), value_(least) {
    catches = Catch::stop;
}

void Slider::set_value(double value) {
    // Rounding comes before the limits, so most_ can be reached even off the grid: from 0 to 10 in
    // steps of 4, 9 gives 8, while 10 rounds to 12 and is cut to 10.
    if (step_ > 0) value = least_ + std::round((value - least_) / step_) * step_;
    value = std::max(least_, std::min(value, most_));
    if (std::exchange(value_, value) != value) redraw();
}

void Slider::set_most(double most) {
    most_ = most;
    set_value(value_);
    redraw();
}

float Slider::content_width() { return knob().x * 4; }
float Slider::content_height(float) { return knob().y; }

void Slider::draw(Canvas& canvas) {
    const auto line = [&](const StyleBox& box, float length) {
        const float width = box->margins.sum().y;
        box.draw(canvas, {{0, (size().y - width) / 2}, {length, width}});
    };
    const Vec2 knob_size = knob(), room = size() - knob_size;
    const float share =
        most_ > least_ ? static_cast<float>((value_ - least_) / (most_ - least_)) : 0;
    const Vec2 at{room.x * share, room.y / 2};
    line(*style(Box::slider), size().x);
    line(*style(Box::fill), at.x + knob_size.x / 2);
    const bool held = holder_ != PointerEvent::NONE;
    const Box look = held ? Box::grabber_pressed : hovered_ ? Box::grabber_highlight : Box::grabber;
    style(look)->draw(canvas, {at, knob_size});
}

void Slider::follow(Vec2 point) {
    const float room = size().x - knob().x;
    if (room <= 0) return;
    const double before = value_;
    // Undoes what draw() does: a width of 200 and a knob of 20 leave a room of 180, so x = 55 on a
    // range of 0 to 100 gives 25.
    set_value(least_ + (point.x - knob().x / 2) / room * (most_ - least_));
    if (value_ != before) changed.emit(value_);
}

// A press alone changes nothing yet: it may begin to scroll what the slider stands in.
void Slider::on_pointer(PointerEvent& event) {
    constexpr float DRAG_START = 6;  // units; less is a tap
    if (!event.presses()) return;
    if (event.kind == PointerEvent::Kind::down && holder_ == PointerEvent::NONE) {
        holder_ = event.pointer;
        pressed_at_ = event.local;
        dragged_ = false;
        redraw();
    }
    if (event.pointer != holder_) return;
    const Vec2 way = event.local - pressed_at_;
    const bool near = glm::length(way) < DRAG_START;
    if (event.kind != PointerEvent::Kind::up) {
        dragged_ |= !near && keeps_drag(way);
        if (dragged_) follow(event.local);
        return;
    }
    // A pointer let go far away that never went along the line leaves the value alone, yet
    // drag_ended is emitted for it too.
    if (!dragged_ && near && !event.cancelled) follow(event.local);
    holder_ = PointerEvent::NONE;
    redraw();
    drag_ended.emit();
}

void Slider::on_hover(bool inside) {
    hovered_ = inside;
    redraw();
}

bool Slider::keeps_drag(Vec2 way) const { return std::abs(way.x) > std::abs(way.y); }

}  // namespace kv
