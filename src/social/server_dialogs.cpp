/*
 * Turns the server's questions into panels and sends back what the player answers. Invitations go
 * through ask() into one queue, of which the front is shown; its answer, its timeout or the
 * go-back action all end in answer_question(), which brings up the next. Confirm requests skip the
 * queue and open a modal window of their own. The player's death shows the death panel, and his
 * revival hides it along with the confirm requests that came meanwhile.
 */
#include "social/server_dialogs.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "core/power.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/ui.h"
#include "kit/forms.h"
#include "kit/hud_element.h"
#include "kit/hud_guest.h"
#include "kit/modal.h"
#include "kit/palette.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "social/death_panel.h"
#include "social/question_messages.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

// For the invitations, whose messages carry no time limit; a ConfirmRequest brings its own.
constexpr int INVITATION_SECONDS = 15;

}  // namespace

ServerDialogs::ServerDialogs() : death_(make<DeathPanel>()) {}

void ServerDialogs::ready() {
    mark_taken(death_);
    death_.set_style(Box::panel, service<UiStyle>().window(0.92f, 16));
    auto& net = service<Net>();
    net.on(*this, &ServerDialogs::take_clan);
    net.on(*this, &ServerDialogs::take_alliance);
    net.on(*this, &ServerDialogs::take_friend);
    net.on(*this, &ServerDialogs::take_channel);
    net.on(*this, &ServerDialogs::take_duel);
    net.on(*this, &ServerDialogs::take_request);
    net.on(*this, &ServerDialogs::take_death);
    net.on(*this, &ServerDialogs::take_revival);
    // This timer both redraws the seconds and lets questions expire, so an answer of no may come
    // up to half a second late.
    every(0.5, [this] { show_time(); });
}

// --- the questions that wait ---

void ServerDialogs::ask(Phrase text, int seconds, std::function<void(bool)> on_answer,
                        Phrase title) {
    // Charges the time passed so far to the questions already waiting. Were the new one added
    // first, it would lose time from before it was asked.
    count_down();
    std::optional<std::int64_t> left_ms;
    // With 0 or fewer seconds left_ms stays empty, and the question waits until it is answered.
    if (seconds > 0) left_ms = seconds * 1000LL;
    questions_.push_back({std::move(text), std::move(title), std::move(on_answer), left_ms});
    if (panel_)
        show_time();
    else
        show_next();
}

void ServerDialogs::answer_question(bool yes) {
    if (questions_.empty()) return;
    // The callback is taken out and the question removed before the call, because the callback may
    // itself call ask() and change the queue.
    const auto on_answer = std::move(questions_.front().on_answer);
    questions_.pop_front();
    if (panel_) panel_->set_visible(false), panel_->free();  // its place is free at once
    panel_ = {};
    on_answer(yes);
    // If the callback asked something, ask() has already put up a panel, and a second one must not
    // follow.
    if (!panel_) show_next();
}

bool ServerDialogs::on_go_back() {
    if (!panel_) return false;
    answer_question(false);
    return true;
}

void ServerDialogs::show_next() {
    if (questions_.empty()) return;
    const Waiting& next = questions_.front();
    // The time of a question runs while it waits behind others, so it may be over before its turn.
    // Answering no leads back here for the next one, until one with time left is found or the
    // queue is empty.
    if (next.left_ms && *next.left_ms <= 0) return answer_question(false);

    auto& panel = make<Panel>(service<UiStyle>().window(0.92f, 12));
    panel_ = panel;
    auto& parts = panel.make<Grid>(2, Vec2(12, 8));
    auto& texts = expand(parts.make<Column>(4.0f, Align::centre));
    Control* title = next.title.empty() ? nullptr : &texts.make<Label>(next.title, 17, GOLD);
    auto& text = texts.make<kv::Paragraph>(next.text, 19, TEXT);
    status_ = &texts.make<Label>("", 16, DIM);
    auto& answers = parts.make<Row>(12.0f);
    std::vector<Control*> buttons;
    for (const bool yes : {true, false})
        buttons.push_back(&expand(answers.make<PushButton>(
            yes ? "Да" : "Нет", [this, yes] { answer_question(yes); }, Vec2(118, 60), 21.0f)));
    // Makes a task that applies one layout. The tasks are kept after this call ends, so they copy
    // the numbers and pointers, and refer only to controls that live inside the panel.
    const auto look = [&, buttons](int columns, float width, Vec2 button_size) {
        return [&panel, &parts, &text, title, buttons, columns, width, button_size] {
            panel.set_min_size({width, 0});
            parts.set_columns(columns);
            if (title) title->set_visible(columns > 1);  // the text tells it, too
            text.set_style(Measure::font_size, columns > 1 ? 19 : 17);
            for (Control* button : buttons) button->set_min_size(button_size);
        };
    };
    // Three layouts, from wide to narrow: 620 with the buttons beside the text, then 340 and 240
    // with the buttons below it and no title.
    panel
        .make<HudGuest>(Vec2(0.5f, 0), Vec2(0, 132),
                        std::vector<Task>{look(2, 620, {118, 60}), look(1, 340, {118, 48}),
                                          look(1, 240, {100, 40})})
        .above_windows = true;
    show_time();
    raise_module(*this);
}

// Only while the player can see what he is asked.
void ServerDialogs::count_down() {
    const std::int64_t now = tree().clock().awake_ms();
    // counted_ms_ moves on even when the world is covered, so that the covered time is dropped
    // instead of being charged later in one piece.
    const std::int64_t passed = now - std::exchange(counted_ms_, now);
    // All waiting questions lose time, not just the shown one. If a second invitation comes 5 s
    // after the first, and the first is answered at 12 s, the second has 15 - 7 = 8 s left.
    if (service<Power>().world.covered) return;
    for (Waiting& question : questions_)
        if (question.left_ms) *question.left_ms -= passed;
}

