/*
 * Turns the events of one finger into a vector no longer than 1 and draws the ring and knob from
 * it. While nobody holds the stick, hear() makes the next finger that comes down the holder;
 * follow() works out value_ at each of its moves, and let_go() resets the state and emits
 * released. While centre_ is empty, the middle of the control's area is used.
 */
#include "hud/stick.h"

#include <glm/geometric.hpp>

#include "engine/base/tree.h"
#include "kit/palette.h"
#include "kit/ui_style.h"

namespace kv {

Stick::Stick() {
    set_min_size(Vec2(EDGE));
    catches = Catch::stop;
    steers = true;
}

void Stick::set_kind(Kind kind) {
    kind_ = kind;
    redraw();
}

void Stick::hear(PointerEvent& event, bool comes_to_finger) {
    using Kind = PointerEvent::Kind;
    if (!event.presses()) return;
    event.taken = true;
    const Vec2 finger = to_local(event.screen);
    if (event.kind == Kind::down && holder_ == NOBODY) {
        holder_ = event.pointer;
        if (comes_to_finger) centre_ = finger;
        follow(finger);
    }
    if (event.pointer != holder_) return;
    if (event.kind == Kind::move) follow(finger);
    if (event.kind == Kind::up) let_go();
}

void Stick::let_go() {
    if (holder_ == NOBODY) return;
    // All is reset before released goes out, so a listener already reads a stick at rest.
    holder_ = NOBODY;
    value_ = {0, 0};
    centre_.reset();
    redraw();
    released.emit();
}

void Stick::follow(Vec2 finger) {
    Vec2 way = (finger - centre_.value_or(area().centre())) / RADIUS;
    if (const float length = glm::length(way); length > 1) {
        way /= length;
        // A finger 100 to the right of the centre gives 100 / 72 = 1.39; way is cut to (1, 0) and
        // the ring moves 28 to the right, which leaves the finger on its rim.
        if (kind_ == Kind::dynamic && centre_) centre_ = finger - way * RADIUS;
    }
    value_ = way;
    redraw();
}

void Stick::draw(Canvas& canvas) {
    constexpr float KNOB = 30;
    const Vec2 centre = centre_.value_or(area().centre());
    const Colour gold = service<UiStyle>().look().adapted_text(GOLD);
    const bool held = holder_ != NOBODY;
    if (kind_ != Kind::fixed && !held) {  // a hint is enough where any place will do
        canvas.ring(centre, RADIUS, gold.with_alpha(0.22f), 2);
        canvas.disc(centre, KNOB, gold.with_alpha(0.18f));
        return;
    }
    canvas.disc(centre, RADIUS, BLACK.with_alpha(held ? 0.32f : 0.22f));
    canvas.ring(centre, RADIUS, gold.with_alpha(held ? 0.55f : 0.35f), 2);
    canvas.ring(centre, RADIUS / 2, gold.with_alpha(0.15f));
    const Vec2 knob = centre + value_ * RADIUS;
    canvas.disc(knob, KNOB, gold.with_alpha(held ? 0.55f : 0.35f));
    canvas.ring(knob, KNOB, gold.with_alpha(held ? 0.8f : 0.5f), 2);
}

}  // namespace kv
