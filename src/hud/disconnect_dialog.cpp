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
#include "engine/ui/canvas_layer.h"
#include "engine/ui/label.h"
#include "faces/reconnected.h"
#include "faces/scene_names.h"
#include "kit/loading_cover.h"
#include "kit/palette.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"
#include "net/game_client.h"
#include "net/login_client.h"
#include "net/net.h"

namespace kv {
namespace {

constexpr int LAYER = 120;  // above the interface
constexpr auto NO_LOGIN = "Нет данных последнего входа - войдите заново";

}  // namespace

struct DisconnectDialog::View : CanvasLayer {
    View(DisconnectDialog& owner, const std::string& why)
        : CanvasLayer(LAYER),
          column(make_column(owner.service<UiStyle>())),
          reason(add_text(why, 20, TEXT)),
          status(add_text("", 18, DIM)),
          reconnect(column.make<PushButton>(
              "Переподключиться", [&owner] { owner.reconnect(); }, Vec2(560, 64), 22)),
          support(column.make<PushButton>(
              "Скопировать лог и написать в поддержку", [&owner] { owner.copy_log(); },
              Vec2(560, 58))) {
        auto& leave = column.make<PushButton>(
            "На экран входа", [&owner] { owner.back_to_login(); }, Vec2(560, 58));
        leave.move_to(support.index());
        support.set_visible(false);
    }

