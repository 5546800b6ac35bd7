/*
 * Leads a login from the typed name and password to the list of characters, as a chain of steps
 * driven by signals of Net and its login client. start_login checks the input and begin opens the
 * connection; the world list and then the proxy list are answered from choices already made or put
 * before the player. A failure tries the next address, then the next proxy, then waits for a
 * choice or gives up. pending_ marks a login under way, and most handlers do nothing without it.
 * begin also serves restarts, so it leaves next_world_, next_proxy_ and failed_proxies_ alone.
 */
#include "login/login_road.h"

#include <fmt/format.h>

#include <algorithm>
#include <tuple>
#include <utility>

#include "core/config.h"
#include "core/device.h"
#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "login/accounts.h"
#include "login/login_failure.h"
#include "login/server_names.h"
#include "net/game_client.h"
#include "net/login_client.h"
#include "net/net.h"

namespace kv {
namespace {

constexpr int NONE = -1;

int first_up(const std::vector<ServerEntry>& servers) {
    const auto found = std::ranges::find_if(servers, &ServerEntry::up);
    return found == servers.end() ? NONE : found->id;
}

// Compares what identifies a login. The worlds and proxies that the road writes into pending_ on
// its way are left out, or a repeated press would look like a new login.
bool is_same(const PendingLogin& a, const PendingLogin& b) {
    return std::tie(a.login, a.password, a.sid, a.target) ==
           std::tie(b.login, b.password, b.sid, b.target);
}

}  // namespace

bool ServerChoice::has(int id) const {
    return std::ranges::find(servers, id, &ServerEntry::id) != servers.end();
}

bool ServerChoice::is_up(int id) const {
    return std::ranges::any_of(servers, [id](const auto& s) { return s.id == id && s.up(); });
}

void LoginRoad::enter() {
    net_ = &service<Net>();
    net_->status.connect(*this, &LoginRoad::set_status);
    net_->failed.connect(*this, &LoginRoad::on_login_failed);
    net_->characters.connect(*this, [this](const auto&) { on_login_characters(); });
    set_updating(true);
}

void LoginRoad::set_status(const std::string& text) {
    status_ = text;
    status_changed.emit(status_);
}

// Starts the time limit afresh as well, so clearing the trouble with "" gives a login the full
// LOGIN_TIMEOUT again.
void LoginRoad::set_trouble(const std::string& text) {
    trouble_ = text;
    quiet_ = 0;
    late_ = false;
    changed.emit();
}

std::string LoginRoad::label(int id) const {
    // In a list of proxies, the entry that bears the id of the world itself stands for the
    // connection without a proxy.
    const bool direct = choice_.kind == ServerChoice::PROXY && id == choice_.world;
    return direct ? service<I18n>().t("Напрямую") : world_label(id);
}

// --- to the login server ---

void LoginRoad::start_login(PendingLogin wanted) {
    wanted.login = text::trim(wanted.login);
    auto& config = service<Config>();
    config.login = wanted.login;
    config.save();
    // Has to be read before set_trouble(""), which would wipe the trouble it asks about. With a
    // choice or a trouble on show, the same input counts as a new start.
    const bool goes_on = pending_ && !choosing_ && trouble_.empty();
    set_trouble("");
    if (wanted.login.empty() || wanted.password.empty())
        return set_status("Введите логин и пароль");
    if (config.deployment.gateway.primary.empty())
        return set_status(
            "Игра не знает своих серверов: нет файла bundle/deployment.cfg. Он есть у тех, кто "
            "держит серверы.");
    // Happens before the comparison below, so that a repeated login to the same target has the
    // same sid as the pending one. The account itself is not remembered for such a login, at most
    // its address.
    if (wanted.target) {
        wanted.sid = LoginServers::LOCAL_REALM_ID;
        if (wanted.keep == PendingLogin::Keep::account) wanted.keep = PendingLogin::Keep::address;
    }
    if (goes_on && is_same(*pending_, wanted)) return;  // a second press of Enter
    // Belongs here and not in begin, which is also called to repeat a choice that these fields
    // carry.
    reset_choices();
    pending_ = std::move(wanted);
    begin();
}

// With what is known of the login: the first time, and whenever the way starts over.
void LoginRoad::begin() {
    next_step_.stop();
    net_->close();
    PendingLogin& login = *pending_;
    const auto account =
        accounts_.find(AccountRecord{.login = login.login, .sid = login.sid}.key());
    login.remembered = account ? account->game_server : NONE;
    login.remembered_proxy = account ? account->proxy : NONE;
    // Forgets what the attempt before had chosen; try_next_proxy takes pending_->proxy for the
    // proxy in use.
    login.game_server = login.proxy = NONE;

    const auto& servers = service<LoginServers>();
    addresses_ = login.target ? std::vector{*login.target}
                              : servers.addresses(servers.realm_by_id(login.sid).value());
    // Moves the address of the account's last login to the front and keeps the order of the
    // others: A, B, C with C remembered becomes C, A, B. order_addresses then has the last word.
    if (account)
        std::ranges::stable_partition(
            addresses_, [&](const auto& address) { return address.text() == account->addr; });
    addresses_ = servers.order_addresses(addresses_);
    address_ = 0;

    // choosing_ is left as it is, so a choice on show stays there while the new login is on its
    // way.
    closed_choosing_ = asked_ = choice_.ready = false;
    set_trouble("");
    set_status("Подключение...");
    connect_next_address();
}

void LoginRoad::connect_next_address() {
    const int seconds = service<LoginServers>().cooldown_seconds(addresses_[address_].host);
    if (seconds == 0) return connect();
    service<Device>().note(fmt::format("вход: пауза защиты {} с", seconds));
    pace_wait(seconds);
}

// Counts down by one timer a second: 2 shows "2", then "1", then connects. quiet_ is cleared at
// each step, or a long pause would count as a login without a result.
void LoginRoad::pace_wait(int seconds) {
    if (seconds == 0) return connect();
    quiet_ = 0;
    set_status(service<I18n>().t("Защита сервера: подключение через %d с", seconds));
    next_step_ = after_real(1, [this, seconds] { pace_wait(seconds - 1); });
}

void LoginRoad::connect() {
    const auto& [host, port] = addresses_[address_];
    net_->connect_to(host, port, pending_->login, pending_->password);
    // Runs for each attempt, because the flag and both handlers belong to the client of this
    // connection.
    LoginClient& client = *net_->login();
    client.manual = pending_->manual;
    client.servers.connect(*this, &LoginRoad::on_world_list);
    client.proxies.connect(*this, &LoginRoad::on_proxy_list);
}

void LoginRoad::abandon() {
    next_step_.stop();
    net_->close();
    pending_.reset();
    // Cleared before set_trouble emits changed, since the screen then asks choosing() to decide
    // whether to go back to the form.
    choosing_ = closed_choosing_ = false;
    set_trouble("");
    set_status("");
}

// --- worlds and proxies ---

void LoginRoad::reset_choices() {
    next_world_ = next_proxy_ = NONE;
    world_auto_ = false;
    failed_proxies_.clear();
}

// Only the first list; the client answers others itself, or offers them as proxies.
void LoginRoad::on_world_list(const std::vector<ServerEntry>& list) {
    const LoginClient& client = *net_->login();
    if (!client.waiting) return;
    choice_ = {.kind = ServerChoice::WORLD, .servers = list, .last = pending_->remembered};
    // A remembered world that is not on this list gives way to the one that the login client
    // names.
    if (!choice_.has(choice_.last)) choice_.last = client.last_server_id;
    worlds_ = choice_;

    // Both wishes are used up by this list, whether they can be met or not, so a later list does
    // not follow them again.
    const int chosen = std::exchange(next_world_, NONE);
    const int last = std::exchange(pending_->auto_world, false) ? choice_.last : NONE;
    // The first world that is up wins: the player's choice, then env_world, then the last one.
    // With 3 chosen but down, and no other wish, the player is asked. world_auto_ becomes true
    // only for the latter two, and then the proxy is not asked for either.
    for (const int id : {chosen, env_world, last}) {
        if (!choice_.is_up(id)) continue;
        world_auto_ = id != chosen;
        return choose_server(id);
    }
    world_auto_ = false;
    show_choice(choice_.is_up(choice_.last) ? choice_.last : first_up(list));
}

void LoginRoad::on_proxy_list(const std::vector<ServerEntry>& list, int world) {
    choice_ = {.kind = ServerChoice::PROXY, .servers = list, .world = world};
    if (choice_.is_up(pending_->remembered_proxy)) choice_.last = pending_->remembered_proxy;
    int best = first_up(list);
    // The later one overrides: with 1, 2 and 3 up, proxy_last_id 2 and remembered 3, best is 3. If
    // 3 is down, choice_.last stays -1 and best is 2.
    for (const int id : {net_->login()->proxy_last_id, choice_.last})
        if (choice_.is_up(id)) best = id;

    const int chosen = std::exchange(next_proxy_, NONE);
    // The exchange stands left of the "or" so that the flag is cleared even when a list of one
    // entry would settle the matter.
    const bool unasked = std::exchange(world_auto_, false) || list.size() == 1;
    if (choice_.is_up(chosen)) return choose_server(chosen);
    if (unasked && best != NONE) return choose_server(best);
    show_choice(best);
}

void LoginRoad::show_choice(int picked) {
    choice_.picked = picked;
    choice_.ready = picked != NONE;
    choosing_ = asked_ = true;
    failed_proxies_.clear();  // the player may try them again
    set_status("");
    offered.emit();
    changed.emit();
}

void LoginRoad::pick(int id) {
    choice_.picked = id;
    choice_.ready = true;
    changed.emit();
}

// Takes one of three ways: a new login if the server has hung up, an answer if the client waits
// for one, or a note for the world list still to come. At other times nothing is sent.
void LoginRoad::choose_server(int id) {
    if (!pending_) return;
    choice_.picked = id;
    if (closed_choosing_) return repeat_choice(id);
    LoginClient* client = net_->login();
    if (client && client->waiting) return send_choice(*client, id);
    // The worlds of the last time are on show, and those of this time are yet to come.
    const bool early = !net_->game() && (!client || client->list_pending());
    if (choice_.kind != ServerChoice::WORLD || !early) return;
    next_world_ = id;
    set_status("Подключение...");
    offered.emit();
}

void LoginRoad::send_choice(LoginClient& client, int id) {
    const auto& i18n = service<I18n>();
    const std::string name = label(id);
    // Blocks a second answer while this one is under way; a refusal by the client makes the choice
    // ready again.
    choice_.ready = false;
    if (!client.choose(id)) {
        choice_.ready = true;
        set_status("Сервер входа не ждёт выбора - войдите снова");
    } else if (choice_.kind == ServerChoice::PROXY) {
        pending_->proxy = id;
        service<Device>().note(fmt::format("вход: прокси {} «{}» мира {} «{}»", id, name,
                                           choice_.world, world_label(choice_.world)));
        set_status(i18n.t("Подключение: %s...", name));
    } else {
        pending_->game_server = id;
        service<Device>().note(fmt::format("вход: мир {} «{}»", id, name));
        set_status(i18n.t("Вход на сервер %s...", name));
    }
    changed.emit();
}

// By a new login, which makes the same choice.
void LoginRoad::repeat_choice(int id) {
    // A new login meets the world list first, so a proxy is repeated together with its world. The
    // two lists then use up the two wishes in turn.
    const bool proxy = choice_.kind == ServerChoice::PROXY;
    next_world_ = proxy ? choice_.world : id;
    next_proxy_ = proxy ? id : NONE;
    begin();
}

void LoginRoad::leave_choice() {
    if (choice_.kind == ServerChoice::WORLD || !pending_) return abandon();
    const int world = choice_.world;
    // Shows the worlds of the last list at once, while a new login fetches the present ones; a
    // world entered meanwhile is kept in next_world_. begin comes last because show_choice clears
    // the status and sets asked_ and ready, which must hold for the new login as begin leaves
    // them.
    choice_ = worlds_;
    next_world_ = next_proxy_ = NONE;
    show_choice(world);
    begin();
}

// --- how it ends ---

void LoginRoad::on_login_failed(const std::string& reason) {
    // The order matters: each attempt that returns true has already planned its next step, and the
    // login stays pending.
    if (!pending_ || try_next_address() || try_next_proxy(reason)) return;
    const LoginClient* client = net_->login();
    // Waiting for the player makes sense only if he was asked and the login server merely hung up.
    // A refusal, or a failure once there is a game connection, ends the login.
    if (!asked_ || net_->game() || (client && client->refused)) return give_up(reason);
    closed_choosing_ = true;
    // Goes before the status, which show_choice clears.
    show_choice(choice_.picked);
    set_status("Связь с сервером входа закрыта - выберите, вход продолжится сам");
}

// The next step never runs within the signal that tells of the failure.
bool LoginRoad::try_next_address() {
    if (!login_unreached(*net_)) return false;
    // Comes before the check for a further address, so the last host is marked as well.
    service<LoginServers>().mark_host_failed(addresses_[address_].host);
    if (address_ + 1 == addresses_.size()) return false;
    ++address_;
    next_step_ = after_real(0, [this] {
        connect_next_address();
        set_status("Сервер входа не отвечает - пробуем резервный адрес...");
    });
    return true;
}

bool LoginRoad::try_next_proxy(const std::string& reason) {
    const int bad = pending_->proxy;
    // Applies to a failed route to the game server through a proxy that was chosen; failures at
    // the login server are not its business.
    if (net_->login() || !net_->game() || !net_->game()->route_failed || bad == NONE) return false;
    // Grows over the restarts, so proxies 1, 2 and 3 are tried once each, and then the search
    // finds none and the login is given up.
    failed_proxies_.insert(bad);
    const auto next = std::ranges::find_if(choice_.servers, [this](const ServerEntry& server) {
        return server.up() && !failed_proxies_.contains(server.id);
    });
    const bool found = next != choice_.servers.end();
    const std::string bad_name = label(bad), name = found ? label(next->id) : "";
    service<Device>().note(fmt::format("вход: маршрут {} «{}» недоступен ({}), запасной: {}", bad,
                                       bad_name, reason,
                                       found ? fmt::format("{} «{}»", next->id, name) : "нет"));
    if (!found) return false;
    next_world_ = choice_.world;
    next_proxy_ = next->id;
    // The names are copied now, as label depends on choice_. The status follows begin, which sets
    // one of its own.
    next_step_ = after_real(0, [this, bad_name, name] {
        begin();
        set_status(service<I18n>().t("«%s» не отвечает - пробуем «%s»...", bad_name, name));
    });
    return true;
}

void LoginRoad::give_up(const std::string& reason) {
    // Must come first, while the road and pending_ still hold what the explanation is made from.
    const LoginFailure failure = explain_failure(*this, reason, pending_->login);
    reset_choices();
    pending_.reset();
    choosing_ = false;
    set_status(failure.text);
    // A wrong password is told by the status alone; it does not count as a trouble that calls for
    // help.
    set_trouble(failure.wrong_password ? "" : failure.text);
}

void LoginRoad::on_login_characters() {
    if (!pending_) return;  // a reconnection has brought them
    if (pending_->keep != PendingLogin::Keep::nothing) {
        const std::string address = addresses_[address_].text();
        accounts_.last_addr = address;
        if (pending_->keep == PendingLogin::Keep::account)
            accounts_.remember_login({.login = pending_->login,
                                      .sid = pending_->sid,
                                      .password = pending_->password,
                                      .game_server = pending_->game_server,
                                      .proxy = pending_->proxy,
                                      .addr = address});
        else
            accounts_.save_file();
    }
    // Before done, so that its listeners find the road no longer busy.
    pending_.reset();
    done.emit();
}

// --- the watch over it ---

void LoginRoad::watch() {
    const bool waits = closed_choosing_ || (net_->login() && net_->login()->waiting);
    // The login went on in spite of the message and now waits for the player, so the complaint
    // about slowness is withdrawn.
    if (waits && late_) set_trouble("");
    // Time in which the player chooses does not count, and a trouble on show keeps the message
    // from coming twice. New status texts do not restart the count.
    if (!pending_ || !trouble_.empty() || waits) {
        quiet_ = 0;
        return;
    }
    quiet_ += tree().clock().awake_dt();
    if (quiet_ < LOGIN_TIMEOUT) return;
    const auto& i18n = service<I18n>();
    const std::string status = i18n.t(status_);
    service<Device>().note(
        fmt::format("вход: нет результата за {} с, статус: {}", LOGIN_TIMEOUT, status));
    set_trouble(fill("%s (%s)", i18n.t("Вход занимает слишком долго"), status));
    // Only after set_trouble, which clears the flag. pending_ stays, so a late answer can still
    // finish the login.
    late_ = true;
}

}  // namespace kv
