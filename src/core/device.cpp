#include "core/device.h"

#include <algorithm>
#include <array>

#include "core/config.h"
#include "core/platform.h"
#include "engine/base/fill.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/engine.h"

namespace kv {
namespace {

constexpr int WEAK_MB = 3584, LOW_MEMORY_MB = 4608, STRONG_MB = 7168;
constexpr std::int64_t MB = 1 << 20;

// Parts of names.
constexpr std::array WEAK_GPUS{
    "Mali-4",          "Mali-T",          "Mali-G31",      "Mali-G51",      "Mali-G52",
    "PowerVR Rogue",   "Adreno (TM) 3",   "Adreno (TM) 4", "Adreno (TM) 5", "Adreno (TM) 610",
    "Adreno (TM) 612", "Adreno (TM) 613", "BXM-8-256"};
constexpr auto WEAK_WITH_LOW_MEMORY = "Mali-G57";

constexpr auto GFX_CACHE = "user:/shader_cache";

bool has_low_memory(std::int64_t ram_mb) { return ram_mb > 0 && ram_mb <= LOW_MEMORY_MB; }

bool has_weak_gpu(const PhoneFacts& phone) {
    const auto is = [&](const char* name) { return phone.gpu.find(name) != std::string::npos; };
    return std::ranges::any_of(WEAK_GPUS, is) ||
           (has_low_memory(phone.ram_mb) && is(WEAK_WITH_LOW_MEMORY));
}

std::int64_t megabytes(std::int64_t kb) { return kb < 0 ? -1 : kb / 1024; }

}  // namespace

Tier tier_of(const PhoneFacts& phone) {
    const bool old_processor =
        phone.architecture.starts_with("arm") && !phone.architecture.starts_with("arm64");
    const bool little_memory = phone.ram_mb > 0 && phone.ram_mb <= WEAK_MB;
    if (phone.low_ram || little_memory || has_weak_gpu(phone) || old_processor) return Tier::WEAK;
    return phone.ram_mb >= STRONG_MB ? Tier::STRONG : Tier::NORMAL;
}

std::optional<bool> is_memory_short(std::int64_t available_mb, std::int64_t ram_mb) {
    constexpr int LOW_MB = 300;
    constexpr double LOW_SHARE = 0.12, NORMAL_SHARE = 0.2;
    if (available_mb < 0 || ram_mb <= 0) return {};
    const double share = static_cast<double>(available_mb) / static_cast<double>(ram_mb);
    if (available_mb < LOW_MB || share < LOW_SHARE) return true;
    if (available_mb > LOW_MB && share > NORMAL_SHARE) return false;
    return {};
}

Device::Device(const Config& config, const Platform& platform, Engine& engine)
    : config_(config),
      platform_(platform),
      engine_(engine),
      ram_mb_(megabytes(engine.process->memory().total)),
      tier_(find_tier()) {
    state_.load(engine.files);
    marks_.emplace(engine.files.system_path(DeviceState::PATH));
    // Those of a game that still runs tell of no crash.
    if (!marks_->held()) state_ = {.lean = state_.lean, .first_settings = state_.first_settings};
    engine.unsaved.connect(*this, [this](const std::string& path) {
        note("файл не записан: " + path);  // untranslated
    });
}

Tier Device::find_tier() const {
    if (const auto chosen = strict_int(config_.hook("TYV_DEVICE_TIER")))
        return static_cast<Tier>(std::clamp<std::int64_t>(*chosen, 0, 2));
    if (!platform_.is_mobile()) return Tier::STRONG;
    const Machine& machine = engine_.process->machine();
    return tier_of({ram_mb_, gpu(), machine.architecture, machine.low_ram});
}

std::string Device::tier_name() const {
    constexpr std::array NAMES{"слабое", "обычное", "мощное"};
    return NAMES[static_cast<int>(tier_)];
}

std::string Device::describe() const {
    const Machine& machine = engine_.process->machine();
    return fmt::format(
        "{} {}, GPU {} / {}, рендер {}, ОЗУ {} МБ (доступно {}), ядер {}{}, класс: {}",
        machine.model, machine.architecture, gpu(), engine_.gpu->facts().version,
        engine_.process->renderer(), ram_mb_, avail_mb(), machine.processors,
        machine.low_ram ? ", Android Go" : "", tier_name());
}

bool Device::low_memory_device() const {
    return tier_ == Tier::WEAK || (platform_.is_mobile() && has_low_memory(ram_mb_));
}

std::string Device::gpu() const { return engine_.gpu->facts().adapter; }

bool Device::weak_gpu() const { return has_weak_gpu({.ram_mb = ram_mb_, .gpu = gpu()}); }

std::int64_t Device::avail_mb() const {
    const auto chosen = strict_int(config_.hook("TYV_MEM_AVAIL"));
    return chosen ? *chosen : megabytes(engine_.process->memory().available);
}

std::int64_t Device::allocated_mb() const { return engine_.process->allocated() / MB; }

std::string Device::memory_line() const {
    return fill("ram_mb=%d avail_mb=%d rss_mb=%d ondel_static_mb=%d", ram_mb_, avail_mb(),
                megabytes(engine_.process->memory().resident), allocated_mb());
}

bool Device::set_memory_low(bool low) { return std::exchange(memory_low_, low) != low; }

void Device::note(const std::string& text) {
    log::print("[device] {}", text);
    if (is_main_thread()) return noted.emit(text);
    engine_.schedule.defer(*this, [this, text] { noted.emit(text); });
}

Device::CostMark Device::cost_mark() const {
    return {engine_.process->allocated(), engine_.clock.ms()};
}

void Device::note_cost(const std::string& step, const CostMark& since) {
    constexpr int MUCH_MB = 3, LONG_MS = 500;
    const CostMark now = cost_mark();
    const auto mb = (now.bytes - since.bytes) / MB, ms = now.ms - since.ms;
    if (mb >= MUCH_MB || ms >= LONG_MS)
        note(fill("%s: %+d МБ, %d мс, всего %d МБ", step, mb, ms, now.bytes / MB));
}

void Device::set_state(const DeviceState& state) {
    if (state == state_) return;
    state_ = state;
    if (marks_->held()) state_.save(engine_.files);
}

Renderers Device::renderers() const {
    return {.now = engine_.process->renderer(),
            .next = next_renderer(engine_.files),
            .switchable = platform_.is_android() || !config_.hook("TYV_RENDER_SWITCH").empty()};
}

void Device::set_next_renderer(const std::string& name) {
    kv::set_next_renderer(engine_.files, name);
    DeviceState state = state_;
    state.expected_renderer = name;
    set_state(state);
    log::print("[device] рендер со следующего запуска: {}", name);
}

void Device::mix_ios_sound() {
    if (platform_.is_ios() && kv::mix_ios_sound(engine_.files))
        log::print("[device] звук iOS: Playback со следующего запуска (override.cfg)");
}

std::uint64_t Device::gfx_cache_bytes() {
    constexpr int GOOD_FOR_MS = 300'000;
    std::lock_guard lock(cache_mutex_);
    const auto now = engine_.clock.ms();
    if (now - cache_measured_at_ >= GOOD_FOR_MS) {
        cache_bytes_ = engine_.files.folder_size(GFX_CACHE, Files::Depth::whole);
        cache_measured_at_ = now;
    }
    return cache_bytes_;
}

void Device::clear_gfx_cache() {
    const auto freed = engine_.files.folder_size(GFX_CACHE, Files::Depth::whole);
    engine_.files.clear(GFX_CACHE);
    {
        std::lock_guard lock(cache_mutex_);
        cache_measured_at_ = 0;
    }
    note(fill("кэш графики очищен: %.1f МБ", static_cast<double>(freed) / MB));
}

}  // namespace kv
