/*
 * Scrolls a ScrollArea by dragging and lets it run on after a swing. An input hook passes on the
 * first pointer's events: a press picks the area, motion decides once whether it scrolls, and the
 * release may connect run_on to the frames. area_ stays set after the release, because run_on and
 * the next press still need it.
 */
#include "engine/ui/drag_scroll.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/ui/ui.h"

namespace kv {
namespace {

constexpr float DRAG_START = 12;              // units
constexpr std::int64_t DRAG_WINDOW_MS = 330;  // in which it has to get that far
constexpr std::int64_t SWING_MS = 80;         // since the last motion
constexpr float SWING_SPEED = 120;            // units a second
constexpr float LEAST_SPEED = 30;
constexpr double FRICTION = 4;  // a second

}  // namespace

DragScroll::DragScroll(Tree& tree, Ui& ui) : tree_(tree), ui_(ui) {
    ui.input.hooks.connect(*this, [this](Event& event) {
        auto* e = std::get_if<PointerEvent>(&event);
        if (!e) return;
        // Any finger stops a running scroll, hence before the check for the first one. It must
        // also precede press(), which resets area_: a touch inside the running area is taken, as
        // it was meant to stop it.
        if (e->kind == PointerEvent::Kind::down && running_on_.connected()) {
            running_on_.cut();
            const Control* hit = ui_.hit(e->screen);
            e->taken = hit && area_ && (hit == area_.get() || hit->is_below(*area_));
        }
        if (e->pointer != PointerEvent::FIRST) return;
        if (e->kind == PointerEvent::Kind::down) press(*e);
        if (e->kind == PointerEvent::Kind::move) move(*e);
        if (e->kind == PointerEvent::Kind::up) release(*e);
    });
}

void DragScroll::press(const PointerEvent& event) {
    area_ = nullptr;
    for (Control* at = ui_.hit(event.screen); at && !area_; at = at->parent_control())
        if (auto* area = dynamic_cast<ScrollArea*>(at); area && area->drags) area_ = area;
    scrolling_ = false;
    speed_ = {0, 0};
    pressed_at_ = event.screen;
    pressed_ms_ = moved_ms_ = tree_.clock().ms();
}

// Decides once a press for the innermost area that has something to scroll that way.
bool DragScroll::starts(const PointerEvent& event) {
    const Vec2 way = event.screen - pressed_at_;
    if (glm::length(way) < DRAG_START) return false;
    // Emptied first, so that each failure below ends the matter for this press; only the distance
    // test above leaves room for another try.
    const Ref<ScrollArea> area = std::exchange(area_, nullptr);
    const Control* owner = ui_.input.owner(event.pointer);
    if (tree_.clock().ms() - pressed_ms_ > DRAG_WINDOW_MS) return false;
    if (owner && owner->keeps_drag(way)) return false;
    // A tie counts as vertical: (9, -9) is 12.7 long and gives axis 1.
    const int axis = std::abs(way.y) >= std::abs(way.x) ? 1 : 0;
    const auto scrolls = [axis](Control* control) {
        const auto* around = dynamic_cast<ScrollArea*>(control);
        return around && around->drags && around->greatest_offset()[axis] > 1;
    };
    Control* found = area.get();
    while (found && !scrolls(found)) found = found->parent_control();
    area_ = static_cast<ScrollArea*>(found);
    return found;
}

void DragScroll::move(PointerEvent& event) {
    if (!area_) return;
    if (!scrolling_) {
        if (!starts(event)) return;
        scrolling_ = true;
        ui_.input.take_pointer(event.pointer, *area_);  // the release will click nothing
        area_->drag_started.emit();
    }
    event.taken = true;
    // Handlers of drag_started may have run just now, so the area and its hold on the pointer are
    // checked again.
    if (!area_ || ui_.input.owner(event.pointer) != area_.get()) return;

    const std::int64_t now = tree_.clock().ms();
    const auto since = static_cast<double>(now - std::exchange(moved_ms_, now)) / 1000;
    // Motions in one frame can be 0 ms apart, so the frame's length is the least time. 8 units in
    // 16 ms are 500 a second and lift a speed of 0 to 200.
    const auto seconds = static_cast<float>(std::max({since, tree_.clock().real_dt(), 0.001}));
    const Vec2 way = -area_->to_screen().inverse().direction(event.relative);
    speed_ = speed_ * 0.6f + way / seconds * 0.4f;
    ui_.sight.scrolled(*area_);
    area_->scroll_by(way);
}

void DragScroll::release(PointerEvent& event) {
    if (!std::exchange(scrolling_, false)) return;
    event.taken = true;
    if (!area_) return;
    // A finger that rests for 80 ms before it lifts starts no run.
    const bool swung = !event.cancelled && tree_.clock().ms() - moved_ms_ < SWING_MS;
    if (swung && glm::length(speed_) > SWING_SPEED)
        running_on_ = tree_.frame_start.connect(*this, &DragScroll::run_on);
    area_->drag_ended.emit();
}

void DragScroll::run_on() {
    const double dt = tree_.clock().dt();
    if (!area_ || !area_->shown() || glm::length(speed_) < LEAST_SPEED ||
        !area_->scroll_by(speed_ * static_cast<float>(dt)))
        return running_on_.cut();
    ui_.sight.scrolled(*area_);
    // Decays by time, not by frames: 600 falls to 30 in about 0.75 s, ln(20) / 4.
    speed_ *= static_cast<float>(std::exp(-FRICTION * dt));
}

}  // namespace kv
