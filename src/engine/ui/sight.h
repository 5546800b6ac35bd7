#pragma once

#include <cstdint>
#include <deque>
#include <string_view>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/geometry.h"
#include "engine/base/object.h"

namespace kv {

class Control;

// What the player has seen lately, and so which presses he can have meant. People tap twice, and
// tap on while something changes: a press counts only for what has lain at its place for 0.3 s, or
// what he has called up himself and goes for.
class Sight {
public:
    explicit Sight(const Clock& clock) : clock_(clock) {}

    // Each drawn frame shows its controls, the front-most last.
    void begin_frame();
    void show(const Control& control, const Rect& whole, const Rect& seen);
    void end_frame();

    // The pointer comes down on this control, null: outside all.
    bool means(Vec2 at, const Control* hit);
    std::size_t reads(Vec2 at) const;  // by which what lies there is known again; 0: nothing
    void released(Vec2 at);            // where a press that counted has ended without moving
    // By a key or by scrolling he has changed himself what he sees.
    void stirred() { stirred_ms_ = clock_.ms(); }
    void scrolled(const Control& area) { scrolled_ = {clock_.ms(), {}, 0, window_of(area)}; }

    // By which something is known again: numbers may change meanwhile.
    static std::size_t words(std::string_view text);

private:
    struct Shown {
        Id control, holder;  // holder: what is pressed with it; 0: nothing
        Id window;           // the outermost panel around it; 0: it lies in the world
        std::size_t reads;
        bool touched;      // else it only says something
        Rect whole, seen;  // seen: with its touch area, without what is cut off
        friend bool operator==(const Shown&, const Shown&) = default;
    };
    struct Frame {
        std::int64_t first_ms, last_ms;  // as long as nothing changed
        std::vector<Shown> shown;
    };
    struct Press {
        std::int64_t ms = 0;
        Vec2 at{0, 0};
        Id control = 0, window = 0;
    };

    static Id window_of(const Control& control);
    const Frame& seen_at(std::int64_t ms) const;     // the latest by then
    const Frame& seen_since(std::int64_t ms) const;  // the first that is not older
    static const Shown* touched(const Frame& frame, Vec2 at);
    static std::size_t reading(const Frame& frame, const Shown* touched);

    const Clock& clock_;
    std::deque<Frame> frames_;
    Press scrolled_;
    Press last_, other_;  // that counted; `other_`: the last one elsewhere
    std::int64_t stirred_ms_ = 0;
};

}  // namespace kv
