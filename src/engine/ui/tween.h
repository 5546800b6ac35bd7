#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <vector>

#include "engine/base/node.h"

namespace kv {

enum class Curve : std::uint8_t { linear, quad_in, quad_out, cubic_out, sine };

// How one change runs, in game seconds.
struct Pace {
    double seconds;
    Curve curve = Curve::quad_out;
    double delay = 0;
};

// Changes values over time, all of them at once. Ends silently with its node.
//
//     Tween(panel)
//         .to(panel.tint.a, 0, {0.3})
//         .to(panel.shift, {0, -20}, {0.3, Curve::cubic_out})
//         .then([&panel] { panel.free(); });
class Tween {
public:
    Tween() = default;
    explicit Tween(Node& node);

    // The value belongs to the node.
    template <class T>
    Tween& to(T& value, std::type_identity_t<T> end, const Pace& pace) {
        return run(pace, [&value, end, start = std::optional<T>()](float share) mutable {
            if (!start) start = value;
            value = share < 1 ? mixed(*start, end, share) : end;
        });
    }
    Tween& run(const Pace& pace, std::function<void(float)> step);  // gets 0 to 1
    Tween& then(Task task);                                         // once all have ended

    void stop();  // where it is, and nothing comes after it
    bool running() const { return state_ && state_->running; }

private:
    friend class Tweens;

    struct Track {
        Pace pace;
        std::function<void(float)> step;
    };
    struct State {
        Ref<Node> node;
        std::deque<Track> tracks;  // a step may add one
        Task end;
        double time = 0;
        bool running = true;
    };

    template <class T>
    static T mixed(const T& start, const T& end, float share) {
        if constexpr (requires { start.mixed(end, share); })
            return start.mixed(end, share);
        else
            return start + (end - start) * share;
    }

    std::shared_ptr<State> state_;
};

// Moves all tweens on, once a frame.
class Tweens {
public:
    void update(double dt);

private:
    friend class Tween;
    void update(Tween::State& tween, double dt);

    std::vector<std::shared_ptr<Tween::State>> running_;
};

}  // namespace kv
