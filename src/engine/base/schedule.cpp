/*
 * Holds calls until their time and drops those whose owner is gone. begin_frame moves the timers
 * on and sets aside what is due; run_timers and run_next_frame_calls then run just that, so work
 * armed meanwhile waits for a later frame. Deferred calls go in rounds instead, and each round
 * runs what was asked for before it began.
 */
#include "engine/base/schedule.h"

#include <cmath>
#include <utility>

namespace kv {

void Timer::stop() {
    if (state_) state_->running = false;
}

void Schedule::defer(Id owner, Task task) {
    std::lock_guard lock(mutex_);
    deferred_.push_back({owner, std::move(task)});
}

void Schedule::next_frame(const Object& owner, Task task) {
    next_frame_.push_back({owner.id(), std::move(task)});
}

Timer Schedule::after(const Object& owner, double seconds, Task task) {
    return game_timers_.arm(owner, seconds, 0, std::move(task));
}

Timer Schedule::after_real(const Object& owner, double seconds, Task task) {
    return real_timers_.arm(owner, seconds, 0, std::move(task));
}

Timer Schedule::every(const Object& owner, double seconds, Task task) {
    constexpr double SHORTEST = 0.001;  // also for NaN
    const double period = seconds > SHORTEST ? seconds : SHORTEST;
    return game_timers_.arm(owner, period, period, std::move(task));
}

void Schedule::begin_frame() {
    game_timers_.advance(clock_.awake_dt() * clock_.time_scale);
    real_timers_.advance(clock_.awake_dt());
    // this_frame_ must be empty here, as run_next_frame_calls leaves it; otherwise its old calls
    // would go back into next_frame_.
    this_frame_.swap(next_frame_);
}

void Schedule::run_timers() {
    game_timers_.run();
    real_timers_.run();
}

void Schedule::run_next_frame_calls() {
    for (auto& call : this_frame_)
        if (Object::find(call.owner)) call.task();
    this_frame_.clear();
}

Timer Schedule::Timers::arm(const Object& owner, double seconds, double period, Task task) {
    Timer timer;
    timer.state_ = std::make_shared<Timer::State>();
    const double wait = seconds > 0 ? seconds : 0;  // also for NaN
    waiting.emplace(now + wait, Armed{owner.id(), std::move(task), period, timer.state_});
    return timer;
}

void Schedule::Timers::advance(double seconds) {
    now += seconds;
    while (!waiting.empty() && waiting.begin()->first <= now)
        due.insert(due.end(), waiting.extract(waiting.begin()));
}

void Schedule::Timers::run() {
    for (auto& [at, armed] : std::exchange(due, {})) {
        if (!armed.state->running || !Object::find(armed.owner)) {
            armed.state->running = false;
            continue;
        }
        // Set before the call, so the task already sees its one-time timer as no longer running.
        if (armed.period <= 0) armed.state->running = false;
        armed.task();
        if (!armed.state->running) continue;
        // Finds the first beat after now on the timer's own grid: due at 1.0 with a period of 0.5
        // and now at 2.2, three beats on is 2.5, and 1.5 and 2.0 are dropped.
        const double beats = std::floor((now - at) / armed.period) + 1;
        waiting.emplace(at + beats * armed.period, std::move(armed));
    }
}

bool Schedule::has_deferred() {
    std::lock_guard lock(mutex_);
    return !deferred_.empty();
}

void Schedule::run_deferred_round() {
    {
        // The lock covers only the swap: a task that calls defer while it runs would otherwise
        // lock the same mutex again.
        std::lock_guard lock(mutex_);
        running_.swap(deferred_);
    }
    for (auto& call : running_)
        if (Object::find(call.owner)) call.task();
    running_.clear();
}

}  // namespace kv
