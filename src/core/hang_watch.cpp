/*
 * Reports from a thread of its own that frames have stopped coming, since a hung main thread could
 * not. at and packet leave notes of what the game is doing; after start the watching thread wakes
 * at each tick, compares the frame number with the last one seen and names the noted phase.
 */
#include "core/hang_watch.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <chrono>

#include "core/report_file.h"
#include "engine/base/log.h"
#include "engine/engine.h"

namespace kv {
namespace {

constexpr HangWatch::Phase PHASE_PACKET = "пакет";       // untranslated
// told_ is the index of the next limit, so a stall of 40 s has written two lines.
constexpr std::array STALLS_MS{5'000, 30'000, 120'000};  // each is worth a line

double in_seconds(std::int64_t ms) { return static_cast<double>(ms) / 1000; }

}  // namespace

HangWatch::HangWatch(ReportFile& report, Engine& engine) : report_(report), engine_(engine) {
    engine.tree.before_draw.connect(*this, [this] { at(PHASE_DRAW); });
    engine.tree.after_draw.connect(*this, [this] { at(PHASE_AFTER_DRAW); });
    engine.window->notice.connect(*this, [this](Notice notice) {
        // Frames may rightly stop in the background, so look then restarts its measurement at each
        // tick.
        if (notice == Notice::paused || notice == Notice::focus_lost) background_ = true;
        if (notice == Notice::resumed || notice == Notice::focus_gained) background_ = false;
    });
}

HangWatch::~HangWatch() {
    {
        // Under the mutex the thread cannot miss the change between testing stopping_ and falling
        // asleep. The lock ends before the wake-up because the thread needs it to leave its wait.
        std::lock_guard lock(mutex_);
        stopping_ = true;
    }
    wake_.notify_all();
}

void HangWatch::start() {
    // If no thread can be started, the game goes on unwatched.
    auto thread = Thread::start("hang watch", [this] { watch(); });
    if (thread) thread_.emplace(std::move(*thread));
}

void HangWatch::at(Phase phase) {
    phase_ = phase;
    phase_ms_ = engine_.clock.ms();
}

void HangWatch::packet(int key) {
    packet_ = key;
    at(PHASE_PACKET);
}

void HangWatch::watch() {
    // A wait that lasts the full tick calls look; one that finds stopping_ set ends the thread.
    const std::chrono::milliseconds tick(TICK_MS);
    std::unique_lock lock(mutex_);
    while (!wake_.wait_for(lock, tick, [this] { return stopping_; })) look();
}

void HangWatch::look() {
    const auto frame = engine_.clock.frame(), now = engine_.clock.ms();
    // Counted from the last tick that saw a new frame, not from the frame itself.
    const auto stall = now - frame_ms_;
    if (frame != frame_ || background_) {
        if (std::exchange(told_, 0) > 0)
            write(
                fmt::format("ЗАВИСАНИЕ кончилось: кадры пошли через {:.1f} с", in_seconds(stall)));
        frame_ = frame;
        frame_ms_ = now;
    } else if (told_ < STALLS_MS.size() && stall >= STALLS_MS[told_]) {
        ++told_;
        tell_of_stall(stall);
    }
}

void HangWatch::tell_of_stall(std::int64_t stall_ms) {
    // Copied once, so that the name and the test below speak of the same phase even if the game
    // moves on.
    const Phase phase = phase_;
    const int packet = packet_;
    std::string name = phase;
    if (phase == PHASE_PACKET) name += fmt::format(" 0x{:02X}", packet);
    // A phase may begin after the tick that last saw a new frame; the negative difference is then
    // shown as 0.
    write(fmt::format(
        "ЗАВИСАНИЕ: нет кадров {:.0f} с, кадр {}, этап «{}» начат за {:.1f} с до остановки, "
        "последний пакет 0x{:02X}",
        in_seconds(stall_ms), frame_, name,
        in_seconds(std::max<std::int64_t>(0, frame_ms_ - phase_ms_)), packet & 0xFF));
}

void HangWatch::write(const std::string& text) {
    // The log comes first, so the line is kept there even when the report cannot take it.
    log::print("[hang] {}", text);
    if (!report_.try_add("device: " + text))
        log::print("[hang] the report is being written: the line stays here");
}

}  // namespace kv
