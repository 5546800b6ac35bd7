#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/ordered_map.h"
#include "engine/base/signal.h"

namespace kv {

class Config;
class Engine;
class Platform;
enum class Notice;

// Measures frames. Phones always count their freezes. Profiling, switched on by the test hook or by
// a file "frameprof" in the player's folder, tells what a slow frame spent its time on.
class FrameProf : public Object {
public:
    FrameProf(const Config& config, const Platform& platform, Engine& engine);

    bool on() const { return on_; }  // profiling

    // Charges the time until its end to a part of the frame:
    //     const FrameProf::Section timing(service<FrameProf>(), "sound");
    class Section {
    public:
        Section(FrameProf& prof, const char* label)
            : prof_(prof), label_(label), start_us_(prof.now_us()) {}
        ~Section() { prof_.add(label_, prof_.now_us() - start_us_); }
        Section(const Section&) = delete;
        Section& operator=(const Section&) = delete;

    private:
        FrameProf& prof_;
        const char* label_;
        const std::int64_t start_us_;
    };
    void add(std::string_view label, std::int64_t us);  // when profiling

    void mark_event(std::string what);  // may explain the next freeze

    struct Minute {
        int frames = 0;
        int n100 = 0, n300 = 0;  // of so many milliseconds or more
        int ms = 0;              // the worst one
        std::string cause;
    };
    // Begins a new one. A line for the device report, "" when nothing was counted.
    std::string minute_summary();
    const Minute& minute() const { return minute_; }  // the last whole one

private:
    struct Spent {
        std::int64_t us = 0;
        int times = 0;
    };
    using Sections = OrderedMap<std::string, Spent>;

    std::int64_t now_us() const;
    void begin_frame();
    void count(double ms, int programs);
    void profile(double ms, int programs);
    static std::vector<std::pair<std::string, Spent>> heaviest_first(const Sections& sections);
    std::vector<std::string> heavy_sections() const;
    std::string event_before(double ms) const;
    void print_summary();
    void take(Notice notice);

    Engine& engine_;
    const bool on_, totals_wanted_;

    std::int64_t frame_start_us_ = 0;  // 0: the next frame only starts the measurement
    int programs_ = 0;                 // of the graphics card, built so far
    std::int64_t drawing_since_us_ = 0;
    Sections sections_;  // of this frame

    std::vector<double> frames_ms_;  // since the last summary
    double period_ms_ = 0;
    Sections totals_;

    Minute counted_, minute_;
    std::string event_;
    std::int64_t event_us_ = 0;
};

}  // namespace kv
