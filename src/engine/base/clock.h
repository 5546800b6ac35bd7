#pragma once

#include <atomic>
#include <cstdint>
#include <string>

namespace kv {

struct CalendarTime {
    int year, month, day;  // month and day from 1
    int weekday;           // 0 is Sunday
    int hour, minute, second;
    int offset_minutes;  // east of UTC, by the rules of that date
};

// Nobody else asks the system for the time, so a test can set it.
class Clock {
public:
    // Monotonic, any thread. Starts at one day, so that a stored 0 always means "long ago".
    std::int64_t ms() const { return us() / 1000; }
    std::int64_t us() const;
    std::int64_t uptime_ms() const { return ms() - START_MS; }

    double unix_time() const;
    static CalendarTime local(double unix_seconds);
    std::string time_of_day() const;  // as "08:05:59"

    // The current frame. The number may be read from any thread.
    std::int64_t frame() const { return frame_; }
    double dt() const { return dt_; }            // game seconds: real ones times the time scale
    double real_dt() const { return real_dt_; }  // seconds
    int frames_last_second() const { return frames_last_second_; }

    // The time in which the game could act: a frame adds a second at most. How long an answer has
    // been awaited is counted so, for it may have come while a phone had put the game away or a
    // disk stopped it, and is read later in this frame. What the server counts goes by `ms`.
    std::int64_t awake_ms() const { return awake_us_ / 1000; }
    double awake_dt() const { return awake_dt_; }  // seconds

    double time_scale = 1;  // 0 and up; 0 is the only standstill of the game

    void begin_frame();

    // The most frames a second: 10 to 120, or 0 for as many as there can be.
    int frame_cap() const { return frame_cap_; }
    void set_frame_cap(int frames);
    void wait_for_next_frame();  // asleep

    // For tests: stops following the system; from then on only `advance` moves the time.
    void hold();
    void advance(double milliseconds);

    static constexpr std::int64_t START_MS = 86'400'000;

private:
    std::int64_t system_us() const;

    const std::int64_t born_us_ = system_us();
    std::atomic<bool> held_ = false;
    std::atomic<std::int64_t> held_us_ = 0;
    double held_unix_ = 0;

    std::atomic<std::int64_t> frame_ = 0;
    std::int64_t frame_start_us_ = START_MS * 1000;
    double dt_ = 0, real_dt_ = 0, awake_dt_ = 0;
    std::int64_t awake_us_ = START_MS * 1000;
    std::int64_t second_start_us_ = 0;
    int frames_this_second_ = 0, frames_last_second_ = 0;
    int frame_cap_ = 60;
    std::int64_t next_frame_us_ = 0;  // not before
};

}  // namespace kv