    Column& column;
    Paragraph &reason, &status;
    Button &reconnect, &support;

private:
    Column& make_column(UiStyle& style) {
        auto& veil = make<ColourRect>(BLACK.with_alpha(0.6f));
        veil.fill_parent();
        veil.catches = Catch::stop;
        veil.set_theme(style.theme());
        auto& panel = veil.make<Panel>(style.window(0.97f, 20));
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

DisconnectDialog::DisconnectDialog() { join_group(Net::LOSS_GROUP); }
DisconnectDialog::~DisconnectDialog() = default;

void DisconnectDialog::ready() {
    net_ = &service<Net>();
    net_->connection_lost.connect(*this, &DisconnectDialog::show_lost);
    net_->status.connect(*this, [this](const std::string& text) {
        if (busy_) view_->status.set_text(text);
    });
    net_->failed.connect(*this, &DisconnectDialog::take_failure);
    net_->characters.connect(*this, &DisconnectDialog::take_characters);
    net_->entered.connect(*this, [this](const Me&) {
        if (!busy_) return;
        log::print("[net] переподключено, вход в мир");
        change_scene(scene::WORLD);
    });
    // It may have been lost while one scene followed another.
    if (net_->game() && !net_->game()->connection().is_open())
        defer([this] {
            if (!view_) show_lost(service<I18n>().t("сервер не отвечает"));
        });
}

void DisconnectDialog::show_lost(const std::string& reason) {
    if (view_) return view_->reason.set_text(reason);
    if (net_->me.obj_id) {
        obj_id_ = net_->me.obj_id;
        name_ = net_->me.name;
    }
    log::print("[net] табличка «Соединение потеряно»: {}", reason);
    view_ = &make<View>(*this, reason);
    set_busy(false);
    if (!net_->last_login) view_->status.set_text(NO_LOGIN);
    raise_module(*this);

    if (const auto hook = service<Config>().hook("TYV_NET_RECONNECT"); !hook.empty())
        after_real(leading_real(hook), [this] { reconnect(); });
    else if (can_auto_reconnect())
        // The clients still have to say that they have failed.
        defer([this] { auto_reconnect(); });
}

// --- an attempt ---

bool DisconnectDialog::can_auto_reconnect() const {
    constexpr int MOST = 2;
    const bool unwanted = net_->game() && net_->game()->server_closed();
    return net_->last_login && auto_tries_ < MOST && !unwanted;
}

void DisconnectDialog::auto_reconnect() {
    if (busy_) return;
    ++auto_tries_;
    log::print("[net] автопереподключение ({})", auto_tries_);
    service<Device>().note("сеть: автопереподключение после обрыва");
    reconnect();
}

Flow DisconnectDialog::reconnect() {
    static constexpr double WATCHDOG = 75;  // seconds
    if (busy_) co_return;
    set_busy(true);
    const std::string host = net_->last_login ? net_->last_login->host : "";
    for (int left = service<LoginServers>().cooldown_seconds(host); left > 0; --left) {
        view_->status.set_text(service<I18n>().t("Защита сервера: подключение через %d с", left));
        co_await seconds(1);
    }
    view_->status.set_text("Подключение...");
    log::print("[net] переподключение");
    if (!net_->reconnect()) {
        set_busy(false);
        view_->status.set_text(NO_LOGIN);
        co_return;
    }
    watchdog_ = after_real(WATCHDOG, [this] {
        log::print("[net] переподключение: нет итога за {:.0f} с", WATCHDOG);
        const auto& i18n = service<I18n>();
        give_up(i18n.t("Нет связи с сервером входа: %s", i18n.t("сервер не отвечает")));
    });
}

void DisconnectDialog::set_busy(bool busy) {
    busy_ = busy;
    watchdog_.stop();
    view_->reconnect.set_disabled(busy || !net_->last_login);
}

void DisconnectDialog::give_up(const std::string& reason) {
    set_busy(false);
    last_error_ = reason;
    view_->status.set_text(reason + "\n" +
                           service<I18n>().t("Можно повторить через несколько секунд."));
    view_->support.set_visible(true);
}

void DisconnectDialog::take_failure(const std::string& reason) {
    constexpr double PAUSE = 3;  // seconds
    if (!busy_) return;
    const LoginClient* login = net_->login();
    const bool unreached = login && (!login->reached() || login->dropped_early);
    log::print("[net] переподключение не удалось: {}", reason);
    set_busy(false);
    last_error_ = reason;
    if (unreached && take_next_address()) {
        view_->status.set_text("Сервер входа не отвечает - пробуем резервный адрес...");
        defer([this] { reconnect(); });
    } else if (auto_tries_ > 0 && can_auto_reconnect()) {
        view_->status.set_text(reason + "\n" + service<I18n>().t("Подключение..."));
        after_real(PAUSE, [this] { auto_reconnect(); });
    } else {
        give_up(reason);
    }
}

bool DisconnectDialog::take_next_address() {
    const LoginAddress last{net_->last_login->host, net_->last_login->port};
    tried_addresses_.insert(last.text());
    for (const RealmEntry& realm : service<LoginServers>().listed()) {
        const auto addresses = LoginServers::addresses(realm);
        if (std::ranges::find(addresses, last) == addresses.end()) continue;
        const auto next = std::ranges::find_if(addresses, [this](const LoginAddress& address) {
            return !tried_addresses_.contains(address.text());
        });
        if (next == addresses.end()) continue;
        net_->last_login->host = next->host;
        net_->last_login->port = next->port;
        service<Device>().note(fmt::format("сеть: переподключение через адрес входа {}",
                                           next - addresses.begin() + 1));
        return true;
    }
    return false;
}

// --- back in the game ---

void DisconnectDialog::take_characters(const std::vector<CharacterSummary>& list) {
    if (!busy_) return;
    if (auto* lobby = dynamic_cast<Reconnected*>(service<Scenes>().current())) {
        log::print("[net] переподключено в лобби ({} в списке)", list.size());
        set_busy(false);
        lobby->reconnected();
        return free();
    }
    const auto mine = std::ranges::find_if(list, [this](const CharacterSummary& character) {
        return (!name_.empty() && character.name == name_) ||
               (obj_id_ != 0 && character.obj_id == obj_id_);
    });
    if (mine == list.end()) {
        log::print("[net] персонаж «{}» не найден в списке ({}) - выбор персонажа", name_,
                   list.size());
        return change_scene(scene::CHARACTERS);
    }
    view_->status.set_text(service<I18n>().t("Вход персонажем %s...", name_));
    net_->game()->select_character(static_cast<int>(mine - list.begin()));
}

void DisconnectDialog::change_scene(const char* scene) {
    set_busy(false);
    std::exchange(view_, nullptr)->free();
    change_scene_covered(*this, scene);
}

// --- or not ---

void DisconnectDialog::back_to_login() {
    service<Device>().note("выход: «На экран входа» (табличка «Соединение потеряно»)");
    net_->close();
    net_->me = {};
    net_->last_login.reset();  // nothing comes back to the account by itself
    service<Scenes>().change(scene::LOGIN);
}

void DisconnectDialog::copy_log() {
    service<Support>().copy_report_and_open(last_error_);
    view_->status.set_text(
        last_error_ + "\n" +
        service<I18n>().t("Лог ошибки скопирован. Вставьте его в чат поддержки и отправьте."));
}

}  // namespace kv
