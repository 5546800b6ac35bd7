/*
 * Builds a column of buttons for trying out the game, with the heavier tools added only in
 * development builds. Each button goes through add_button(), which emits used before the button's
 * own action, so a listener can react first. The forced route lives in a config file and not in
 * the panel: a press moves it one step on, and the button's text is then read back from the file.
 * Addresses are only announced through address_picked; the login itself is left to whoever
 * listens.
 */
#include "login/developer_panel.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/config.h"
#include "core/device.h"
#include "core/i18n.h"
#include "engine/base/scenes.h"
#include "engine/files/config_file.h"
#include "faces/scene_names.h"
#include "kit/diagnostics_dialogs.h"
#include "kit/lobby_ui.h"
#include "login/accounts.h"
#include "login/login_look.h"
#include "login/login_road.h"
#include "net/net.h"

namespace kv {
namespace {

constexpr Colour ORANGE = Colour::hex(0xf0a040);

// The way to the game that a developer notes in the file of routes.
struct Route {
    const char *value, *name;
};
// The first entry has an empty value and doubles as the default: forced() falls back to it, so it
// must stay first. The order here is also the order in which the button cycles.
constexpr Route ROUTES[]{{"", "авто"}, {"edge", "через Edge"}, {"direct", "напрямую"}};

// Made anew for each use and loads the file in its constructor, so no copy of the setting is kept
// between presses.
class RouteFile {
public:
    explicit RouteFile(const Node& from) : from_(from), files_(from.service<Files>()) {
        file_.load(files_, PATH);
    }

    std::string route_label() const {
        const auto& i18n = from_.service<I18n>();
        return i18n.t("Игровой путь: %s", i18n.t(forced().name));
    }

    // Steps to the next route and wraps at the end: "" goes to "edge", "edge" to "direct", and
    // "direct" back to "". The pointer step works only because forced() returns a reference into
    // ROUTES itself, never to a copy.
    void cycle_route_force() {
        const Route* next = &forced() + 1;
        if (next == std::end(ROUTES)) next = ROUTES;
        file_.set("route", "force", next->value);
        file_.save_soon(files_, PATH);
        // An empty value would leave a blank in the note, so the name "авто" stands in for it.
        from_.service<Device>().note(
            fmt::format("отладка: игровой путь: {}", *next->value ? next->value : next->name));
    }

private:
    static constexpr auto PATH = "user:/game_route.cfg";

    // A missing or unknown value in the file counts as the first route, so a mistyped entry cannot
    // break the button.
    const Route& forced() const {
        const auto* found =
            std::ranges::find(ROUTES, file_.get("route", "force").text(), &Route::value);
        return found == std::end(ROUTES) ? ROUTES[0] : *found;
    }

    const Node& from_;
    Files& files_;
    ConfigFile file_;
};

}  // namespace

DeveloperPanel::DeveloperPanel(LoginRoad& road, const Accounts& accounts)
    : Panel(LoginLook::box({LobbyUi::PANEL, ORANGE, 1, 8}, 14)),
      road_(road),
      accounts_(accounts),
      column_(make<Column>(8)) {}

void DeveloperPanel::ready() {
    const bool development = service<Config>().build.development;
    column_.make<Label>("Режим разработчика", 18, ORANGE).set_align(Align::centre);
    add_button(column_, "Диагностика устройства",
               [this] { show_device_dialog(*parent_control()); });
    if (development) add_tools();
    column_.make<Paragraph>(development
                                ? "Вход отсюда не сохраняется в аккаунты и автовход. Долгое "
                                  "нажатие на логотип - скрыть."
                                : "Долгое нажатие на логотип - скрыть",
                            15, LoginLook::TEXT_MUTED);
}

Button& DeveloperPanel::add_button(Node& to, const std::string& text,
                                   std::function<void()> action) {
    // The action is moved into the closure, which keeps it for as long as the button has it.
    auto& button = to.make<Button>(text, [this, action = std::move(action)] {
        used.emit();
        action();
    });
    button.set_style(Measure::font_size, 17);
    button.set_min_size({0, 42});
    return button;
}

void DeveloperPanel::add_tools() {
    add_button(column_, "Мир без сервера (тест)", [this] {
        service<Device>().note("отладка: мир без сервера");
        // The connection is closed before the scene changes, so the world starts without a server
        // behind it.
        auto& net = service<Net>();
        net.close();
        net.me = {};
        service<Scenes>().change(scene::WORLD);
    });
    // The text stays empty here because show_route() sets it just below; route_ must be assigned
    // before that call.
    route_ = &add_button(column_, "", [this] {
        RouteFile(*this).cycle_route_force();
        show_route();
    });
    show_route();
    // The label is put together from two translated pieces, so it has to be built again when the
    // language changes.
    service<I18n>().changed.connect(*this, &DeveloperPanel::show_route);
    auto& row = column_.make<Row>(8);
    expand(add_button(row, "Локальный ПК", [this] {
        const auto realm = service<LoginServers>().realm_by_id(LoginServers::LOCAL_REALM_ID);
        address_picked.emit({realm->host, realm->port});
    }));
    expand(add_button(row, "Последний адрес", [this] {
        if (const auto address = LoginAddress::of(accounts_.last_addr))
            address_picked.emit(*address);
        else
            road_.set_status("Входа ещё не было - адреса нет");
    }));
}

void DeveloperPanel::show_route() { route_->set_text(RouteFile(*this).route_label()); }

}  // namespace kv
