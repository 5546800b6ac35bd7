#pragma once

#include <cstdint>

#include "engine/base/object.h"

namespace kv {

class Engine;
class Power;

// Prints every five seconds what a frame costs, and ends the program after the seconds asked for.
class PowerBench : public Object {
public:
    PowerBench(const Power& power, Engine& engine, double seconds);

private:
    void count();
    void print();

    const Power& power_;
    Engine& engine_;
    double seconds_left_;

    struct {
        int frames = 0;
        double seconds = 0, gpu_ms = 0;
        std::int64_t nodes = 0, drawing = 0, all = 0;  // µs of work
        std::int64_t draws = 0;
    } sum_;
};

}  // namespace kv
