/*
 * Opens a dialog when the connection is lost and tries to get the player back to where he was.
 * reconnect starts an attempt, and signals of Net carry it on: a failure leads to another address,
 * another automatic try or the end, while a list of characters leads into the world or to the
 * character screen. busy_ tells whether an attempt is under way, and set_busy clears what belongs
 * to the last one, so it has to be called at each start and end. close leaves the count of
 * automatic tries with Net, where the next dialog finds it.
 */
#include "hud/disconnect_dialog.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/config.h"
#include "core/device.h"
#include "core/i18n.h"
#include "core/login_servers.h"
#include "core/support.h"
#include "engine/base/flow.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/scenes.h"
#include "engine/base/text.h"
#include "engine/ui/label.h"
#include "engine/ui/ui.h"
#include "faces/reconnected.h"
#include "faces/scene_names.h"
#include "kit/loading_cover.h"
#include "kit/palette.h"
#include "kit/server_message.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"
#include "net/game_client.h"
#include "net/login_client.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

constexpr int LAYER = 121;  // above the interface and what covers it while it loads
constexpr auto NO_LOGIN = "Нет данных последнего входа - войдите заново";

// How the last loss ended, kept with the session. When the repaired line is soon lost again, this
// counts on, unless the player has seen to it himself: a server that drops everybody at once is not
// to be called for ever.
struct LastRepair {
    Ref<GameClient> line;  // the repaired one
    // Zero when the player pressed the button himself.
    int auto_tries;
    std::int64_t ended_ms;
};
constexpr int SOON_MS = 60'000;

}  // namespace

// The members are initialised in the order of their declaration, and the column has to stay first:
// the texts and buttons are made inside it.
struct DisconnectDialog::Form : ColourRect {
    Form(DisconnectDialog& owner, UiStyle& style, const std::string& why)
        : ColourRect(BLACK.with_alpha(0.6f)),
          column(make_column(style)),
          reason(add_text(why, 20, TEXT)),
          status(add_text("", 18, DIM)),
          reconnect(column.make<PushButton>(
              "Переподключиться",
              [&owner] {
                  // Makes close store no automatic tries, so a later loss starts with a full
                  // count.
                  owner.by_hand_ = true;
                  owner.tried_addresses_.clear();  // those that were dead may have come back
                  owner.reconnect();
              },
              Vec2(560, 64), 22)),
          support(column.make<PushButton>(
              "Скопировать лог и написать в поддержку", [&owner] { owner.copy_log(); },
              Vec2(560, 58))) {
        fill_parent();
        catches = Catch::stop;
        set_theme(style.theme());
        auto& leave = column.make<PushButton>(
            "На экран входа", [&owner] { owner.back_to_login(); }, Vec2(560, 58));
        // Made last but moved up, so that the support button comes at the very bottom. That one is
        // hidden until an attempt has been given up.
        leave.move_to(support.index());
        support.set_visible(false);
    }

    Column& column;
    Paragraph &reason, &status;
    Button &reconnect, &support;

private:
    Column& make_column(UiStyle& style) {
        auto& panel = make<Panel>(style.window(0.97f, 20));
        panel.dock({0.5f, 0.5f});
        panel.set_min_size({620, 0});
        auto& rows = panel.make<Column>(14);
        rows.make<Label>("Соединение с сервером потеряно", 26, GOLD).set_align(Align::centre);
        return rows;
    }
    Paragraph& add_text(std::string text, float size, Colour colour) {
        auto& made = column.make<Paragraph>(std::move(text), size, colour);
        made.set_align(Align::centre);
        return made;
    }
};

void DisconnectDialog::follow(Net& net) {
    net.connection_lost.connect(net, [&net](const std::string& reason) {
        // One dialog is enough: a further loss while it is open only changes the reason it shows.
        if (auto* open = net.child<DisconnectDialog>())
            open->form_.reason.set_text(reason);
        else
            net.make<DisconnectDialog>(net, reason);
    });
}

DisconnectDialog::DisconnectDialog(Net& net, const std::string& reason)
    : CanvasLayer(LAYER), net_(net), form_(make<Form>(*this, net.service<UiStyle>(), reason)) {
    log::print("[net] табличка «Соединение потеряно»: {}", reason);
}

DisconnectDialog::~DisconnectDialog() = default;

