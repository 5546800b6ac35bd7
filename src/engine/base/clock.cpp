/*
 * Supplies a monotonic time, the calendar time and the figures of each frame. After `hold`, `us`
 * and `unix_time` both follow the held values, and `advance` moves them together. `begin_frame`
 * belongs once in each frame, as it measures from its last call.
 */
#include "engine/base/clock.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>
#include <thread>

namespace kv {

std::int64_t Clock::system_us() const {
    using namespace std::chrono;
    return duration_cast<microseconds>(steady_clock::now().time_since_epoch()).count();
}

std::int64_t Clock::us() const {
    return START_MS * 1000 + (held_ ? held_us_.load() : system_us() - born_us_);
}

double Clock::unix_time() const {
    if (held_) return held_unix_ + static_cast<double>(held_us_) / 1e6;
    using namespace std::chrono;
    return duration<double>(system_clock::now().time_since_epoch()).count();
}

// `floor` matters before 1970: -0.5 belongs to second -1, while a plain cast would give 0.
CalendarTime Clock::local(double unix_seconds) {
    const auto seconds = static_cast<std::time_t>(std::floor(unix_seconds));
    std::tm t{};
    localtime_r(&seconds, &t);
    return {t.tm_year + 1900, t.tm_mon + 1, t.tm_mday, t.tm_wday,
            t.tm_hour,        t.tm_min,     t.tm_sec,  static_cast<int>(t.tm_gmtoff / 60)};
}

std::string Clock::time_of_day() const {
    const CalendarTime now = local(unix_time());
    return fmt::format("{:02}:{:02}:{:02}", now.hour, now.minute, now.second);
}

void Clock::begin_frame() {
    const auto now = us();
    real_dt_ = static_cast<double>(now - frame_start_us_) / 1e6;
    dt_ = real_dt_ * time_scale;
    // After 5 seconds away `real_dt_` is 5 but `awake_dt_` is 1.
    const auto awake = std::min<std::int64_t>(now - frame_start_us_, 1'000'000);
    awake_dt_ = static_cast<double>(awake) / 1e6;
    awake_us_ += awake;
    frame_start_us_ = now;
    ++frame_;

    ++frames_this_second_;
    // `second_start_us_` is 0 at first, so the first frame closes a second at once with a count of
    // 1.
    if (now - second_start_us_ >= 1'000'000) {
        frames_last_second_ = frames_this_second_;
        frames_this_second_ = 0;
        second_start_us_ = now;
    }
}

void Clock::set_frame_cap(int frames) {
    frame_cap_ = frames <= 0 ? 0 : std::clamp(frames, 10, 120);
}

// Counted from when this frame was due, so that late awakenings do not add up.
void Clock::wait_for_next_frame() {
    if (held_ || frame_cap_ == 0) return;
    const auto now = us();
    // At 60 frames the step is 16,666 microseconds. After a delay of more than one step `max`
    // starts again from now, so no burst of frames without sleep follows.
    next_frame_us_ = std::max(now, next_frame_us_ + 1'000'000 / frame_cap_);
    std::this_thread::sleep_for(std::chrono::microseconds(next_frame_us_ - now));
}

void Clock::hold() {
    // Read before `held_` is set, or `unix_time` would already answer with the held values.
    held_unix_ = unix_time();
    held_us_ = 0;
    held_ = true;
}

void Clock::advance(double milliseconds) { held_us_ += std::llround(milliseconds * 1000); }

}  // namespace kv
