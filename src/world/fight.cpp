/*
 * Turns frame times into a level of load. tick smooths the time and picks rise or fall, each of
 * which counts how long its case has lasted and moves the level by one; players and fx must be set
 * from outside before it.
 */
#include "world/fight.h"

#include <algorithm>
#include <utility>

namespace kv {

Fight::Fight(std::optional<int> forced_level) : forced_(forced_level) {}

std::array<float, 3> Fight::fps_thresholds(int frame_cap) {
    // A cap of 20 gives 16, 11 and 18.6; from 30 up the first two stay at 24 and 16.
    const auto cap = static_cast<float>(frame_cap == 0 ? 60 : std::clamp(frame_cap, 10, 60));
    return {std::min(24.0f, 0.8f * cap), std::min(16.0f, 0.55f * cap),
            std::min(30.0f, 0.93f * cap)};
}

bool Fight::tick(float seconds, int frame_cap) {
    constexpr float WARM_UP_S = 10, MAX_FRAME_S = 0.5f, SMOOTH_S = 1;
    constexpr int LOAD_PLAYERS = 8, LOAD_FX = 6;
    if (forced_) {
        const int level = std::clamp(*forced_, 0, MAX_LEVEL);
        return std::exchange(level_, level) != level;
    }

    elapsed_ += seconds;
    if (since_fall_) *since_fall_ += seconds;
    if (elapsed_ < WARM_UP_S || seconds <= 0 || seconds > MAX_FRAME_S) return false;
    frame_s_ = frame_s_ == 0 ? seconds
                             : frame_s_ + (seconds - frame_s_) * std::min(seconds / SMOOTH_S, 1.0f);

    const bool loaded = players >= LOAD_PLAYERS || fx >= LOAD_FX;
    const auto limits = fps_thresholds(frame_cap);
    if (loaded && level_ < MAX_LEVEL && fps() < limits[level_]) return rise(seconds);
    if (level_ > 0 && (fps() > limits[2] || !loaded)) return fall(seconds, loaded);
    // Both counts need an unbroken run, so a frame that fits neither case ends it.
    up_s_ = down_s_ = 0;
    return false;
}

bool Fight::rise(float seconds) {
    // Each rise within 20 seconds of a fall doubles the hold: from 8 to 16, 32, then 64 at most.
    constexpr float AFTER_S = 2, FLAP_WINDOW_S = 20;
    down_s_ = 0;
    up_s_ += seconds;
    if (up_s_ < AFTER_S) return false;
    up_s_ = 0;
    ++level_;
    // Up and down again: the next fall takes longer.
    if (since_fall_ && *since_fall_ < FLAP_WINDOW_S)
        down_hold_ = std::min(down_hold_ * 2, HOLD_MAX_S);
    return true;
}

bool Fight::fall(float seconds, bool loaded) {
    constexpr float UNLOADED_S = 3;
    up_s_ = 0;
    down_s_ += seconds;
    if (down_s_ < (loaded ? down_hold_ : UNLOADED_S)) return false;
    down_s_ = 0;
    --level_;
    since_fall_ = 0;
    if (level_ == 0 && !loaded) down_hold_ = HOLD_BASE_S;
    return true;
}

}  // namespace kv
