/*
 * Decides whether memory is short and has listeners free some. Two paths lead to a sweep: a timer
 * that measures, and the system's own warning, which acts at once. Both record the shortage in
 * `Device` and share `swept_at_`, which keeps sweeps apart. On iOS the measure is an estimate of
 * the program's use, elsewhere the memory that is left.
 */
#include "core/memory_watch.h"

#include "core/config.h"
#include "core/device.h"
#include "core/platform.h"
#include "engine/base/fill.h"
#include "engine/base/numbers.h"
#include "engine/engine.h"

namespace kv {

std::int64_t ios_memory_limit_mb(std::int64_t ram_mb) {
    constexpr struct {
        int ram_mb, limit_mb;
    } LIMITS[] = {{0, 0}, {2304, 1300}, {3584, 1800}, {4608, 2000}, {6656, 2800}};
    // Rows must rise by memory, as the first that fits is taken: 3000 MB passes 2304, stops at
    // 3584 and gives 1800. Unknown memory, 0, stops at the first row.
    for (const auto& row : LIMITS)
        if (ram_mb <= row.ram_mb) return row.limit_mb;
    return 3500;
}

MemoryWatch::MemoryWatch(const Config& config, const Platform& platform, Device& device,
                         Engine& engine)
    : config_(config), platform_(platform), device_(device), engine_(engine) {
    engine.window->notice.connect(*this, [this](Notice notice) {
        if (notice == Notice::memory_low) take_warning();
    });
    const bool pretended = !config.hook("TYV_MEM_AVAIL").empty() || is_ios();
    // Warnings are heard everywhere, but only phones, or a run with one of the hooks set, measure
    // regularly.
    if (platform.is_mobile() || pretended) engine.schedule.every(*this, 3, [this] { check(); });
}

void MemoryWatch::check() {
    constexpr int REPEAT_MS = 20'000;
    const auto low = is_short();
    // An empty answer means that nothing is known, and leaves the recorded state alone.
    const bool news = low && device_.set_memory_low(*low);
    if (news) device_.note((*low ? "мало памяти: " : "память в норме: ") + line());
    if (!device_.is_memory_low()) return;
    if (news || engine_.clock.ms() - swept_at_ >= REPEAT_MS) sweep_now();
}

void MemoryWatch::take_warning() {
    constexpr int GAP_MS = 5000;
    warned_at_ = engine_.clock.ms();
    if (device_.set_memory_low(true)) device_.note("предупреждение системы: мало памяти");
    DeviceState state = device_.state();
    // Only the first warning since the world was entered is stamped: after that the stamp is no
    // longer older than `in_world_since`.
    if (platform_.is_ios() && state.in_world && state.memory_warning < state.in_world_since) {
        state.memory_warning = static_cast<std::int64_t>(engine_.clock.unix_time());
        device_.set_state(state);
    }
    // Warnings may come in bursts: one that follows a sweep by 3000 ms starts no other.
    if (warned_at_ - swept_at_ >= GAP_MS) sweep_now();
}

void MemoryWatch::sweep_now() {
    swept_at_ = engine_.clock.ms();
    Sweep done;
    sweep.emit(done);
    if (done.models > 0) device_.note(fill("мало памяти: освобождено моделей %d", done.models));
}

// iOS does not tell how much is left, so the program's own use is held against a limit.
std::optional<bool> MemoryWatch::is_short() {
    constexpr double HIGH_WATER = 0.75, LOW_WATER = 0.65;
    constexpr int WARNING_MS = 30'000;
    const auto limit = static_cast<double>(ios_limit_mb());
    if (!is_ios() || limit == 0) return is_memory_short(device_.avail_mb(), device_.ram_mb());
    const auto used = static_cast<double>(ios_estimate_mb());
    // Two marks keep the state from flickering. With a limit of 2000 MB it turns on above 1500 and
    // off again at 1300 or less. A warning holds it on for 30 seconds whatever the estimate says,
    // or the next check could withdraw it.
    much_used_ = used > (much_used_ ? LOW_WATER : HIGH_WATER) * limit;
    return much_used_ || engine_.clock.ms() - warned_at_ < WARNING_MS;
}

bool MemoryWatch::is_ios() const {
    return platform_.is_ios() || !config_.hook("TYV_IOS_MEM").empty();
}

std::int64_t MemoryWatch::ios_limit_mb() const {
    return ios_memory_limit_mb(strict_int(config_.hook("TYV_IOS_MEM")).value_or(device_.ram_mb()));
}

std::int64_t MemoryWatch::ios_estimate_mb() const {
    constexpr int OVERHEAD_MB = 300;
    // The shift turns bytes into megabytes. With 900 allocated, 512 of video memory and the fixed
    // 300, the estimate is 1712.
    const auto video = static_cast<std::int64_t>(engine_.gpu->memory() >> 20);
    return device_.allocated_mb() + video + OVERHEAD_MB;
}

std::string MemoryWatch::line() const {
    std::string text = device_.memory_line();
    if (is_ios()) text += fill(" process_est_mb=%d limit_mb=%d", ios_estimate_mb(), ios_limit_mb());
    return text;
}

}  // namespace kv
