/*
 * Turns input, window notices, loading progress and heat into a frame cap and a scale for the 3D
 * picture, which refresh() hands to the engine. A beat every half second brings idle, background
 * and loading up to date, then calls mark() and refresh(); some events call them sooner. mark()
 * writes into the device state whether the world loads or is played in, and check_last_run() reads
 * what the run before left there. Messages for the player wait in that state until a listener has
 * shown them.
 */
#include "core/power.h"

#include <algorithm>

#include "core/config.h"
#include "core/crash_guards.h"
#include "core/device.h"
#include "core/exit_reasons.h"
#include "core/hang_watch.h"
#include "core/memory_watch.h"
#include "core/platform.h"
#include "core/power_bench.h"
#include "engine/base/fill.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/render/software_driver.h"

namespace kv {
namespace {

constexpr auto UNSAVED = "Игре некуда записывать: настройки пропадут, когда вы её закроете.";

}  // namespace

Power::Power(Config& config, const Platform& platform, Device& device, const MemoryWatch& memory,
             HangWatch& hang_watch, Engine& engine)
    : config_(config),
      platform_(platform),
      device_(device),
      memory_(memory),
      hang_watch_(hang_watch),
      engine_(engine) {}

// Defined here, where PowerBench is a complete type: unique_ptr needs that to delete it, and the
// header merely declares the class.
Power::~Power() = default;

// Once, whatever is lost then.
void Power::follow_disk() {
    engine_.unsaved.connect(
        *this,
        [this](const std::string&) {
            unsaved_ = true;
            if (world.stands && !world.covered) tell_player();
        },
        Once::yes);
}

void Power::start() {
    follow_disk();
    device_.note(device_.describe());
    device_.note(device_.memory_line());
    // Before the first beat(), whose mark() would overwrite the loading and in_world flags of the
    // last run.
    check_last_run();

    last_input_ = engine_.clock.ms();
    engine_.window->event.connect(*this, [this](Event& event) { take(event); });
    // The world and the loading are cleared first, so that mark() takes both flags down.
    engine_.tree.leaving.connect(*this, [this] {
        world = {};
        end_loading();
        leave_lobby();
        mark();
    });
    engine_.tree.frame_start.connect(*this, [this] { hang_watch_.at(HangWatch::PHASE_POWER); });
    check_heat();
    beat();
    engine_.schedule.every(*this, 0.5, [this] { beat(); });
    // ThermalCap adds PERIOD seconds for each cooler reading, so the readings have to come at that
    // pace.
    engine_.schedule.every(*this, ThermalCap::PERIOD, [this] { check_heat(); });

    const bool off = !config_.hook("TYV_POWER_OFF").empty();
    log::print("[power] энергосбережение {}: {}", off ? "выключено (TYV_POWER_OFF)" : "включено",
               describe());
    if (const auto seconds = config_.hook("TYV_POWER_BENCH"); !seconds.empty())
        bench_ = std::make_unique<PowerBench>(*this, engine_, leading_real(seconds));
}

// Fills CrashGuards with the device's data and the player's settings, lets run() change them and
// passes the results on. The 3D resolution and the next renderer are passed on just when they
// differ from what went in.
void Power::check_last_run() {
    const auto exits = engine_.process->exit_records();
    const Settings wanted = settings();
    const Renderers renderers = device_.renderers();
    const std::string made_up_gpu = config_.hook("TYV_GPU_NAME");

    CrashGuards guards;
    if (!exits.empty()) {
        const ExitRecord& exit = guards.last_exit.emplace(exits.front());
        log::print("[device] прошлый процесс: {}, статус {}, PSS {} МБ, RSS {} МБ {}",
                   exit_name(exit), exit.status, exit.proportional_kb / 1024,
                   exit.resident_kb / 1024, exit.description);
    }
    guards.ram_mb = device_.ram_mb();
    guards.gpu = made_up_gpu.empty() ? device_.gpu() : made_up_gpu;
    guards.ios = platform_.is_ios();
    const bool chosen_by_test = !config_.hook("TYV_GFX").empty();
    guards.phone = platform_.is_mobile();
    guards.scalable = may_scale_3d();
    guards.weak =
        device_.tier() == Tier::WEAK || (is_software_driver(guards.gpu) && !chosen_by_test);
    guards.quality_chosen = engine_.files.exists(Config::GFX_PATH);
    guards.state = device_.state();
    guards.quality = config_.gfx_quality();
    guards.res3d = wanted.res3d;
    guards.renderers = renderers;
    guards.run();
    unsaved_ |= !engine_.files.lasting();

    for (const auto& note : guards.notes) device_.note(note);
    device_.set_state(guards.state);
    config_.set_gfx_quality(guards.quality);
    if (guards.res3d != wanted.res3d) res3d_lowered.emit(*guards.res3d);
    if (guards.renderers.next != renderers.next) device_.set_next_renderer(guards.renderers.next);
    if (guards.restart && config_.hook("TYV_RENDER_SWITCH").empty()) {
        engine_.restart_on_exit();
        engine_.quit();
    }
}

// TYV_POWER_FPS goes before the player's setting, and either is held to 15 to 120: 240 gives 120,
// and 0 gives 15.
int Power::fps_limit() const {
    constexpr int LEAST = 15, MOST = 120;
    return std::clamp(
        saturated<int>(strict_int(config_.hook("TYV_POWER_FPS")).value_or(settings().fps)), LEAST,
        MOST);
}

// TYV_POWER_OFF leaves the cap and the scale as they are; the smoothing of edges is set before
// that check and follows the settings even then.
void Power::refresh() {
    engine_.graphics.smooth_edges = config_.gfx_quality() > 0 && device_.tier() != Tier::WEAK;
    if (!config_.hook("TYV_POWER_OFF").empty()) return;
    const bool loading = covered_ || world.squares_waiting > 0;
    engine_.clock.set_frame_cap(frame_cap({fps_limit(), idle_, loading, background_, heat_.cap()}));

    const auto percent = strict_int(config_.hook("TYV_POWER_RES"));
    // A processor that draws has time for the single figure of the screens before the world.
    const bool costly = platform_.is_mobile() || world.stands;
    const Vec2 pixels = engine_.window->size();
    // A number in TYV_POWER_RES allows scaling on any system and replaces the player's percent.
    // The kv:: is needed, since inside the class the member scale_3d() hides the free function.
    engine_.graphics.scale_3d =
        kv::scale_3d({.percent = percent ? saturated<int>(*percent) : settings().res3d,
                      .allowed = (may_scale_3d() && costly) || percent,
                      .gfx_quality = config_.gfx_quality(),
                      .short_side = std::min(pixels.x, pixels.y)});
}

float Power::scale_3d() const { return engine_.graphics.scale_3d; }

bool Power::may_scale_3d() const {
    return platform_.is_mobile() || is_software_driver(device_.gpu());
}

std::string Power::describe() const {
    std::string text = fmt::format("fps {}, разрешение 3D {}%", engine_.clock.frame_cap(),
                                   rounded(scale_3d() * 100));
    if (idle_) text += " idle";
    if (background_) text += " bg";
    if (covered_) text += " loading";
    return text;
}

// Hovering doesn't count as input. When input ends idleness, refresh() lifts the idle cap at once
// instead of at the next beat.
void Power::take(const Event& event) {
    if (const auto* notice = std::get_if<Notice>(&event)) return take(*notice);
    if (std::holds_alternative<WindowResized>(event)) return refresh();
    const auto* pointer = std::get_if<PointerEvent>(&event);
    if (pointer && pointer->kind == PointerEvent::Kind::hover) return;
    last_input_ = engine_.clock.ms();
    if (std::exchange(idle_, false)) refresh();
}

void Power::take(Notice notice) {
    // Kept apart from background_: it takes down the in_world mark but leaves the frame cap alone.
    if (notice == Notice::focus_lost) unfocused_ = platform_.is_ios();
    if (notice == Notice::paused) {
        background_ = true;
        leave_lobby();
    }
    if (notice == Notice::resumed || notice == Notice::focus_gained) {
        idle_ = background_ = unfocused_ = false;
        last_input_ = engine_.clock.ms();
    }
    mark();
    refresh();
}

void Power::beat() {
    const auto idle_after = strict_real(config_.hook("TYV_POWER_IDLE"));
    // Five minutes without input, unless TYV_POWER_IDLE gives other seconds; 0 there still means
    // one second.
    idle_ = engine_.clock.ms() - last_input_ > 1000 * std::max(idle_after.value_or(300), 1.0);
    if (!platform_.is_mobile()) background_ = engine_.window->minimised();
    follow_loading();
    mark();
    refresh();
}

// A load ends in one of two ways: the cover seen at the last beat is gone, or the world has stood
// bare for 10 beats, which is 5 seconds. The second serves worlds that come without a loading
// screen. end_loading() clears world_loads_, so the count falls back to 0 at the next beat.
void Power::follow_loading() {
    constexpr int LONG_WITHOUT_COVER = 10;  // beats
    const bool was_covered = std::exchange(covered_, world.stands && world.covered);
    if (covered_) world_loads_ = true;
    bare_beats_ = world_loads_ && world.stands && !covered_ ? bare_beats_ + 1 : 0;
    const bool uncovered = was_covered && !covered_;
    if (!uncovered && bare_beats_ < LONG_WITHOUT_COVER) return;
    if (end_loading()) device_.note("мир загружен: " + memory_.line());
    tell_player();
}

// Also while the game is not on the screen. False: none was under way.
bool Power::end_loading() {
    if (!std::exchange(world_loads_, false)) return false;
    DeviceState state = device_.state();
    state.failed_loads = 0;
    device_.set_state(state);
    return true;
}

// The first line of state.message is a pattern and the rest are its values, each translated by
// itself: "A: %s", "x" and "y" become "A: x, y". Unless a listener sets `shown`, the message and
// unsaved_ stay for the next call.
void Power::tell_player() {
    const auto say = [&](const std::string& text) {
        return engine_.ui.translate ? engine_.ui.translate(text) : text;
    };
    DeviceState state = device_.state();
    std::string text;
    if (!state.message.empty()) {
        std::vector<std::string> lines = text::split(state.message, "\n");
        std::ranges::transform(lines, lines.begin(), say);
        const auto changes = fmt::format("{}", fmt::join(lines.begin() + 1, lines.end(), ", "));
        text = changes.empty() ? lines[0] : fill(lines[0], changes);
    }
    if (unsaved_) text += (text.empty() ? "" : "\n") + say(UNSAVED);
    if (text.empty()) return;
    // Refers to the local text, so a listener that keeps the text must copy it.
    Message asked{text};
    message.emit(asked);
    if (!asked.shown) return;
    unsaved_ = false;
    if (state.message.empty()) return;
    state.message.clear();
    device_.set_state(state);
}

void Power::check_heat() {
    if (!config_.hook("TYV_POWER_OFF").empty() || !heat_.update(engine_.process->thermal_status()))
        return;
    const int cap = heat_.cap();
    device_.note(fill("перегрев %d: предел FPS %s", heat_.status(),
                      cap > 0 ? std::to_string(cap) : "из настроек"));
    refresh();
}

void Power::enter_lobby() {
    constexpr int WATCH = 12;  // seconds in which a chip may crash over the first characters
    DeviceState state = device_.state();
    if (lobby_.running() || state.in_world) return;
    state.lobby_since = static_cast<std::int64_t>(engine_.clock.unix_time());
    device_.set_state(state);
    lobby_ = engine_.schedule.after_real(*this, WATCH, [this] { leave_lobby(); });
}

// Does nothing when no lobby is marked, so it can be called from several places. Otherwise
// failed_lobbies goes back to 0, as the process has lived through this one.
void Power::leave_lobby() {
    lobby_.stop();
    DeviceState state = device_.state();
    if (state.lobby_since == 0) return;
    state.lobby_since = 0;
    state.failed_lobbies = 0;
    device_.set_state(state);
}

void Power::enter_world() {
    leave_lobby();
    world_loads_ = true;
    bare_beats_ = 0;
    mark();
    device_.note("вход в мир: " + memory_.line());
}

// world_loads_ makes the two marks exclude each other, and the background takes both down. Each
// `since` is stamped when its mark goes up and not at later beats: up at 1000 and still up at
// 1030, it stays 1000.
void Power::mark() {
    const auto now = static_cast<std::int64_t>(engine_.clock.unix_time());
    const auto set = [now](bool& mark, std::int64_t& since, bool on) {
        if (on && !mark) since = now;
        mark = on;
    };
    DeviceState state = device_.state();
    set(state.loading, state.loading_since, world_loads_ && !background_);
    set(state.in_world, state.in_world_since,
        world.stands && !world_loads_ && !background_ && !unfocused_);
    device_.set_state(state);
}

}  // namespace kv
