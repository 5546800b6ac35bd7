#pragma once

#include <vector>

#include "effects/effects.h"

namespace kv {

// Effects on a straight way that ends after a given time, wherever its end has moved.
class Flights {
public:
    explicit Flights(Effects& effects) : effects_(effects) {}

    struct Way {
        Vec3 from, to;
        Ref<Actor> follow;  // whom its end follows
        float seconds = 1;
        Task on_arrive;
    };
    void start(const FxPlay& play, Way way);  // what can't be shown now has arrived at once
    void step(float dt);

private:
    struct Flight {
        Ref<Fx> fx;
        Way way;
        float elapsed = 0;
    };

    Effects& effects_;
    std::vector<Flight> flights_;
};

}  // namespace kv
