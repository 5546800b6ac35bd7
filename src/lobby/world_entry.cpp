/*
 * Takes a chosen character into the world, with one repeated request after an unexplained refusal
 * and one reconnection if the server stays silent. begin() asks over the open connection or makes
 * a new one; inspect() is handed the packets and looks for a refusal, while update() measures the
 * silence. After a reconnection the new character list must be given to resume(), which asks
 * again. Failures end in fail(), which returns to idle and emits the text for the player.
 */
#include "lobby/world_entry.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/device.h"
#include "core/i18n.h"
#include "core/login_servers.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "kit/server_message.h"
#include "net/game_client.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

constexpr int TIMEOUT = 20;     // seconds without an answer
constexpr int LONGEST = 60;     // seconds while other packets still come
constexpr int QUIET_MS = 5000;  // no packet for so long: none comes any more
constexpr double RETRY_AFTER = 1.5;
constexpr std::size_t SHOWN = 200;  // characters of what the server says

constexpr auto NO_ANSWER = "Сервер не отвечает на вход персонажа. Попробуйте ещё раз.";
constexpr auto REFUSED = "Сервер не пустил персонажа в игру. Попробуйте ещё раз.";

}  // namespace

// --- asking ---

void WorldEntry::begin(int slot, const std::string& name) {
    slot_ = slot;
    name_ = name;
    reconnected_ = false;
    const GameClient* game = service<Net>().game();
    if (game && game->connection().is_open())
        select();
    else
        reconnect("соединение закрыто");  // untranslated
}

// Starts a fresh attempt for begin() and resume(), and needs a game session. Stopping the timer
// keeps a retry left from before from sending a second request.
void WorldEntry::select() {
    next_step_.stop();
    state_ = State::entering;
    elapsed_ = 0;
    retried_ = false;
    inspecting_ = true;
    explanation_.reset();
    service<Net>().game()->select_character(slot_);
}

// --- what the server answers ---

bool WorldEntry::inspect(ByteView packet) {
    if (state_ != State::entering || !inspecting_) return false;
    // The full copy lets refused() find this very packet in the backlog.
    const Bytes whole(packet.begin(), packet.end());
    if (is<ScreenMessage>(packet)) {
        const std::string said = words_of(*this, read<ScreenMessage>(packet));
        explanation_ = {text::cut(said, SHOWN),
                        "экранное сообщение: " + text::cut(said, 80),  // untranslated
                        whole};
    } else if (is<NpcPage>(packet)) {
        explanation_ = {text::cut(words_of(read<NpcPage>(packet)), SHOWN),
                        "окно сервера (0x0F)",  // untranslated
                        whole};
    } else if (is<ActionRefused>(packet)) {
        refused();
        return true;
    } else {
        inspecting_ = false;
    }
    return false;
}

// With an explanation it fails at once and shows the server's words. Without one, the first
// refusal leads to another request after 1.5 seconds and the second is final.
void WorldEntry::refused() {
    const auto& i18n = service<I18n>();
    if (const auto said = std::exchange(explanation_, {})) {
        // These words reach the player through fail(), so the packet needn't wait in the backlog
        // as well.
        std::erase(service<Net>().backlog, said->packet);
        return fail(said->text.empty() ? i18n.t(REFUSED) : said->text, said->reason);
    }
    if (retried_) return fail(i18n.t(REFUSED), "ActionFail после повтора");  // untranslated
    retried_ = true;
    // Gives the second request the full time limit, though the pause before it counts too.
    elapsed_ = 0;
    note(fmt::format("ActionFail, повтор через {:.1f} с", RETRY_AFTER));
    next_step_ = after(RETRY_AFTER, [this] {
        // Looked up again, as the session may have gone during the pause.
        if (auto* game = service<Net>().game()) game->select_character(slot_);
    });
}

void WorldEntry::update(double) {
    if (state_ != State::entering) return;
    elapsed_ += tree().clock().awake_dt();
    const GameClient* game = service<Net>().game();
    if (elapsed_ < TIMEOUT || !game) return;
    const auto quiet = game->select_quiet_ms();
    // After 20 seconds it waits on only while packets are fresh: at 25 seconds a packet 2 seconds
    // old prolongs the wait, one 6 seconds old doesn't. At 60 seconds it ends regardless. A
    // negative value doesn't count as a recent packet.
    if (elapsed_ < LONGEST && quiet >= 0 && quiet < QUIET_MS) return;
    note(fmt::format("за {} с пришло: {}", TIMEOUT, game->select_summary()));
    const std::string silence = fmt::format("нет ответа за {} с", TIMEOUT);
    if (reconnected_)
        fail(service<I18n>().t(NO_ANSWER), silence);
    else
        reconnect(silence);
}

// --- on another connection ---

void WorldEntry::reconnect(const std::string& reason) {
    reconnected_ = true;
    state_ = State::reconnecting;
    note(reason + " - переподключение");
    status.emit(service<I18n>().t("Сервер не ответил. Переподключение..."));
    const auto& last = service<Net>().last_login;
    reconnect_after(last ? service<LoginServers>().cooldown_seconds(last->host) : 0);
}

// Calls itself once a second with one less: 2 shows 2, then 1, then connects. The timer sits in
// next_step_, so stop() also breaks off the countdown.
void WorldEntry::reconnect_after(int seconds) {
    const auto& i18n = service<I18n>();
    if (seconds > 0) {
        status.emit(i18n.t("Защита сервера: подключение через %d с", seconds));
        next_step_ = after(1, [this, seconds] { reconnect_after(seconds - 1); });
    } else if (!service<Net>().reconnect()) {
        fail(i18n.t(NO_ANSWER), "нет данных для переподключения");  // untranslated
    }
}

// The slot is the place in the new list, which may differ from the old one. If the name isn't
// there, it becomes idle and returns none without emitting failed, so the caller has to tell the
// player.
std::optional<int> WorldEntry::resume(const std::vector<CharacterSummary>& list) {
    const auto found = std::ranges::find(list, name_, &CharacterSummary::name);
    state_ = State::idle;
    if (found == list.end()) {
        note(fmt::format("после переподключения персонаж не найден ({} в списке)", list.size()));
        return {};
    }
    slot_ = static_cast<int>(found - list.begin());
    select();
    return slot_;
}

// --- failures ---

void WorldEntry::connection_failed(const std::string& text) {
    // Asked before fail(), which sets the state to idle.
    const char* what = reconnecting() ? "переподключение" : "сеть";  // untranslated
    fail(text, fmt::format("{}: {}", what, text));
}

void WorldEntry::stop() {
    state_ = State::idle;
    next_step_.stop();
}

void WorldEntry::fail(const std::string& shown, const std::string& reason) {
    // Stopped before the signal, so that a listener may call begin() at once without having its
    // new attempt cancelled.
    stop();
    note("отказ: " + reason);
    failed.emit(shown);
}

void WorldEntry::note(const std::string& text) {
    service<Device>().note("выбор персонажа: " + text);
}

}  // namespace kv
