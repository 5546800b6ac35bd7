#pragma once

#include <coroutine>
#include <functional>
#include <memory>

#include "engine/base/tree.h"
#include "engine/base/workers.h"

namespace kv {

// Steps of a story told in one function, with waits between them:
//
//     Flow Window::fade_out() {
//         co_await seconds(0.5);
//         hide();
//     }
//
// A flow belongs to the node whose member function it is, or to its first parameter. It runs up to
// its first wait at once. When its owner leaves the tree the flow ends silently, its locals are
// destroyed, and so scope guards give back what it changed. Pass parameters by value; a lambda with
// captures cannot be a flow, since the captures die with the statement. A lambda within a
// `co_await` captures references only: GCC 12 destroys copies twice.
class Flow {
public:
    struct State;
    struct promise_type;

    bool done() const;
    void cancel();

private:
    explicit Flow(std::shared_ptr<State> state) : state_(std::move(state)) {}
    std::shared_ptr<State> state_;
};

// What a flow waits for: `arm` arranges that `resume` is called later. `wait` lives until then or
// until the flow is cancelled, and so owns whatever is arranged.
struct Wait {
    std::function<void(Tree& tree, const Object& wait, Task resume)> arm;
};
struct WaitForAnswer {
    std::function<void(Tree& tree, const Object& wait, std::function<void(bool)> resume)> arm;
};

Wait seconds(double game_seconds);
Wait frames(int count);
Wait frames_drawn(int count);
inline Wait frame_drawn() { return frames_drawn(1); }
Wait finished(Flow flow);
Wait finished(Job job);
// Asked once a frame; false when the limit in real milliseconds passed first.
WaitForAnswer until(std::function<bool()> test, std::int64_t limit_ms);

// The next emission, whatever it carries.
template <class... A>
Wait emitted(Signal<A...>& signal) {
    return {[&signal](Tree&, const Object& wait, Task resume) {
        signal.connect(
            wait, [resume](A...) { resume(); }, Once::yes);
    }};
}

// Kept alive by the flow's own frame.
struct Flow::State final : Ending, std::enable_shared_from_this<Flow::State> {
    Tree* tree = nullptr;
    Ref<Node> owner;
    std::coroutine_handle<> handle;  // null once the flow has ended
    bool running = true;
    bool cancelled = false;

    void resume();
    void cancel() override;
    void destroy();
    // The flow has come to a wait; false when it ends there.
    bool suspend();
};

struct Flow::promise_type {
    std::shared_ptr<State> state = std::make_shared<State>();

    // A template, since GCC 12 converts the object of a member function to no base class here.
    template <class Owner, class... Rest>
    explicit promise_type(Owner& owner, Rest&&...) {
        start(owner);
    }

    Flow get_return_object() {
        state->handle = std::coroutine_handle<promise_type>::from_promise(*this);
        return Flow(state);
    }
    std::suspend_never initial_suspend() noexcept { return {}; }
    auto final_suspend() noexcept {
        struct End {
            bool await_ready() noexcept { return false; }
            void await_suspend(std::coroutine_handle<promise_type> h) noexcept {
                const auto state = h.promise().state;
                state->running = false;
                state->destroy();
            }
            void await_resume() noexcept {}
        };
        return End{};
    }
    void return_void() {}
    void unhandled_exception() { std::terminate(); }

    auto await_transform(Wait wait) {
        struct Awaiter {
            Wait wait;
            Object self;
            bool await_ready() { return false; }
            void await_suspend(std::coroutine_handle<promise_type> h) {
                const auto state = h.promise().state;
                const auto arm = std::move(wait.arm);
                if (!state->suspend()) return;
                arm(*state->tree, self, [state] { state->resume(); });
            }
            void await_resume() {}
        };
        return Awaiter{std::move(wait)};
    }
    auto await_transform(WaitForAnswer wait) {
        struct Awaiter {
            WaitForAnswer wait;
            Object self;
            bool answer = false;
            bool await_ready() { return false; }
            void await_suspend(std::coroutine_handle<promise_type> h) {
                const auto state = h.promise().state;
                const auto arm = std::move(wait.arm);
                if (!state->suspend()) return;
                arm(*state->tree, self, [this, state](bool result) {
                    answer = result;
                    state->resume();
                });
            }
            bool await_resume() { return answer; }
        };
        return Awaiter{std::move(wait)};
    }

private:
    void start(Node& owner);
};

}  // namespace kv
