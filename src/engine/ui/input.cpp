/*
 * Leads events from the platform or from code to controls and listeners, and remembers what they
 * add up to. Each one first updates the pointer state, then passes watchers and hooks, and after
 * that goes to a control and its parents or to the focused control; what nobody takes ends at the
 * unhandled listeners. A press is entered in a map at its start and tied to an owner, who hears
 * the rest of it until it is released, cancelled or taken over. Handlers may change this state
 * while an event is under way, so the loops work on copies or read it afresh.
 */
#include "engine/ui/input.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <ranges>

#include "engine/base/log.h"
#include "engine/ui/ui.h"

namespace kv {
namespace {

using Kind = PointerEvent::Kind;

// Kinds of events without such a field can't be taken and go the whole way.
bool taken(const Event& event) {
    return std::visit(
        [](const auto& e) {
            if constexpr (requires { e.taken; })
                return e.taken;
            else
                return false;
        },
        event);
}

}  // namespace

void Input::push(Event event) {
    auto* e = std::get_if<PointerEvent>(&event);
    // Comes before the hooks, so the state is right even for events they take. A press taken there
    // stays in the map without an owner, and its later moves reach no control.
    if (e) follow(*e);
    watchers.emit(event);
    hooks.emit(event);
    if (taken(event)) {
        // Whoever had the press still has to hear of its end.
        if (e && e->kind == Kind::up) end(e->pointer);
        return;
    }
    if (e) return pointer(event, *e);

    Control* control = focus_.get();
    auto* key = std::get_if<KeyEvent>(&event);
    if (key && key->pressed && !key->repeat) ui_.sight.stirred();
    if (key && control) control->on_key(*key);
    if (auto* text = std::get_if<TextEvent>(&event); text && control) control->on_text(*text);
    const auto* notice = std::get_if<Notice>(&event);
    if (notice && (*notice == Notice::focus_lost || *notice == Notice::paused)) {
        if (!presses_.empty())
            log::print("[multitouch] потеря фокуса: отпускание пальцев {}",
                       std::views::keys(presses_));
        cancel_all();
    }
    if (!taken(event)) unhandled(event);
}

// --- pointer ---

void Input::follow(const PointerEvent& e) {
    if (e.pointer <= PointerEvent::FIRST) position_ = e.screen;
    // A new press replaces whatever was left under the same number.
    if (e.kind == Kind::down) presses_[e.pointer] = {};
    if (is_down(e.pointer)) presses_[e.pointer].last = e;
    if (e.touch || e.cancelled) return;
    // While a button is held there is no resting mouse, so the hovered controls stay as they were
    // until the release.
    if (e.kind == Kind::down) mouse_.reset();
    if (e.kind != Kind::hover && e.kind != Kind::up) return;
    mouse_ = e.screen;
    renew_hover();
}

void Input::pointer(Event& event, PointerEvent& e) {
    if (e.kind == Kind::down || e.pointer == PointerEvent::NONE) {
        Control* hit = e.kind == Kind::hover ? hovered() : ui_.hit(e.screen);
        if (e.kind == Kind::down) {
            const bool meant = ui_.sight.means(e.screen, hit);
            // Returns before the press gets an owner, so its moves and release go unheard too.
            if (!meant && hit && !hit->steers) return;  // nobody hears of it; a swipe may scroll
            own(e.pointer, hit);
            Press& press = presses_[e.pointer];
            press.is_tap = meant;
            press.began_on = hit;
            press.reads = ui_.sight.reads(e.screen);
        }
        // A click into the world takes the keys back from a text field. Fingers move about there
        // while somebody writes.
        if (!hit && e.kind == Kind::down && !e.touch) focus(nullptr);
        if (!hit) return unhandled(event);
        return bubble(*hit, event, e);
    }

    const auto found = presses_.find(e.pointer);
    if (found == presses_.end()) return;
    // A copy, because the entry is erased before anybody hears of the release; is_down() and
    // owner() already answer for a pointer that is up.
    const Press press = found->second;
    if (e.kind == Kind::up) presses_.erase(found);
    if (e.kind == Kind::up) {
        e.cancelled |= !press.is_tap;
        ui_.sight.released(e.screen);
    }
    if (press.is_owned) return press.owner ? bubble(*press.owner, event, e) : unhandled(event);
    // Reached when the press lost its owner, as by cancel_below(), and the control it began on is
    // gone.
    if (e.kind == Kind::up && !e.cancelled && press.reads != 0 && !press.began_on)
        press_renewed(press, e);
}

// The line of a list that was made anew under the finger is pressed in place of the one that is
// gone.
void Input::press_renewed(const Press& press, const PointerEvent& up) {
    const Ref<Control> renewed = ui_.hit(up.screen);
    // Goes by what is read at the point of release, so a different line that has moved there is
    // not pressed.
    if (ui_.sight.reads(up.screen) != press.reads) return;
    for (const Kind kind : {Kind::down, Kind::up}) {
        // Each of the two starts from the release as it came, so a taken press doesn't keep the
        // release from being heard.
        Event event = up;
        auto& e = std::get<PointerEvent>(event);
        e.kind = kind;
        if (renewed) bubble(*renewed, event, e);
    }
}

void Input::bubble(Control& first, Event& event, PointerEvent& e) {
    // Wheel and gestures go on to whoever can use them, but not past a window into the world.
    const bool press = e.kind == Kind::down || e.kind == Kind::move || e.kind == Kind::up;
    const Vec2 screen = e.screen, relative = e.relative;
    bool stopped = false;
    for (Ref<Control> at = first; at && !e.taken && !(press && stopped);) {
        // Parent and catching are read before the control is fed, since its handler may take it
        // out of the tree.
        const Ref<Control> parent = at->parent_control();
        stopped |= at->catches == Catch::stop;
        if (at->catches != Catch::ignore) {
            const Transform2 to_local = at->to_screen().inverse();
            e.local = to_local * screen;
            // A movement is turned and scaled but not shifted, unlike a point.
            e.relative = to_local.direction(relative);
            at->feed(e);
        }
        at = parent;
    }
    // Unhandled listeners get the movement in screen units again, not in those of the last
    // control.
    e.relative = relative;
    if (!e.taken && !stopped) unhandled(event);
}

Control* Input::hovered() const { return hovered_.empty() ? nullptr : hovered_.front().get(); }

void Input::hover(Control* control) {
    if (hovered() == control) return;
    std::vector<Ref<Control>> now;
    for (Control* at = control; at; at = at->parent_control()) {
        if (at->catches != Catch::ignore) now.emplace_back(at);
        if (at->catches == Catch::stop) break;
    }
    // Stored before anybody is told, so that handlers already see the new state. From one button
    // to another in the same panel, the panel is in both lists and hears nothing.
    const auto before = std::exchange(hovered_, now);
    const auto tell = [](const auto& those, const auto& others, bool inside) {
        for (const auto& one : those)
            if (one && std::ranges::find(others, one) == others.end()) one->on_hover(inside);
    };
    tell(before, now, false);
    tell(now, before, true);
}

void Input::renew_hover() {
    if (mouse_) hover(ui_.hit(*mouse_));
}

void Input::change_units(float factor) {
    position_ *= factor;
    if (mouse_) *mouse_ *= factor;
    // The last event is scaled as well, since cancel() makes its release from it. Its movement
    // needs no scaling because it is set to zero there.
    for (auto& [pointer, press] : presses_) press.last.screen *= factor;
}

// --- ownership of pointers ---

Control* Input::owner(int pointer) const {
    const auto found = presses_.find(pointer);
    return found == presses_.end() ? nullptr : found->second.owner.get();
}

bool Input::is_heard(int pointer) const {
    const auto found = presses_.find(pointer);
    return found != presses_.end() && found->second.is_owned && found->second.is_tap;
}

void Input::take_pointer(int pointer, Control& control) {
    if (owner(pointer) == &control) return;
    // Has to come before own(), which would overwrite the old owner before it heard of its
    // release.
    cancel(pointer);
    own(pointer, &control);
}

void Input::own(int pointer, Control* control) {
    Press& press = presses_[pointer];
    press.owner = control;
    press.is_owned = true;
}

void Input::cancel(int pointer) {
    const auto found = presses_.find(pointer);
    // The mark is cleared before the owner hears of it, so a handler that cancels again changes
    // nothing. The entry itself stays: the pointer is still down.
    if (found == presses_.end() || !std::exchange(found->second.is_owned, false)) return;
    const Ref<Control> owner = std::exchange(found->second.owner, nullptr);
    Event event = found->second.last;
    auto& up = std::get<PointerEvent>(event);
    up.kind = Kind::up;
    up.cancelled = true;
    up.relative = {0, 0};
    owner ? bubble(*owner, event, up) : unhandled(event);
}

void Input::end(int pointer) {
    cancel(pointer);
    presses_.erase(pointer);
}

void Input::cancel_below(const Control& control) {
    const auto concerned = [&](const Control* owner) {
        return owner && (owner == &control || owner->is_below(control));
    };
    // Collected first, as the releases run handlers that may change the map.
    std::vector<int> lost;
    for (const auto& [pointer, press] : presses_)
        if (concerned(press.owner.get())) lost.push_back(pointer);
    for (const int pointer : lost) cancel(pointer);
    if (concerned(focused())) focus(nullptr);
    if (concerned(hovered())) hover(nullptr);
}

void Input::cancel_all() {
    while (!presses_.empty()) end(presses_.begin()->first);
    mouse_.reset();
    hover(nullptr);
}

// --- focus, and what is left over ---

void Input::focus(Control* control) {
    const Ref<Control> old = focus_, now = control;
    if (old == now) return;
    focus_ = now;
    if (old) old->on_focus(false);
    // The old control may have moved the focus on in its handler; then this one is not told that
    // it has it.
    if (now && focus_ == now) now->on_focus(true);
    focus_changed.emit();
}

Connection Input::listen_unhandled(const Node& node, std::function<void(Event&)> listener) {
    // A signal for each listener lets unhandled() bring them into an order of its own for each
    // event.
    auto heard = std::make_shared<Signal<Event&>>();
    const Connection connection = heard->connect(node, std::move(listener));
    listeners_.push_back({node, connection, std::move(heard)});
    return connection;
}

void Input::unhandled(Event& event) {
    std::erase_if(listeners_, [](const Listener& l) { return !l.connection.connected(); });
    // Sorted and called as a copy, so listeners may be added during the event. Nodes outside the
    // tree are passed over but stay registered.
    std::vector<Listener> now;
    std::ranges::copy_if(listeners_, std::back_inserter(now),
                         [](const Listener& l) { return l.node->in_tree(); });
    std::ranges::stable_sort(now, [](const Listener& a, const Listener& b) {
        const int above = layer_of(*a.node), below = layer_of(*b.node);
        // Within a layer the node that comes later in the tree goes first.
        return above != below ? above > below : b.node->precedes(*a.node);
    });
    for (const auto& listener : now) {
        if (taken(event)) return;
        listener.heard->emit(event);
    }
}

}  // namespace kv
