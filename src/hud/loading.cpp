/*
 * Hides the world behind a cover until it is ready, with a timer that drives three states. While
 * hidden, watch() looks for a reason to cover; while shown, wait() asks how far the world is and
 * ends in finish(); while fading, the timer does nothing until hide(). Whatever the reason, the
 * cover comes through show(), which starts all times anew. Shaders are warmed and other towns
 * offered within the wait.
 */
#include "hud/loading.h"

#include <fmt/format.h>

#include <glm/geometric.hpp>

#include "core/config.h"
#include "core/device.h"
#include "core/hang_watch.h"
#include "core/power.h"
#include "engine/base/chance.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/engine.h"
#include "engine/platform/process.h"
#include "engine/ui/label.h"
#include "engine/ui/text_entry.h"
#include "faces/coordinates.h"
#include "hud/rescue_towns.h"
#include "kit/loading_cover.h"
#include "kit/lobby_ui.h"
#include "kit/ui_root.h"
#include "net/game_messages.h"
#include "net/net.h"
#include "scenery/gfx.h"
#include "world/entities.h"
#include "world/shader_warm.h"
#include "world/square_stream.h"
#include "world/world.h"

namespace kv {
namespace {

// Also the step that wait() hands to look(), so the timer in ready() has to run at this same pace.
constexpr double POLL = 0.15;  // seconds, as all times here

constexpr std::array TIPS{
    "Совет: В другой город не нужно идти пешком: кто туда доставит, отмечен на карте голубым.",
    "Совет: Загляните в меню «Сервис»: там всё, что предлагает этот сервер.",
    "Совет: Удерживайте ярлык заряда, и он будет тратиться сам при каждом ударе.",
    "Совет: После смерти целитель из вашей группы может поднять вас на месте.",
    "Совет: В группе опыт делится на всех, зато и добыча идёт быстрее.",
    "Совет: Колесо мыши или два пальца на экране отодвигают камеру: так видно больше врагов.",
    "Совет: Золотая стрелка вверху экрана указывает путь к цели квеста.",
    "Совет: Заточка выше безопасного предела может разрушить вещь. Решайте на холодную голову.",
    "Совет: Склад в любом городе один и тот же: сложите вещи здесь, а заберите там.",
    "Совет: Лавка торгует, даже пока вы отошли от экрана. Сядьте там, где много людей.",
    "Совет: Перед покупкой коснитесь вещи и сравните её с той, что на вас.",
    "Совет: Вес вещей показан внизу инвентаря. Лишнее продайте или отнесите на склад."};

}  // namespace

void Loading::ready() {
    // Without the cover world_ stays empty, which makes show() return early, and no timer is
    // started for poll().
    if (service<Config>().hook("TYV_NO_LOADING") == "1") return;
    world_.emplace(service<World>());
    cover_ = &make<LoadingCover>(*this);
    towns_ = &cover_->column.make<RescueTowns>();
    tip_ = &cover_->column.make<Paragraph>("", 21, LobbyUi::TEXT);
    tip_->set_align(Align::centre);
    tip_->set_min_size({0, 64});
    service<Net>().on(*this, &Loading::take_teleport);
    warm_needed_ = ShaderWarm::needed(*this);
    every(POLL, [this] { poll(); });
    show("вход");  // untranslated
}

// Only while it covers the world.
void Loading::update(double) { service<HangWatch>().at(HangWatch::PHASE_LOADING_WINDOW); }

double Loading::seconds() const {
    return static_cast<double>(tree().clock().awake_ms() - shown_ms_) / 1000;
}

// --- coming ---

void Loading::take_teleport(const TeleportNotice& notice) {
    // Notices about other objects arrive here too.
    if (notice.obj_id != service<Net>().player_obj_id()) return;
    // The cover may still be up from the wait that led to this rescue. Without a change of state
    // show() would return early, and the old deadline would go on for the new town.
    if (towns_->pending()) {
        service<Device>().note("загрузка: сервер перенёс в другой город, загрузка заново");
        state_ = State::hidden;
    }
    show("телепорт");  // untranslated
}

void Loading::show(std::string reason) {
    constexpr double MOST = 25;
    // Done even if the cover is already up: after a teleport watch() must not compare the new
    // place with the old one and see a jump.
    last_place_.reset();
    if (!world_ || state_ == State::shown) return;
    state_ = State::shown;
    reason_ = std::move(reason);
    // seconds() counts from here, so the times below, which are measured by it, are reset together
    // with it.
    shown_ms_ = tree().clock().awake_ms();
    world_at_.reset();
    next_note_ = 0;
    deadline_ = MOST;
    world_->restart();
    world_->set_fast(true);
    service<Power>().world.covered = true;
    set_updating(true);

    // A fade still running would end in hide() and take the cover away in the middle of the new
    // wait.
    fading_.stop();
    cover_->set_visible(true);
    cover_->screen.tint.a = 1;
    cover_->screen.catches = Catch::stop;
    cover_->restart();
    ui().input.cancel_all();  // a thumb that still held the stick would steer him blindly
    if (auto* text = dynamic_cast<TextEntry*>(ui().input.focused())) writes_in_ = *text;
    ui().input.focus(nullptr);
    towns_->withdraw();
    const auto tip = service<Engine>().chance.whole(0, std::ssize(TIPS) - 1);
    tip_->set_text(TIPS[static_cast<std::size_t>(tip)]);
    log::print("[loading] показ: {}", reason_);
    service<Device>().note(fmt::format("загрузка: экран показан ({})", reason_));
}

void Loading::poll() {
    service<HangWatch>().at(HangWatch::PHASE_LOADING_SCREEN);
    if (state_ == State::hidden) watch();
    if (state_ == State::shown) wait();
}

void Loading::watch() {
    constexpr float JUMP = 40, ENOUGH = 0.4f;
    const World& world = service<World>();
    if (!world.avatar()) return;
    const Vec3 at = world.entities.own.at();
    // More than 40 between two polls, that is about 267 a second. The first look after show() has
    // nothing to compare with and finds no jump.
    const bool jumped = last_place_ && level_distance(*last_place_, at) > JUMP;
    last_place_ = at;
    // A square that the map does not have is not missing, or the cover would come up where there
    // is nothing to wait for. One that is loaded but less than 0.4 built counts as missing.
    const Square here = square_under(at);
    const bool missing =
        world.squares.exists(here) &&
        (!world.squares.loaded().contains(here) || world.gfx.square_progress(here.name()) < ENOUGH);
    // A jump covers the world even while missing squares are muted.
    if (jumped)
        show("скачок");  // untranslated
    else if (missing && tree().clock().awake_ms() >= muted_until_ms_)
        show("квадрат не загружен");  // untranslated
}

// --- waiting ---

void Loading::wait() {
    constexpr double LEAST = 0.5, FIGHTS_GRACE = 6, NOTE_EVERY = 10;
    // While the shaders are warmed nothing else is judged, not even the deadline.
    if (is_warming()) return;
    const auto world = world_->look(POLL);
    cover_->set_progress(world.progress);
    if (world.world && !world.fights && !world_at_) {
        world_at_ = seconds();
        log::print("[loading] мир готов за {:.2f} с, ждём бой: {}", seconds(), world.waits_for);
    }
    // The flag is cleared only once everything is ready. If the cover goes earlier, by the grace
    // or the deadline, the warming is left for the next time.
    if (world.all() && std::exchange(warm_needed_, false)) return warm_up();
    // The world may stand before the fights are ready; they then get 6 seconds more. If it stood
    // at 4 s, the cover goes at 10 s at the latest, unless the shaders are being warmed.
    const bool enough =
        world.all() || (world.world && world_at_ && seconds() - *world_at_ >= FIGHTS_GRACE);
    // Even a world ready at once stays covered for half a second. One that is not ready is given
    // up at the deadline, but not while a move to another town is pending.
    if (enough ? seconds() >= LEAST : seconds() >= deadline_ && !towns_->pending())
        return finish(world);
    offer_towns();
    if (seconds() >= next_note_ + NOTE_EVERY) {
        // Moved on by a fixed step and not set to the present time, so the notes keep to 10, 20,
        // 30 seconds.
        next_note_ += NOTE_EVERY;
        service<Device>().note(
            fmt::format("загрузка: идёт {:.0f} с, ждём: {}", seconds(), world.waits_for));
    }
}

// Once, when the graphics card and its driver are new to this version of the game; or in every run.
void Loading::warm_up() {
    tip_->set_text(
        service<Graphics>().programs.keeps()
            ? "Первый запуск после обновления: игра один раз готовит графику, чтобы в бою не было "
              "рывков."
            : "Игра готовит графику, чтобы в бою не было рывков.");
    towns_->withdraw();
    cover_->restart();
    cover_->work = "Подготовка графики… %d%%";
    warm_ = make<ShaderWarm>();
    warm_->set_name("shader_warm");
    warm_->start(service<World>());
}

bool Loading::is_warming() {
    constexpr double GRACE = 5;
    if (!warm_) return false;
    cover_->set_progress(warm_->progress());
    if (!warm_->finished) return true;
    warm_->free_now();
    cover_->work.clear();
    // The warming may have used up the first deadline. If it ends at 40 s, the world has until 45
    // s to be ready again.
    deadline_ = seconds() + GRACE;
    return false;
}

void Loading::offer_towns() {
    constexpr double PATIENCE = 10;
    const std::string hook = service<Config>().hook("TYV_LOAD_RESCUE");
    // The hook, when set, replaces the 10 seconds.
    const double patience = hook.empty() ? PATIENCE : leading_real(hook);
    const World& world = service<World>();
    if (seconds() < patience || towns_->visible() || !service<Net>().player_obj_id()) return;
    towns_->offer(world.entities.own.at());
    // offer() may leave the buttons hidden; then nothing is noted, and the next poll offers again.
    if (towns_->visible())
        service<Device>().note(
            fmt::format("загрузка: идёт {:.0f} с - показаны кнопки другого города", seconds()));
}

// --- going ---

void Loading::finish(const WorldReadiness::State& world) {
    // A world that never stood mutes watch() for 60 seconds; otherwise the same unfinished square
    // would bring the cover back at the next poll.
    constexpr double FADE = 0.35, SLOW = 5;
    constexpr std::int64_t MUTE_MS = 60'000;
    // Untranslated: for the log.
    const char* how = world.all() ? "готово"
                      : world.world ? "мир готов, модели вокруг догружаются в мире"
                                    : "ПРЕДЕЛ ВРЕМЕНИ";
    if (world.all() && world_at_)
        log::print("[loading] бой прогрет за {:.2f} с после мира", seconds() - *world_at_);
    log::print("[loading] {}: {} за {:.2f} с ({}, {}), объектов вокруг {}", reason_,
               world.world ? "готово" : "ТАЙМАУТ", seconds(), world.waits_for,
               fmt::join(world.squares, " "), service<World>().entities.objects().size());
    log::print("[loading] готовность квадратов {:.2f}; {}", fmt::join(world.built, " "),
               service<World>().gfx.perf());
    // A quick and complete loading is not worth a note: one is made if something was not ready or
    // it took 5 seconds or more.
    if (!world.all() || seconds() >= SLOW)
        service<Device>().note(fmt::format("загрузка: экран скрыт за {:.1f} с ({}) - {}; {}",
                                           seconds(), reason_, how, world.waits_for));
    // On an unfinished square the player may walk all the same.
    if (!world.world) muted_until_ms_ = tree().clock().awake_ms() + MUTE_MS;

    // He may still be typing.
    Control* text = std::exchange(writes_in_, {}).get();
    // The focus goes back to the old field only if no other control has taken it, the player is in
    // the world, no question is open and no keyboard is present. The field is forgotten in either
    // case.
    const bool free = !ui().input.focused() && service<Net>().in_world() &&
                      !service<UiRoot>().is_asking() && !service<Process>().keyboard().present;
    if (text && text->shown() && free) text->grab_focus();
    // Touches reach the world from here on, while the cover is still fading, but the world counts
    // as covered until hide().
    state_ = State::fading;
    world_->set_fast(false);
    towns_->withdraw();
    cover_->set_progress(1);
    cover_->screen.catches = Catch::ignore;
    fading_ = Tween(*this).to(cover_->screen.tint.a, 0, {FADE}).then([this] { hide(); });
}

void Loading::hide() {
    state_ = State::hidden;
    cover_->set_visible(false);
    service<Power>().world.covered = false;
    set_updating(false);
}

}  // namespace kv
