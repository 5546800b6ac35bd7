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
    return arm(game_timers_, game_now_, owner, seconds, 0, std::move(task));
}

Timer Schedule::after_real(const Object& owner, double seconds, Task task) {
    return arm(real_timers_, real_now_, owner, seconds, 0, std::move(task));
}

Timer Schedule::every(const Object& owner, double seconds, Task task) {
    return arm(game_timers_, game_now_, owner, seconds, seconds, std::move(task));
}

Timer Schedule::arm(Timers& timers, double now, const Object& owner, double seconds, double period,
                    Task task) {
    Timer timer;
    timer.state_ = std::make_shared<Timer::State>();
    const double wait = seconds > 0 ? seconds : 0;  // also for NaN
    timers.emplace(now + wait, Armed{owner.id(), std::move(task), period, timer.state_});
    return timer;
}

void Schedule::run_timers() {
    game_now_ += clock_.dt();
    real_now_ += clock_.real_dt();
    run_due(game_timers_, game_now_);
    run_due(real_timers_, real_now_);
}

void Schedule::run_due(Timers& timers, double now) {
    // What a timer arms waits for the next frame, even with no time to wait.
    Timers due;
    while (!timers.empty() && timers.begin()->first <= now)
        due.insert(due.end(), timers.extract(timers.begin()));
    for (auto& [at, armed] : due) {
        if (!armed.state->running || !Object::find(armed.owner)) {
            armed.state->running = false;
            continue;
        }
        if (armed.period <= 0) armed.state->running = false;
        armed.task();
        if (!armed.state->running) continue;
        const double beats = std::floor((now - at) / armed.period) + 1;
        timers.emplace(at + beats * armed.period, std::move(armed));
    }
}

void Schedule::run_next_frame_calls() {
    if (next_frame_.empty()) return;
    for (auto& call : std::exchange(next_frame_, {}))
        if (Object::find(call.owner)) call.task();
}

bool Schedule::run_deferred_round() {
    {
        std::lock_guard lock(mutex_);
        if (deferred_.empty()) return false;
        running_.swap(deferred_);
    }
    for (auto& call : running_)
        if (Object::find(call.owner)) call.task();
    running_.clear();
    return true;
}

}  // namespace kv
