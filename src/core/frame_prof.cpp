/*
 * Measures the time between two frame starts and keeps what made the slow ones slow. At a frame
 * start begin_frame closes the frame before: count tallies it for the current minute, and with
 * profiling on profile sets it against the sections charged through add, logs it if slow and sums
 * up about every ten seconds. Without profiling the worst frame is explained by new shaders and
 * the last marked event instead. minute_summary closes the minute, which minute() then holds until
 * the next one closes.
 */
#include "core/frame_prof.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>
#include <utility>

#include "core/config.h"
#include "core/platform.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/engine.h"

namespace kv {
namespace {

// Freezes count from exactly these values up, so a frame of 300 ms is in both n100 and n300.
constexpr double SLOW_MS = 25, FREEZE_MS = 100, LONG_FREEZE_MS = 300;

double ms_of(std::int64_t us) { return static_cast<double>(us) / 1000; }

std::string joined(const std::vector<std::string>& texts, const char* otherwise) {
    return texts.empty() ? otherwise : fmt::format("{}", fmt::join(texts, ", "));
}

// With 3 programs and the label "шейдеры" this appends ", шейдеры +3"; with none the cause stays
// bare.
std::string with_shaders(const std::string& cause, const char* label, int programs) {
    return programs > 0 ? fmt::format("{}, {} +{}", cause, label, programs) : cause;
}

}  // namespace

// Off the phones and without profiling nothing is connected, so no frame is counted and
// minute_summary stays "". The hook's value "2" also turns on the totals per section; other
// non-empty values profile without them.
FrameProf::FrameProf(const Config& config, const Platform& platform, Engine& engine)
    : engine_(engine),
      on_(!config.hook("TYV_FRAME_PROF").empty() || engine.files.exists("user:/frameprof")),
      totals_wanted_(config.hook("TYV_FRAME_PROF") == "2") {
    if (!on_ && !platform.is_mobile()) return;
    engine.tree.frame_start.connect(*this, &FrameProf::begin_frame);
    engine.window->notice.connect(*this, &FrameProf::take);
    if (!on_) return;
    engine.tree.before_draw.connect(*this, [this] { drawing_since_us_ = now_us(); });
    engine.tree.after_draw.connect(*this, [this] { add("render", now_us() - drawing_since_us_); });
    log::print("[prof] профилирование кадров включено (порог {} мс)", SLOW_MS);
}

// 0 without profiling, which spares a Section both readings of the clock; add drops its result
// anyway.
std::int64_t FrameProf::now_us() const { return on_ ? engine_.clock.us() : 0; }

// Sections with one label add up within the frame. Nested sections are charged to both labels, so
// the parts may come to more than the whole frame.
void FrameProf::add(std::string_view label, std::int64_t us) {
    if (!on_) return;
    Spent& spent = sections_[label];
    spent.us += us;
    ++spent.times;
}

// Reads the clock itself, since now_us stays 0 without profiling, the very case in which count
// asks for the event.
void FrameProf::mark_event(std::string what) {
    event_ = std::move(what);
    event_us_ = engine_.clock.us();
}

// A pause is no freeze.
void FrameProf::take(Notice notice) {
    if (notice == Notice::paused || notice == Notice::resumed) frame_start_us_ = 0;
    if (notice == Notice::focus_lost) mark_event("фокус потерян");
    if (notice == Notice::focus_gained) mark_event("фокус вернулся");
}

void FrameProf::begin_frame() {
    const auto now = engine_.clock.us();
    const auto previous = std::exchange(frame_start_us_, now);
    // Taken even when the frame is not measured, so that programs built around a pause are not
    // charged to the first frame after it.
    const int all_programs = engine_.gpu->programs();
    const int programs = all_programs - std::exchange(programs_, all_programs);
    if (previous != 0) {
        const double ms = ms_of(now - previous);
        count(ms, programs);
        if (on_) profile(ms, programs);
    }
    sections_.clear();
}

void FrameProf::count(double ms, int programs) {
    ++counted_.frames;
    counted_.n100 += ms >= FREEZE_MS;
    counted_.n300 += ms >= LONG_FREEZE_MS;
    // With profiling on, profile fills in the worst frame. The comparison is with the rounded
    // worst: after 120.4 ms, kept as 120, a frame of 120.2 ms still replaces it.
    if (on_ || ms < FREEZE_MS || ms <= counted_.ms) return;
    counted_.ms = static_cast<int>(rounded(ms));
    counted_.cause =
        with_shaders(engine_.clock.time_of_day(), "шейдеры", programs) +  // untranslated
        event_before(ms);
}

// What happened just before the slow frame began.
std::string FrameProf::event_before(double ms) const {
    constexpr double RECENT = 10;
    // The slow frame has just ended, so its length is taken off the event's age: an event 3 s ago
    // and a frame of 500 ms give 2.5 s. An event during the frame gives a negative number, shown
    // as 0.0.
    const double since = (ms_of(engine_.clock.us() - event_us_) - ms) / 1000;
    if (event_.empty() || since > RECENT) return "";
    return fmt::format(", после: {} ({:.1f} с до)", event_, std::max(since, 0.0));
}

void FrameProf::profile(double ms, int programs) {
    constexpr double PERIOD_MS = 10'000;
    const int cap = engine_.clock.frame_cap();
    // A cap makes longer frames normal: at 60 a frame is slow above 41.7 ms, at 30 above 83.3 ms.
    // Without a cap, or with one of 100 or more, the 25 ms hold.
    if (ms > std::max(SLOW_MS, cap > 0 ? 2.5 * 1000 / cap : 0)) {
        auto parts = heavy_sections();
        log::print("[prof] кадр {:.1f} мс: {}", ms,
                   with_shaders(joined(parts, "(без меток)"), "pipelines", programs));
        if (ms > counted_.ms) {
            // The parts come heaviest first, so the cut keeps the three costliest.
            parts.resize(std::min<std::size_t>(parts.size(), 3));
            counted_.ms = static_cast<int>(rounded(ms));
            counted_.cause =
                with_shaders(joined(parts, "без меток"), "шейдеры", programs);  // untranslated
        }
    }
    if (totals_wanted_)
        for (const auto& [label, spent] : sections_) totals_[label].us += spent.us;
    frames_ms_.push_back(ms);
    period_ms_ += ms;
    if (period_ms_ >= PERIOD_MS) print_summary();
}

std::vector<std::pair<std::string, FrameProf::Spent>> FrameProf::heaviest_first(
    const Sections& sections) {
    std::vector<std::pair<std::string, Spent>> sorted;
    for (const auto& [label, spent] : sections) sorted.emplace_back(label, spent);
    std::ranges::stable_sort(sorted, std::greater(),
                             [](const auto& part) { return part.second.us; });
    return sorted;
}

std::vector<std::string> FrameProf::heavy_sections() const {
    constexpr int WORTH_TELLING_US = 300;
    std::vector<std::string> texts;
    for (const auto& [label, spent] : heaviest_first(sections_)) {
        // The list is sorted, so the rest is lighter still. A part of 1200 us in three calls reads
        // "sound 1.2x3".
        if (spent.us < WORTH_TELLING_US) break;
        const auto times = spent.times > 1 ? fmt::format("x{}", spent.times) : "";
        texts.push_back(fmt::format("{} {:.1f}{}", label, ms_of(spent.us), times));
    }
    return texts;
}

void FrameProf::print_summary() {
    // Leaves an empty list for the next period. The taken one holds at least the frame that
    // profile has just added, so back() and the division by count are valid.
    auto frames = std::exchange(frames_ms_, {});
    std::ranges::sort(frames);
    const auto above = [&](double ms) {
        return frames.end() - std::ranges::upper_bound(frames, ms);
    };
    // Of 600 sorted frames p99 is the one at index 594; the factor below 1 keeps the index inside
    // the list.
    const auto count = static_cast<double>(frames.size());
    log::print(
        "[prof] сводка {} кадров: средний {:.1f} мс, p99 {:.1f}, макс {:.1f}, >25 мс: {}, >50 мс: "
        "{}, fps {}",
        frames.size(), std::exchange(period_ms_, 0) / count,
        frames[static_cast<std::size_t>(count * 0.99)], frames.back(), above(25), above(50),
        engine_.clock.frames_last_second());
    if (!totals_wanted_) return;

    constexpr std::size_t SHOWN = 22;
    std::vector<std::string> texts;
    // Divided by all frames of the period, not just those that had the section: 60 ms over 600
    // frames shows as 0.10.
    for (const auto& [label, spent] : heaviest_first(std::exchange(totals_, {})))
        if (texts.size() < SHOWN)
            texts.push_back(fmt::format("{} {:.2f}", label, ms_of(spent.us) / count));
    log::print("[prof] метки, мс на кадр: {}", joined(texts, ""));
}

std::string FrameProf::minute_summary() {
    if (counted_.frames == 0) return "";
    // Starting from zeros also lets a milder frame become the worst of the next minute.
    minute_ = std::exchange(counted_, {});
    std::string line = fmt::format("кадры: фризы от {} мс {}, от {} мс {} из {}", FREEZE_MS,
                                   minute_.n100, LONG_FREEZE_MS, minute_.n300, minute_.frames);
    if (minute_.ms > 0) line += fmt::format(", худший {} мс ({})", minute_.ms, minute_.cause);
    return line;
}

}  // namespace kv
