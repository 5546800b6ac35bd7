/*
 * Turns what fingers and mouse do into events that wait in `events_` until `take` hands them out.
 * `presses_` remembers the pointers: a release only marks its press as lifted, and `take` removes
 * it, which frees its number. Pointer events go through `push(Event)`, where motions are merged.
 */
#include "engine/platform/event_queue.h"

#include <algorithm>
#include <ranges>
#include <string>
#include <utility>

#include "engine/base/log.h"

namespace kv {

void EventQueue::press(Source source, Vec2 at) {
    // A second press without a release between them changes nothing.
    if (Press* known = find(source)) {
        // Pressed again within the frame of its release: the same pointer goes on.
        if (!std::exchange(known->lifted, false)) return;
        // Set before `tell`, so that the `down` reports no motion.
        known->at = at;
    } else {
        presses_.push_back({source, free_number(source), at});
    }
    tell(PointerEvent::Kind::down, *find(source), at);
}

void EventQueue::release(Source source, Vec2 at) {
    if (Press* press = find(source)) lift(*press, at, false);
}

void EventQueue::move_finger(Source finger, Vec2 at) {
    if (Press* press = find(finger)) move(*press, at);
}

void EventQueue::move_mouse(Vec2 at) {
    const Vec2 last = std::exchange(mouse_, at);
    bool held = false;
    for (Press& press : presses_) {
        // Sources from 0 up are fingers, which the mouse doesn't move. With two buttons held, each
        // pointer gets its own motion; with none, a single hover is sent.
        if (press.source >= 0 || press.lifted) continue;
        move(press, at);
        held = true;
    }
    if (!held) push(PointerEvent{.screen = at, .relative = at - last, .mods = mods});
}

void EventQueue::push(Notice notice) {
    // Comes first, so that the releases stand before the notice in the queue.
    if (notice == Notice::focus_lost || notice == Notice::paused) lift_all();
    events_.emplace_back(notice);
}

void EventQueue::lift_all() {
    std::string fingers;
    for (Press& press : presses_) {
        if (press.source >= 0 && !press.lifted) fingers += " " + std::to_string(press.pointer);
        // No position comes with a cancellation, so the last known one is used.
        lift(press, press.at, true);
    }
    if (!fingers.empty()) log::print("[multitouch] потеря фокуса: отпускание пальцев{}", fingers);
}

void EventQueue::push(TextEvent text) {
    const bool shortcut = (mods.ctrl && !mods.alt) || mods.meta;  // AltGr may be Ctrl and Alt
    if (text.composing || !shortcut) events_.emplace_back(std::move(text));
}

void EventQueue::push(Event event) {
    const auto* motion = std::get_if<PointerEvent>(&event);
    if (!motion || !merge(*motion)) events_.push_back(std::move(event));
}

// Motions of 2 and 3 to the right become one of 5, with the position and modifiers of the later.
bool EventQueue::merge(const PointerEvent& motion) {
    const auto moves = [](const PointerEvent& e) {
        return e.kind == PointerEvent::Kind::move || e.kind == PointerEvent::Kind::hover;
    };
    if (!moves(motion)) return false;
    for (Event& event : std::views::reverse(events_)) {
        auto* last = std::get_if<PointerEvent>(&event);
        // Anything but a motion ends the search, so no motion is moved ahead of a press, release
        // or key that came before it. Motions of other pointers are passed over.
        if (!last || !moves(*last)) return false;
        if (last->pointer != motion.pointer) continue;
        const Vec2 before = last->relative;
        *last = motion;
        last->relative += before;
        return true;
    }
    return false;
}

std::vector<Event> EventQueue::take() {
    // Until here a lifted press keeps its number, and a new press in the same frame can't take it.
    std::erase_if(presses_, [](const Press& press) { return press.lifted; });
    return std::exchange(events_, {});
}

EventQueue::Press* EventQueue::find(Source source) {
    const auto found = std::ranges::find(presses_, source, &Press::source);
    return found == presses_.end() ? nullptr : &*found;
}

int EventQueue::free_number(Source source) const {
    if (source == RIGHT) return PointerEvent::RIGHT;
    if (source == MIDDLE) return PointerEvent::MIDDLE;
    // With 0 and 2 taken, the next press gets 1. The left button draws from the same numbers as
    // the fingers.
    int number = PointerEvent::FIRST;
    while (std::ranges::find(presses_, number, &Press::pointer) != presses_.end()) ++number;
    return number;
}

void EventQueue::move(Press& press, Vec2 at) {
    if (press.lifted) return;
    // `tell` measures from `press.at`, so the old position must still be there: from x = 10 to 14
    // it reports 4.
    tell(PointerEvent::Kind::move, press, at);
    press.at = at;
}

void EventQueue::lift(Press& press, Vec2 at, bool cancelled) {
    // A release that follows a cancellation in the same frame finds the mark and sends no second
    // `up`.
    if (std::exchange(press.lifted, true)) return;
    tell(PointerEvent::Kind::up, press, at, cancelled);
}

void EventQueue::tell(PointerEvent::Kind kind, const Press& press, Vec2 at, bool cancelled) {
    push(PointerEvent{.kind = kind,
                      .pointer = press.pointer,
                      .touch = press.source >= 0,
                      .cancelled = cancelled,
                      .screen = at,
                      .relative = at - press.at,
                      .mods = mods});
}

}  // namespace kv
