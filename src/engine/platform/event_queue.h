#pragma once

#include <cstdint>
#include <vector>

#include "engine/platform/events.h"

namespace kv {

// Collects what the system reports between two frames and numbers the pointers: a press takes the
// lowest free number, which is free again in the frame after its release, so that everybody who
// hears of the release still finds it taken.
class EventQueue {
public:
    using Source = std::int64_t;  // the system's id of a finger, or a mouse button:
    static constexpr Source LEFT = -1, RIGHT = -2, MIDDLE = -3;

    void press(Source source, Vec2 at);
    void release(Source source, Vec2 at);
    void move_finger(Source finger, Vec2 at);
    void move_mouse(Vec2 at);  // a hover, or a motion of every button that is held

    // Losing the focus and being paused cancel all pointers first: their releases may never come.
    void push(Notice notice);
    // Not what a shortcut would type: Ctrl+A gives "ф" where Russian is the only layout.
    void push(TextEvent text);
    void push(Event event);

    std::vector<Event> take();  // once a frame

    Mods mods;  // held now

private:
    struct Press {
        Source source;
        int pointer;
        Vec2 at;
        bool lifted = false;
    };

    Press* find(Source source);
    int free_number(Source source) const;
    void move(Press& press, Vec2 at);
    bool merge(const PointerEvent& motion);  // with the last one of its pointer in this frame
    void lift(Press& press, Vec2 at, bool cancelled);
    void lift_all();
    void tell(PointerEvent::Kind kind, const Press& press, Vec2 at, bool cancelled = false);

    std::vector<Press> presses_;
    std::vector<Event> events_;
    Vec2 mouse_{0, 0};
};

}  // namespace kv
