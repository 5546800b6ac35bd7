/*
 * Adds up what drawn frames cost and prints the averages, until the time asked for is over and the
 * engine is told to quit. count() runs after each draw; print() empties the sums for the next
 * period.
 */
#include "core/power_bench.h"

#include <algorithm>
#include <string_view>

#include "core/power.h"
#include "engine/base/log.h"
#include "engine/engine.h"

namespace kv {

PowerBench::PowerBench(const Power& power, Engine& engine, double seconds)
    : power_(power), engine_(engine), seconds_left_(std::max(seconds, 5.0)) {
    engine.tree.after_draw.connect(*this, &PowerBench::count);
}

void PowerBench::count() {
    constexpr double PERIOD = 5;
    for (const auto& step : engine_.steps()) {
        const std::string_view name = step.name;
        if (name == "updates") sum_.nodes += step.us;
        if (name == "draw") sum_.drawing += step.us;
        // The frame cap is waiting, not work.
        if (name != "frame cap") sum_.all += step.us;
    }
    ++sum_.frames;
    sum_.draws += engine_.gpu->last_counts().draws;
    sum_.gpu_ms += engine_.gpu->last_frame_ms();
    sum_.seconds += engine_.clock.real_dt();
    seconds_left_ -= engine_.clock.real_dt();
    // A rest shorter than a period isn't printed: 12 seconds give lines at about 5 and 10.
    if (sum_.seconds >= PERIOD) print();
    if (seconds_left_ > 0) return;
    log::print("[power] замер окончен");
    engine_.quit();
}

// count() has added a frame and at least PERIOD seconds by now, so neither divisor is 0.
void PowerBench::print() {
    const double frames = sum_.frames;
    const auto ms = [&](std::int64_t us) { return static_cast<double>(us) / 1000 / frames; };
    log::print(
        "[power] {:.1f} кадров/с, кадр {:.2f} мс: узлы {:.2f}, вся работа {:.2f}, "
        "рисование {:.2f}, видеочип {:.2f}, вызовов {:.0f}; {}",
        frames / sum_.seconds, sum_.seconds * 1000 / frames, ms(sum_.nodes), ms(sum_.all),
        ms(sum_.drawing), sum_.gpu_ms / frames, static_cast<double>(sum_.draws) / frames,
        power_.describe());
    sum_ = {};
}

}  // namespace kv
