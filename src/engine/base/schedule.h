#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/object.h"

namespace kv {

using Task = std::function<void()>;

// A running timer; copies name the same one. Letting go of it does not stop it.
class Timer {
public:
    void stop();
    bool running() const { return state_ && state_->running; }

private:
    friend class Schedule;
    struct State {
        bool running = true;
    };
    std::shared_ptr<State> state_;
};

// Calls for later. Each belongs to an owner and is dropped when that is gone by then. A frame moves
// them on by a second at most, however long the game could do nothing.
class Schedule {
public:
    explicit Schedule(Clock& clock) : clock_(clock) {}

    // At the end of this frame, in order of calls. From within such a call: the next round of the
    // same frame. Any thread.
    void defer(const Object& owner, Task task) { defer(owner.id(), std::move(task)); }
    void defer(Id owner, Task task);

    // Before the node updates of the next frame: for "try again" loops, which never end otherwise.
    void next_frame(const Object& owner, Task task);

    // Game seconds; 0, negative or unreadable means the next frame. Equal due times run in order of
    // arming.
    Timer after(const Object& owner, double seconds, Task task);
    // Goes on while the game stands still.
    Timer after_real(const Object& owner, double seconds, Task task);
    // Every so many game seconds, at most once a frame; missed beats are dropped.
    Timer every(const Object& owner, double seconds, Task task);

    // The steps of the frame. The first one settles what the next two run: whatever is asked for
    // after it belongs to a later frame.
    void begin_frame();
    void run_timers();
    void run_next_frame_calls();
    void run_deferred_round();
    bool has_deferred();

private:
    struct Call {
        Id owner;
        Task task;
    };
    struct Armed {
        Id owner;
        Task task;
        double period;  // seconds; 0: once
        std::shared_ptr<Timer::State> state;
    };
    struct Timers {
        std::multimap<double, Armed> waiting, due;  // by due time, then by order of arming
        double now = 0;                             // seconds

        Timer arm(const Object& owner, double seconds, double period, Task task);
        void advance(double seconds);
        void run();
    };

    Clock& clock_;
    std::mutex mutex_;  // guards deferred_
    std::vector<Call> deferred_;
    std::vector<Call> running_;
    std::vector<Call> next_frame_, this_frame_;
    Timers game_timers_, real_timers_;
};

}  // namespace kv
