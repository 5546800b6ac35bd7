/*
 * Runs timed changes of values. A Tween and the list in Tweens share one State, so a running tween
 * outlives the handle that started it. Each update adds the time, calls the steps that are due
 * and, when all tracks have ended, the closing task.
 */
#include "engine/ui/tween.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/base/tree.h"

namespace kv {
namespace {

float curved(Curve curve, float t) {
    switch (curve) {
        case Curve::linear:
            return t;
        case Curve::quad_in:
            return t * t;
        case Curve::quad_out:
            return t * (2 - t);
        case Curve::cubic_out:
            return 1 - (1 - t) * (1 - t) * (1 - t);
        case Curve::sine:
            return (1 - std::cos(t * std::numbers::pi_v<float>)) / 2;
    }
    return t;
}

}  // namespace

Tween::Tween(Node& node) : state_(std::make_shared<State>()) {
    state_->node = node;
    node.service<Tweens>().running_.push_back(state_);
}

Tween& Tween::run(const Pace& pace, std::function<void(float)> step) {
    state_->tracks.push_back({pace, std::move(step)});
    return *this;
}

Tween& Tween::then(Task task) {
    state_->end = std::move(task);
    return *this;
}

void Tween::stop() {
    if (state_) state_->running = false;
}

void Tweens::update(double dt) {
    // What starts during this waits for the next frame.
    const auto now = running_;
    for (const auto& tween : now) update(*tween, dt);
    std::erase_if(running_, [](const auto& tween) { return !tween->running; });
}

void Tweens::update(Tween::State& tween, double dt) {
    tween.time += dt;
    bool ended = true;
    for (std::size_t i = 0; i < tween.tracks.size(); ++i) {
        // A step may end anything, this tween and its node included.
        if (!tween.node) tween.running = false;
        if (!tween.running) return;
        // This reference stays good if the step adds a track, because push_back on a deque moves
        // no elements.
        auto& [pace, step] = tween.tracks[i];
        const double time = tween.time - pace.delay;
        ended &= time >= pace.seconds;
        if (time < 0 || !step) continue;
        // With a delay of 0.2 and 0.4 seconds, time 0.3 gives 0.1 / 0.4 = 0.25, which quad_out
        // turns into 0.4375. A length of 0 goes straight to 1 and is never divided by.
        const float share = time >= pace.seconds ? 1 : static_cast<float>(time / pace.seconds);
        step(curved(pace.curve, share));
        if (share == 1) step = nullptr;
    }
    if (!tween.node) tween.running = false;
    // Marked as over before the task is called, so running() is already false inside it.
    if (!ended || !std::exchange(tween.running, false)) return;
    if (tween.end) tween.end();
}

}  // namespace kv
