#include "engine/base/flow.h"

#include <utility>

namespace kv {

bool Flow::done() const { return !state_->handle; }
void Flow::cancel() { state_->cancel(); }

void Flow::promise_type::start(Node& owner) {
    state->tree = &owner.tree();
    state->owner = owner;
    state->tree->cancel_with(owner, *state);
}

void Flow::State::resume() {
    if (!handle || running) return;
    const auto self = shared_from_this();  // the flow may end within
    running = true;
    handle.resume();
}

void Flow::State::cancel() {
    cancelled = true;
    if (!running) destroy();  // else at its next wait, not under its own feet
}

bool Flow::State::suspend() {
    running = false;
    if (cancelled || !owner) {
        destroy();
        return false;
    }
    return true;
}

void Flow::State::destroy() {
    const auto self = shared_from_this();
    tree->forget(owner.id(), *this);
    if (const auto frame = std::exchange(handle, nullptr)) frame.destroy();
}

Wait seconds(double game_seconds) {
    return {[game_seconds](Node& owner, Task resume) { owner.after(game_seconds, resume); }};
}

Wait frames(int count) {
    return {[count](Node& owner, Task resume) {
        if (count <= 1) return owner.next_frame(resume);
        owner.next_frame([&owner, count, resume] { frames(count - 1).arm(owner, resume); });
    }};
}

Wait frames_drawn(int count) {
    return {[count](Node& owner, Task resume) {
        owner.tree().after_draw.connect(
            owner,
            [&owner, count, resume] {
                if (count <= 1) return resume();
                frames_drawn(count - 1).arm(owner, resume);
            },
            Once::yes);
    }};
}

Wait finished(Flow flow) {
    return {[flow](Node& owner, Task resume) {
        until([flow] { return flow.done(); }, INT64_MAX).arm(owner, [resume](bool) { resume(); });
    }};
}

Wait finished(Job job) {
    return {[job](Node& owner, Task resume) {
        until([job] { return job.done(); }, INT64_MAX).arm(owner, [resume](bool) { resume(); });
    }};
}

namespace {

void ask(Node& owner, std::function<bool()> test, std::int64_t limit_ms, std::int64_t start_ms,
         std::function<void(bool)> answer) {
    if (test()) return answer(true);
    if (owner.tree().clock().ms() - start_ms >= limit_ms) return answer(false);
    owner.next_frame([&owner, test, limit_ms, start_ms, answer] {
        ask(owner, test, limit_ms, start_ms, answer);
    });
}

}  // namespace

WaitForAnswer until(std::function<bool()> test, std::int64_t limit_ms) {
    return {[test, limit_ms](Node& owner, std::function<void(bool)> answer) {
        ask(owner, test, limit_ms, owner.tree().clock().ms(), answer);
    }};
}

}  // namespace kv
