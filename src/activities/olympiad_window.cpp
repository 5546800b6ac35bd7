/*
 * Turns the server's messages about an arena match into a HUD, a window with details and, for
 * onlookers, the Observer's camera. The handlers store what they are told in mode_, fighters_,
 * result_ and phase_ with its deadline until_ms_; show_all() then derives from these what is
 * visible, whom the camera follows and whether watching is over. Countdowns are worked out from
 * the deadline in each frame, not counted down. Leaving only sends a request: the state changes
 * when the server answers.
 */
#include "activities/olympiad_window.h"

#include <algorithm>

#include "activities/fighter_panel.h"
#include "activities/observer.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "kit/hud_guest.h"
#include "kit/peoples.h"
#include "kit/server_message.h"
#include "kit/sound_event.h"
#include "net/game_messages.h"
#include "net/net.h"

namespace kv {
namespace {

constexpr int MOST_COLUMNS = 3;  // of fighters' panels

using Argument = ServerMessage::Argument;
// Keeps names and other arguments from being taken for a count in take_message().
bool is_number(const Argument& argument) {
    return argument.kind == Argument::NUMBER || argument.kind == Argument::LONG_NUMBER ||
           argument.kind == Argument::SMALL_NUMBER;
}

}  // namespace

OlympiadWindow::OlympiadWindow()
    : WindowModule("Арена Четырёх Ветров"),
      hud_(make<Column>(8)),
      phase_label_(hud_.make<Label>("", 22, GOLD)),
      panels_grid_(hud_.make<Grid>(1, Vec2(12))),
      observer_(make<Observer>([this] { leave_observation(); }, [this] { ask_for_matches(); })) {
    hud_.set_visible(false);
    const auto look = [this](int columns, bool small) {
        return [this, columns, small] {
            set_columns(columns);
            for (const auto& [obj, panel] : panels_) panel->set_small(small);
        };
    };
    // Full-size panels are offered before small ones, and within a size more columns before fewer.
    hud_.make<HudGuest>(Vec2(0.5f, 0), Vec2(0, 44),
                        std::vector<Task>{look(MOST_COLUMNS, false), look(2, false),
                                          look(MOST_COLUMNS, true), look(2, true), look(1, true)});
    banner_.make<HudGuest>(Vec2(0.5f), Vec2(0, -100));
    phase_label_.set_align(Align::centre);
    phase_label_.set_style(Measure::outline, 5);
    banner_.set_style(Measure::outline, 8);
    banner_.set_visible(false);

    window.set_min_size({660, 520});
    status_ = &window.body.make<Paragraph>("", 20, TEXT);
    list_ = &window.body.make<List>();
    auto& buttons = window.body.make<Row>(12, Align::centre);
    buttons.make<PushButton>("Список матчей", [this] {
        close();
        ask_for_matches();
    });
    leave_ = &buttons.make<PushButton>("Выйти из наблюдения", [this] {
        close();
        leave_observation();
    });
    window.raise();  // above what shows the fight
}

void OlympiadWindow::ready() {
    register_window("olympiad");
    auto& net = service<Net>();
    net.on(*this, &OlympiadWindow::take_mode);
    net.on(*this, &OlympiadWindow::take_fighter);
    net.on(*this, &OlympiadWindow::take_teleport);
    net.on(*this, &OlympiadWindow::take_effects);
    net.on(*this, &OlympiadWindow::take_end);
    net.on(*this, &OlympiadWindow::take_result);
    net.on(*this, &OlympiadWindow::take_message);
    net.on(*this, &OlympiadWindow::take_enter);
    net.on(*this, &OlympiadWindow::take_leave);
    // The texts are put together in code, so a change of language needs them built anew.
    service<I18n>().changed.connect(*this, &OlympiadWindow::show_all);
    // After a match a phase can run out without a message, so its end is polled for.
    every(0.5, [this] { end_phase(); });
    set_updating(true);
}

void OlympiadWindow::open() {
    WindowModule::open();
    // Comes after the base has opened the window, since show_all() fills in the text only while
    // is_open() holds.
    show_all();
}

void OlympiadWindow::update(double dt) {
    banner_s_ = std::max(0.0, banner_s_ - dt);
    banner_.set_visible(banner_s_ > 0);
    // The seconds left serve as opacity, capped at 1: a banner of 7 s is solid for six and fades
    // during the last.
    banner_.tint.a = static_cast<float>(std::min(1.0, banner_s_));
    if (hud_.visible()) phase_label_.set_text(as_is(phase_text()));
}

// --- the fight ---

void OlympiadWindow::take_mode(const OlympiadMode& mode) {
    const int last = std::exchange(mode_, mode.mode);
    // The same match told again must not wipe the fighters gathered so far. A repeated 0 goes on
    // and clears once more.
    if (mode_ == last && mode_ != 0) return;
    fighters_.clear();
    if (mode_ == 0) {
        // Who has only looked on is back already.
        if (phase_ != Phase::way_back || last == OlympiadMode::SPECTATOR) phase_ = Phase::none;
    } else {
        // The result is dropped only when a new match begins, so the window can still show it
        // after the mode has gone back to 0.
        result_.clear();
    }
    if (mode_ == OlympiadMode::SPECTATOR) observer_.begin(Observer::Camera::follows);
    log::print("[oly] режим {}", mode_);
    show_panels();
    show_all();
}

void OlympiadWindow::take_fighter(const OlympiadFighter& fighter) {
    // After a move, an unknown fighter means another match, so the old ones go; a known one means
    // the same match, and they stay. The exchange comes first in the condition, so the first
    // fighter told of uses up the flag in either case.
    if (std::exchange(moved_, false) && !fighters_.find(fighter.obj)) fighters_.clear();
    // Looked up after the clearing above, which may have removed the entry.
    Fighter* known = fighters_.find(fighter.obj);
    if (known)
        known->info = fighter;
    else
        fighters_.set(fighter.obj, {fighter, {}});
    // Only a new fighter needs the panels rebuilt; a known one is updated in place below.
    if (!known) show_panels();
    // There may be no panel: those who fight get none for their own side.
    if (const auto panel = panels_.find(fighter.obj); panel != panels_.end())
        panel->second->show(fighter);
    show_all();
}

// Whoever looks on may go to another fight, for which the server doesn't tell the mode anew.
void OlympiadWindow::take_teleport(const TeleportNotice& notice) {
    // Or-ed in, so that the teleport of somebody else doesn't take back a move already noted.
    moved_ |= mode_ == OlympiadMode::SPECTATOR && notice.obj_id == service<Net>().player_obj_id();
}

void OlympiadWindow::take_effects(const OlympiadFighterEffects& effects) {
    Fighter* fighter = fighters_.find(effects.obj);
    // Effects are kept only for a fighter already told of; others are dropped.
    if (!fighter) return;
    std::vector<EffectInfo> told = effects.effects;
    for (EffectInfo& effect : told)
        if (effect.seconds == 0) effect.seconds = -1;
    fighter->effects = lasting_effects(*this, told);
    for (LastingEffect& effect : fighter->effects) effect.terse = true;
    if (const auto panel = panels_.find(effects.obj); panel != panels_.end())
        panel->second->show_effects(fighter->effects);
}

void OlympiadWindow::take_end(const OlympiadMatchEnd&) {
    // The message has no fields, so the time is fixed here; message 1499 brings a number that
    // replaces it.
    begin_phase(Phase::way_back, 10);
    show_all();
}

void OlympiadWindow::take_result(const OlympiadMatchResult& result) {
    // Any other value means that there is no result, and the rest is not to be read.
    if (result.known != 1) return;
    const auto& i18n = service<I18n>();
    result.tie == 1 ? show_result(i18n.t("Ничья"), false)
                    : show_result(i18n.t("Победа: %s", result.winner), true);
}

void OlympiadWindow::take_message(const ServerMessage& message) {
    constexpr int FIGHT_S = 300, BACK_S = 20;
    std::int64_t number = 0;
    for (const Argument& argument : message.arguments)
        if (is_number(argument)) number = argument.number;
    const std::string first =
        message.arguments.empty() ? "" : shown_argument(*this, message.arguments[0]);
    const auto& i18n = service<I18n>();
    switch (message.id) {
        case 1492:
            begin_phase(Phase::to_stadium, number);
            break;
        case 1495:
            begin_phase(Phase::preparation, number);
            break;
        case 1496:
            // The length of the fight is not taken from the message: the countdown starts at 5:00.
            begin_phase(Phase::fight, FIGHT_S);
            play_event(*this, "sys_battle_start");
            break;
        case 1497:
            show_result(i18n.t("Победа: %s", first), true);
            begin_phase(Phase::way_back, BACK_S);
            break;
        case 1498:
            show_result(i18n.t("Ничья"), false);
            begin_phase(Phase::way_back, BACK_S);
            break;
        case 1499:
            begin_phase(Phase::way_back, number);
            break;
        case 1657:
        case 1658:
            // Points are added to the result already there: a win of X and then 12 points read
            // "Победа: X; X +12 очк.".
            result_ += (result_.empty() ? "" : "; ") +
                       i18n.t("%s %s%d очк.", first, message.id == 1657 ? "+" : "-", number);
            break;
        default:
            // Returns rather than breaks, so that the many messages unrelated to the arena don't
            // cause a redraw.
            return;
    }
    show_all();
}

// Sets a deadline on the clock: 20 seconds become 20000 ms from now. The count comes from the
// server and is 64 bits wide, so the product and the sum stop at the limit instead of overflowing.
// A new phase replaces the old one whatever that was.
void OlympiadWindow::begin_phase(Phase phase, std::int64_t seconds) {
    phase_ = phase;
    until_ms_ = saturated_sum(service<Clock>().ms(), saturated_product(seconds, 1000));
}

// Clears a phase 3 s after its deadline, but only outside a match. While mode_ is set, the phase
// stays until a message changes it, with its countdown standing at 0.
void OlympiadWindow::end_phase() {
    constexpr int SHOWN_MS = 3000;
    if (phase_ == Phase::none || mode_ != 0 || service<Clock>().ms() <= until_ms_ + SHOWN_MS)
        return;
    phase_ = Phase::none;
    show_all();
}

// Replaces the former result and starts the banner's time anew; update() fades the banner out and
// hides it.
void OlympiadWindow::show_result(std::string text, bool win) {
    banner_s_ = 7;
    banner_.set_text(as_is(text));
    play_event(*this, win ? "sys_fishing_success" : "sys_battle_count");
    log::print("[oly] итог: {}", text);
    // Moved from last, since the banner and the log above still read it.
    result_ = std::move(text);
}

// --- looking on ---

void OlympiadWindow::take_enter(const ObserverModeEnter& enter) {
    // Only the first message starts the observer. A further one while observing just jumps, and
    // the camera the player has chosen stays.
    if (!std::exchange(observing_, true)) observer_.begin(Observer::Camera::free);
    service<Net>().send(Appearing{});
    observer_.jump(enter.pos);
    show_all();
}

void OlympiadWindow::take_leave(const ObserverModeLeave& leave) {
    observing_ = false;
    fighters_.clear();  // the camera would go back to them until the mode ends, too
    show_panels();
    service<Net>().send(Appearing{});
    // With the fighters gone, aim() has nobody to follow and stays at this place, even if the mode
    // is still that of a spectator. show_all() comes after it, as it may end the observer.
    observer_.jump(leave.pos);
    show_all();
}

// The arena's mode is checked first, because it has a request of its own and both states may hold
// at once. Nothing is sent when the player watches nothing.
void OlympiadWindow::leave_observation() {
    auto& net = service<Net>();
    if (mode_ == OlympiadMode::SPECTATOR)
        net.send(OlympiadObserverLeaveRequest{});
    else if (observing_)
        net.send(ObserverLeaveRequest{});
}

void OlympiadWindow::ask_for_matches() { service<Net>().send(OlympiadMatchListRequest{}); }

// --- what is shown of it ---

std::string OlympiadWindow::phase_text() const {
    const auto& i18n = service<I18n>();
    // Whole seconds, rounded down and never below 0: 1999 ms left show as 1. For a fight, 125 s
    // give 2:05.
    const std::int64_t left = std::max<std::int64_t>(0, until_ms_ - service<Clock>().ms()) / 1000;
    switch (phase_) {
        case Phase::to_stadium:
            return i18n.t("Перенос на стадион через %d с", left);
        case Phase::preparation:
            return i18n.t("Матч начнётся через %d с", left);
        case Phase::fight:
            return i18n.t("Бой: %d:%02d", left / 60, left % 60);
        case Phase::way_back:
            return mode_ == OlympiadMode::SPECTATOR ? i18n.t("Матч окончен")
                                                    : i18n.t("Возврат в город через %d с", left);
        case Phase::none:
            break;
    }
    return "";
}

// Those who fight see the other side alone.
void OlympiadWindow::show_panels() {
    // panels_ points at children of the grid, so both are emptied together; a pointer kept longer
    // would dangle.
    panels_grid_.free_children();
    panels_.clear();
    const bool fights = mode_ == OlympiadMode::BLUE || mode_ == OlympiadMode::RED;
    // Going by side puts blue before red, in whatever order the fighters were told of.
    for (const int side : {OlympiadMode::BLUE, OlympiadMode::RED})
        for (const auto& [obj, fighter] : fighters_) {
            if (fighter.info.side != side) continue;
            if (fights && (side == mode_ || obj == service<Net>().player_obj_id())) continue;
            panels_[obj] = &panels_grid_.make<FighterPanel>(fighter.info);
            // A new panel knows no effects, so it gets those stored with the fighter.
            panels_[obj]->show_effects(fighter.effects);
        }
    set_columns(MOST_COLUMNS);
}

void OlympiadWindow::set_columns(int most) {
    // At least one column even without panels; two panels with three allowed give two, five give
    // three.
    panels_grid_.set_columns(std::clamp(static_cast<int>(panels_.size()), 1, most));
}

void OlympiadWindow::show_all() {
    // The one place where watching ends, reached after every change of mode_ or observing_. The
    // check of visibility keeps end() from running for somebody who never watched, as it changes
    // the walker and shows the avatar.
    if (!looks_on() && observer_.visible()) observer_.end();
    observer_.fighters.clear();
    for (const auto& [obj, fighter] : fighters_) observer_.fighters.push_back(obj);

    // A match keeps the HUD up by itself; outside of one, only a phase whose deadline is still
    // ahead does.
    const bool active = mode_ != 0 || (phase_ != Phase::none && service<Clock>().ms() < until_ms_);
    hud_.set_visible(active && (!fighters_.empty() || phase_ != Phase::none));
    panels_grid_.set_visible(mode_ != 0);
    if (is_open()) show_status();
}

void OlympiadWindow::show_status() {
    const auto& i18n = service<I18n>();
    std::string text;
    const auto add = [&](const std::string& line) {
        // Empty lines are skipped, as phase_text() gives one when there is no phase.
        if (!line.empty()) text += (text.empty() ? "" : "\n") + line;
    };
    const bool idle = mode_ == 0 && !observing_;
    if (mode_ == 0) add(i18n.t(observing_ ? "Наблюдение." : "Вы не участвуете в матче."));
    if (mode_ == OlympiadMode::BLUE) add(i18n.t("Участник матча, сторона: синие."));
    if (mode_ == OlympiadMode::RED) add(i18n.t("Участник матча, сторона: красные."));
    if (mode_ == OlympiadMode::SPECTATOR) add(i18n.t("Наблюдение за матчем олимпиады."));
    add(phase_text());
    if (!result_.empty()) add(i18n.t("Итог: %s", result_));
    if (idle)
        add(
            i18n.t("Записаться на бой и смотреть бои можно у распорядителя арены в городе. Кнопка "
                   "«Список матчей» показывает идущие бои (наблюдать можно из списка)."));
    status_->set_text(as_is(text));
    list_->clear();
    for (const auto& [obj, fighter] : fighters_) {
        // The names are bound by position, so they must keep the order and number of
        // OlympiadFighter's fields; a swap of two numbers there would compile and show wrong
        // values.
        const auto& [side, id, name, class_id, hp, max_hp, cp, max_cp] = fighter.info;
        const std::string title = peoples::class_title(*this, class_id);
        list_->rows.make<Paragraph>(
            as_is(fill("%s  (%s)   CP %d/%d   HP %d/%d", name, title, cp, max_cp, hp, max_hp)), 18,
            side_colour(side));
    }
    leave_->set_visible(looks_on());
}

}  // namespace kv