void DisconnectDialog::ready() {
    net_.status.connect(*this, [this](const std::string& text) {
        // Words that come after an attempt has ended would otherwise cover its result.
        if (busy_) form_.status.set_text(text);
    });
    net_.failed.connect(*this, &DisconnectDialog::take_failure);
    net_.characters.connect(*this, &DisconnectDialog::take_characters);
    net_.entered.connect(*this, [this](const Me&) {
        log::print("[net] переподключено, вход в мир");
        change_scene_covered(*service<Scenes>().current(), scene::WORLD);
        close();
    });

    // Whatever the player was holding or typing has ended, and he must choose what is offered.
    Input& input = service<Ui>().input;
    input.cancel_all();
    input.focus(nullptr);
    input.listen_unhandled(*this, [](Event& event) {
        if (auto* key = std::get_if<KeyEvent>(&event)) key->taken = true;
    });

    const auto* last = net_.extra<LastRepair>();
    // The count is taken over only if the line now lost is the repaired one and less than a minute
    // has passed. With two tries taken over none is left, and the dialog waits for the player.
    if (last && last->line == net_.game() && tree().clock().ms() - last->ended_ms < SOON_MS)
        auto_tries_ = last->auto_tries;
    set_busy(false);
    if (!net_.last_login) form_.status.set_text(NO_LOGIN);
    // The hook's leading number is the delay in seconds, and its attempt takes the place of the
    // automatic one.
    if (const auto hook = service<Config>().hook("TYV_NET_RECONNECT"); !hook.empty())
        after_real(leading_real(hook), [this] { reconnect(); });
    else if (can_auto_reconnect())
        // The clients still have to say that they have failed.
        defer([this] { auto_reconnect(); });
}

// --- an attempt ---

bool DisconnectDialog::can_auto_reconnect() const {
    // Counts automatic tries alone; the button can be pressed as often as the player likes.
    constexpr int MOST = 2;
    const bool sent_away = net_.game() && net_.game()->sent_away();
    return net_.last_login && auto_tries_ < MOST && !sent_away;
}

void DisconnectDialog::auto_reconnect() {
    ++auto_tries_;
    by_hand_ = false;
    log::print("[net] автопереподключение ({})", auto_tries_);
    service<Device>().note("сеть: автопереподключение после обрыва");
    reconnect();
}

Flow DisconnectDialog::reconnect() {
    static constexpr double WATCHDOG = 75;  // seconds
    // The flag is set before the first wait, so a second call during the countdown returns at
    // once.
    if (busy_) co_return;
    set_busy(true);
    const std::string host = net_.last_login ? net_.last_login->host : "";
    // Waits out the cooldown in steps of one second so that the text can count along: 3, 2, 1, and
    // then the attempt begins.
    for (int left = service<LoginServers>().cooldown_seconds(host); left > 0; --left) {
        form_.status.set_text("Защита сервера: подключение через %d с", left);
        co_await seconds(1);
    }
    form_.status.set_text("Подключение...");
    log::print("[net] переподключение");
    if (!net_.reconnect()) {
        set_busy(false);
        form_.status.set_text(NO_LOGIN);
        co_return;
    }
    // Ends an attempt of which nothing more is heard. Any outcome that goes through set_busy stops
    // this timer.
    next_step_ = after_real(WATCHDOG, [this] {
        log::print("[net] переподключение: нет итога за {:.0f} с", WATCHDOG);
        const auto& i18n = service<I18n>();
        give_up(i18n.t("Нет связи с сервером входа: %s", i18n.t("сервер не отвечает")));
    });
}

// Stops both timers, stops listening for answers and forgets what the server said, so nothing left
// from one attempt can act on the next. The button is off during an attempt and also when there is
// no login to repeat.
void DisconnectDialog::set_busy(bool busy) {
    busy_ = busy;
    next_step_.stop();
    second_entry_.stop();
    entries_ = 0;
    said_.clear();
    answer_.cut();
    form_.reconnect.set_disabled(busy || !net_.last_login);
}

void DisconnectDialog::give_up(const std::string& reason) {
    set_busy(false);
    last_error_ = reason;
    form_.status.set_text(reason + "\n" +
                          service<I18n>().t("Можно повторить через несколько секунд."));
    form_.support.set_visible(true);
}

void DisconnectDialog::take_failure(const std::string& reason) {
    constexpr double PAUSE = 3;  // seconds
    // A failure reported outside an attempt changes nothing here.
    if (!busy_) return;
    const LoginClient* login = net_.login();
    // Only a login server that was not reached, or that dropped the line early, is a reason to try
    // another address; after any other failure the address has served its purpose.
    const bool unreached = login && (!login->reached() || login->dropped_early);
    log::print("[net] переподключение не удалось: {}", reason);
    set_busy(false);
    last_error_ = reason;
    if (unreached && take_next_address()) {
        form_.status.set_text("Сервер входа не отвечает - пробуем резервный адрес...");
        // Deferred so that the clients can finish failing before the next attempt starts.
        defer([this] { reconnect(); });
    } else if (auto_tries_ > 0 && can_auto_reconnect()) {
        form_.status.set_text(reason + "\n" + service<I18n>().t("Подключение..."));
        next_step_ = after_real(PAUSE, [this] { auto_reconnect(); });
    } else {
        give_up(reason);
    }
}