void ServerDialogs::show_time() {
    count_down();
    if (!panel_) return;
    // A panel exists only while its question is at the front, so the queue is not empty here.
    const auto left_ms = questions_.front().left_ms;
    if (left_ms && *left_ms <= 0) return answer_question(false);
    const std::size_t others = questions_.size() - 1;
    // Rounded up, so that the display does not reach 0 while time is left: 14500 ms shows 15, and
    // 1 ms shows 1.
    const std::int64_t seconds = (left_ms.value_or(0) + 999) / 1000;
    // Hidden when there is neither a limit nor another question; the text set below is then not
    // seen.
    status_->set_visible(left_ms || others);
    if (left_ms && others)
        status_->set_text("%d с  ·  ещё заявок: %d", seconds, others);
    else if (left_ms)
        status_->set_text("%d с", seconds);
    else
        status_->set_text("ещё заявок: %d", others);
}

// --- who asks ---

void ServerDialogs::take_clan(const ClanInvitation& invitation) {
    auto* world = tree().find_service<World>();
    // The message has just an object id. The name is found only if the world exists and knows that
    // actor; otherwise a general word stands in for it.
    const Actor* from = world ? world->entities.actor(invitation.from) : nullptr;
    const std::string name = from ? from->info.name : service<I18n>().t("Игрок");
    ask(
        {"%s приглашает вас в клан «%s». Вступить?", name, invitation.clan}, INVITATION_SECONDS,
        [this](bool yes) { service<Net>().send(ClanAnswer{yes}); }, "Клан");
}

void ServerDialogs::take_alliance(const AllianceInvitation& invitation) {
    ask(
        {"%s приглашает ваш клан в альянс «%s». Вступить?", invitation.from, invitation.alliance},
        INVITATION_SECONDS, [this](bool yes) { service<Net>().send(AllianceAnswer{yes}); },
        "Альянс");
}

void ServerDialogs::take_friend(const FriendInvitation& invitation) {
    ask(
        {"%s хочет добавить вас в друзья. Согласиться?", invitation.from}, INVITATION_SECONDS,
        [this](bool yes) { service<Net>().send(FriendAnswer{yes}); }, "Друзья");
}

void ServerDialogs::take_channel(const ChannelInvitation& invitation) {
    ask(
        {"%s приглашает вашу группу в командный канал. Вступить?", invitation.from},
        INVITATION_SECONDS, [this](bool yes) { service<Net>().send(ChannelAnswer{yes}); },
        "Командный канал");
}

void ServerDialogs::take_duel(const DuelInvitation& invitation) {
    // Copied for the callback, since the answer has to repeat which kind of duel it is about.
    const std::int32_t of_parties = invitation.of_parties;
    const auto whom = service<I18n>().t(of_parties ? "вашу группу" : "вас");
    ask(
        {"%s вызывает %s на дуэль. Принять?", invitation.from, whom}, INVITATION_SECONDS,
        [this, of_parties](bool yes) {
            service<Net>().send(DuelAnswer{of_parties, yes});
        },
        "Дуэль");
}

// Builds the question from a system message and its arguments. The message id and the request
// number go back with the answer, a missing number as 0.
void ServerDialogs::take_request(const ConfirmRequest& request) {
    Value::List arguments;
    std::string listed;
    for (const auto& argument : request.message.arguments) {
        const std::string text = shown_argument(*this, argument);
        arguments.emplace_back(text);
        // The arguments joined by spaces, for the case below where the message has no text to put
        // them in.
        listed += (listed.empty() ? "" : " ") + text;
    }
    const std::int32_t id = request.message.id;
    std::string text = service<GameData>().sysmsg(id, arguments);
    if (text.starts_with("SystemMessage")) text = service<I18n>().t("Подтвердить? %s", listed);
    // Milliseconds rounded up to whole seconds: 1500 gives 2. Absent, zero and negative times all
    // give 0; the long long sum cannot overflow.
    const int seconds = static_cast<int>((std::max(0, request.ms.value_or(0)) + 999LL) / 1000);
    const Ref<Control> writing = ui().input.focused();  // he goes on when he has answered
    ModalFrame& question =
        ask_yes_no(*this, {.text = as_is(text), .seconds = seconds},
                   [this, id, number = request.request.value_or(0), writing](bool yes) {
                       service<Net>().send(ConfirmAnswer{id, yes, number});
                       if (writing && writing->shown()) writing->grab_focus();
                   });
    // Remembered only while the death panel is up, so that take_revival() leaves alone the
    // questions that came before the death.
    if (death_.visible()) asked_while_dead_.emplace_back(question);
}

// --- death ---

bool ServerDialogs::is_me(std::int32_t obj) const {
    // An id of 0 matches nobody, even if the player's own id is still 0.
    return obj != 0 && obj == service<Net>().player_obj_id();
}

void ServerDialogs::take_death(const OwnDeath& death) {
    if (!is_me(death.obj_id)) return;
    death_.show(death);
    raise_module(*this);
}

void ServerDialogs::take_revival(const Revived& revived) {
    if (!is_me(revived.obj_id)) return;
    death_.set_visible(false);
    // The list is emptied before the first dismissal, so nothing that follows from one can meet
    // the old entries. A question already answered may be gone, hence the check of the reference.
    for (const auto& question : std::exchange(asked_while_dead_, {}))
        if (question) question->dismiss();  // whether he wants to be raised
}

}  // namespace kv
