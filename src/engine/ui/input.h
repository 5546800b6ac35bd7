#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/node.h"
#include "engine/platform/events.h"

namespace kv {

class Control;
class Ui;

// Brings pointer and keys to those who want them. Whoever marks an event as taken ends its road:
//
//   watchers   see everything and take nothing
//   hooks      may take an event before any control
//   controls   the one under the pointer, then its parents; keys go to the focused one
//   unhandled  nodes that asked for the rest, the front-most first; they may change the event
//
// Who was under a press gets all moves and the release of that pointer, wherever it goes. When a
// list is made anew meanwhile, the same line of it is pressed in the end.
class Input : public Object {
public:
    explicit Input(Ui& ui) : ui_(ui) {}

    Signal<const Event&> watchers;
    Signal<Event&> hooks;
    // Ends with the node, or when the connection is cut.
    Connection listen_unhandled(const Node& node, std::function<void(Event&)> listener);

    // Sends an event the whole way, be it real or made up. Points are in interface units.
    void push(Event event);

    void focus(Control* control);
    Control* focused() const { return focus_.get(); }
    Signal<> focus_changed;

    // What the events so far add up to.
    Control* hovered() const;  // by the mouse
    Vec2 pointer_position() const { return position_; }
    bool is_down(int pointer) const { return presses_.contains(pointer); }
    Control* owner(int pointer) const;  // null as well once that has lost it
    bool is_heard(int pointer) const;   // by its owner or the world; false: no tap was meant

    // The pointer belongs to this control from now on; the old owner gets a cancelled release.
    void take_pointer(int pointer, Control& control);
    // A control can no longer hold pointers and focus, nor can those below it: cancelled releases.
    void cancel_below(const Control& control);
    void cancel_all();

private:
    friend class Ui;

    struct Press {
        PointerEvent last;      // of its events
        Ref<Control> owner;     // null: outside all controls
        bool is_owned = false;  // else nobody hears the rest of it
        bool is_tap = true;     // else it only steers: its release counts as cancelled
        Ref<Control> began_on;
        std::size_t reads = 0;  // that one, see `Sight`; 0: it was none
    };
    struct Listener {
        Ref<const Node> node;
        Connection connection;
        std::shared_ptr<Signal<Event&>> heard;
    };

    void follow(const PointerEvent& e);
    void pointer(Event& event, PointerEvent& e);
    void bubble(Control& first, Event& event, PointerEvent& e);
    void unhandled(Event& event);
    void hover(Control* control);
    void renew_hover();  // something may lie elsewhere below a resting mouse
    void change_units(float factor);
    void press_renewed(const Press& press, const PointerEvent& up);
    void own(int pointer, Control* control);
    void cancel(int pointer);  // its owner hears of a release
    void end(int pointer);     // nobody has heard of the real one

    Ui& ui_;
    std::map<int, Press> presses_;  // of the pointers that are down
    Vec2 position_{0, 0};
    std::optional<Vec2> mouse_;  // while no button is held
    Ref<Control> focus_;
    std::vector<Ref<Control>> hovered_;  // then the parents to whom it passes things on
    std::vector<Listener> listeners_;
};

}  // namespace kv