// Needs last_login to be set, and writes the next address into it for reconnect to use. With the
// addresses A, B and C and a login through A, the first call gives B, the second C, and the third
// returns false, as all are in the set by then.
bool DisconnectDialog::take_next_address() {
    const LoginAddress last{net_.last_login->host, net_.last_login->port};
    tried_addresses_.insert(last.text());
    for (const RealmEntry& realm : service<LoginServers>().listed()) {
        const auto addresses = LoginServers::addresses(realm);
        if (std::ranges::find(addresses, last) == addresses.end()) continue;
        const auto next = std::ranges::find_if(addresses, [this](const LoginAddress& address) {
            return !tried_addresses_.contains(address.text());
        });
        if (next == addresses.end()) continue;
        net_.last_login->host = next->host;
        net_.last_login->port = next->port;
        // Notes the place in the list, counted from 1, and not the address itself.
        service<Device>().note(fmt::format("сеть: переподключение через адрес входа {}",
                                           next - addresses.begin() + 1));
        return true;
    }
    return false;
}

// --- back in the game ---

void DisconnectDialog::take_characters(const std::vector<CharacterSummary>& list) {
    if (!busy_) return;
    const Me& me = net_.me;  // as he was in the world, if he was
    // An empty name or an id of 0 matches nobody, so without a character from before, the player
    // ends at the character screen.
    const auto mine = std::ranges::find_if(list, [&me](const CharacterSummary& character) {
        return (!me.name.empty() && character.name == me.name) ||
               (me.obj_id != 0 && character.obj_id == me.obj_id);
    });
    if (mine != list.end()) {
        form_.status.set_text("Вход персонажем %s...", me.name);
        const int slot = static_cast<int>(mine - list.begin());
        // The first list of an attempt leads to the entry. Another one after that means that the
        // server has sent him back, and counts as a refusal.
        return entries_ == 0 ? enter_world(slot) : take_refusal(slot);
    }
    log::print("[net] переподключено к персонажам ({} в списке)", list.size());
    // Forgotten before the character screen takes over, since the former character is not in the
    // list.
    net_.me = {};
    Node& screen = *service<Scenes>().current();
    if (auto* lobby = dynamic_cast<Reconnected*>(&screen))
        lobby->reconnected();
    else
        change_scene_covered(screen, scene::CHARACTERS);
    close();
}

void DisconnectDialog::enter_world(int slot) {
    GameClient& game = *net_.game();
    ++entries_;
    game.select_character(slot);
    // Cuts the listener of the entry before, so that one packet is not handled twice.
    answer_.cut();
    answer_ = game.packet.connect(*this, [this, slot](ByteView body) {
        constexpr std::size_t SHOWN = 200;  // characters
        const bool page = is<NpcPage>(body);
        // A text alone decides nothing: it is kept until the refusal comes and then serves as its
        // reason. Any packet other than a text or a refusal means that the entry goes on, and ends
        // both the listening and the planned second entry.
        if (page || is<ScreenMessage>(body)) {  // says why it refuses
            said_ = text::cut(
                page ? words_of(read<NpcPage>(body)) : words_of(*this, read<ScreenMessage>(body)),
                SHOWN);
            return;
        }
        if (is<ActionRefused>(body)) return take_refusal(slot);
        second_entry_.stop();
        answer_.cut();
    });
}

// A server that still has him in the world refuses him, or sends the list once more, until it has
// noticed the loss.
void DisconnectDialog::take_refusal(int slot) {
    constexpr double PAUSE = 1.5;  // seconds
    // Words from the server end the attempt at once, without a second entry. They are moved out
    // first, because set_busy clears said_ while the reason is still needed.
    if (!said_.empty()) return take_failure(std::exchange(said_, {}));
    // A list and a refusal may both come for one entry, and the second entry is to be planned only
    // once.
    if (second_entry_.running()) return;
    const bool let_in = net_.game()->lets_in();
    // One more entry after the first, and then it is a failure.
    if (entries_ == 1)
        second_entry_ = after_real(PAUSE, [this, slot, let_in] {
            // If the client was not being let in at the refusal but is by now, the first entry has
            // worked after all and must not be repeated.
            if (let_in || !net_.game()->lets_in()) enter_world(slot);
        });
    else
        take_failure(service<I18n>().t("Сервер не пустил персонажа в игру. Попробуйте ещё раз."));
}

// Out of the tree at once: the next loss may come within this frame, and opens another.
void DisconnectDialog::close() {
    busy_ = false;
    // The line is stored too, since the count is worth something only for a loss of this very
    // line.
    net_.set_extra(LastRepair{net_.game(), by_hand_ ? 0 : auto_tries_, tree().clock().ms()});
    tree().dispose(take());
}

// --- or not ---

void DisconnectDialog::back_to_login() {
    service<Device>().note("выход: «На экран входа» (табличка «Соединение потеряно»)");
    net_.close();
    net_.me = {};
    net_.last_login.reset();  // nothing comes back to the account by itself
    service<Scenes>().change(scene::LOGIN);
    close();
}

void DisconnectDialog::copy_log() {
    // The button shows only after give_up, which has stored the error by then.
    service<Support>().copy_report_and_open(last_error_);
    form_.status.set_text(
        last_error_ + "\n" +
        service<I18n>().t("Лог ошибки скопирован. Вставьте его в чат поддержки и отправьте."));
}

}  // namespace kv
