/*
 * Runs flows, which are coroutines tied to a node, and builds the waits they pause on. At each
 * wait suspend() either ends the flow or lets the wait be armed with a callback that leads to
 * resume(). `running` tells whether the flow's code is executing, and cancel() then leaves the
 * destruction to the next wait. Longer waits arm themselves again step by step.
 */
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
    // A late callback finds no handle and does nothing. Resuming a coroutine that is not suspended
    // would be undefined.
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
    // Catches a cancel() that came while the flow ran, and an owner that was destroyed or left the
    // tree meanwhile.
    if (cancelled || !owner || !owner->in_tree()) {
        destroy();
        return false;
    }
    return true;
}

void Flow::State::destroy() {
    // The handle is emptied first, since destroying the frame runs the destructors of its locals;
    // if one of them cancels the flow, the second call returns at once.
    const auto frame = std::exchange(handle, nullptr);
    if (!frame) return;
    // The frame holds a reference to this state, perhaps the last one.
    const auto self = shared_from_this();
    tree->forget(owner.id(), *this);
    frame.destroy();
}

Wait seconds(double game_seconds) {
    return {[game_seconds](Tree& tree, const Object& wait, Task resume) {
        tree.schedule().after(wait, game_seconds, resume);
    }};
}

Wait frames(int count) {
    return {[count](Tree& tree, const Object& wait, Task resume) {
        tree.schedule().next_frame(wait, [&tree, &wait, count, resume] {
            // frames(3) arms frames(2), then frames(1), which resumes. A count of zero or less
            // still waits one frame.
            if (count <= 1) return resume();
            frames(count - 1).arm(tree, wait, resume);
        });
    }};
}

Wait frames_drawn(int count) {
    return {[count](Tree& tree, const Object& wait, Task resume) {
        tree.after_draw.connect(
            wait,
            [&tree, &wait, count, resume] {
                if (count <= 1) return resume();
                frames_drawn(count - 1).arm(tree, wait, resume);
            },
            Once::yes);
    }};
}

namespace {

void ask(Tree& tree, const Object& wait, std::function<bool()> test, std::int64_t limit_ms,
         std::int64_t start_ms, std::function<void(bool)> answer) {
    // Asked before the clock, so a test that holds at the limit still wins. One that holds already
    // answers at once, without waiting a frame.
    if (test()) return answer(true);
    if (tree.clock().awake_ms() - start_ms >= limit_ms) return answer(false);
    tree.schedule().next_frame(wait, [&tree, &wait, test, limit_ms, start_ms, answer] {
        ask(tree, wait, test, limit_ms, start_ms, answer);
    });
}

Wait once(std::function<bool()> test) {
    return {[test](Tree& tree, const Object& wait, Task resume) {
        // This limit is never reached in practice, so the answer can only be true and is dropped.
        until(test, INT64_MAX).arm(tree, wait, [resume](bool) { resume(); });
    }};
}

}  // namespace

WaitForAnswer until(std::function<bool()> test, std::int64_t limit_ms) {
    return {[test, limit_ms](Tree& tree, const Object& wait, std::function<void(bool)> answer) {
        ask(tree, wait, test, limit_ms, tree.clock().awake_ms(), answer);
    }};
}

Wait finished(Flow flow) {
    // The copy shares the flow's state and keeps it alive while it is asked. A cancelled flow
    // counts as finished once its frame is gone.
    return once([flow] { return flow.done(); });
}
Wait finished(Job job) {
    return once([job] { return job.done(); });
}

}  // namespace kv
