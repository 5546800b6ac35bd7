/*
 * Leads a login through its steps, each answer of the server setting `step_` and sending the next
 * request: Init, GuardAuth, credentials, server list, PlayOk. The server list may come more than
 * once, first with worlds and then with proxies, and each choice goes out through `enter_server`.
 * `finished_` marks a session that has been stopped or granted play, and later events check it
 * before they act. `last_step_ms_` is renewed at each sign of progress, and `check_time` ends the
 * session when it grows too old.
 */
#include "net/login_client.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <utility>

#include "core/config.h"
#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/base/workers.h"
#include "net/game_session.h"

namespace kv {
namespace {

constexpr int MAX_LOGIN = 32;  // characters
constexpr int ANSWER_MS = 15000;

// Indexed by `Step`, so the texts must stay in the order of that enum.
constexpr const char* STEPS[]{
    "TCP (подключение не установлено)",        // untranslated
    "Init (TCP есть, сервер входа молчит)",    // untranslated
    "GuardAuth (Init есть, ждём ответ)",       // untranslated
    "LoginOk (ждём ответ на логин)",           // untranslated
    "ServerList (ждём список серверов)",       // untranslated
    "PlayOk (ждём вход на выбранный сервер)",  // untranslated
};

const std::map<int, const char*> LOGIN_REFUSALS{
    {3, "Неверный логин или пароль"}, {4, "Доступ запрещён"},       {7, "Аккаунт уже в игре"},
    {15, "Сервер переполнен"},        {16, "Сервер только для GM"}, {21, "Вход отклонён сервером"},
    {22, "Вход с этого IP запрещён"}};

bool is_up(const LoginClient::Servers& servers, int id) {
    return std::ranges::any_of(servers,
                               [id](const ServerEntry& s) { return s.id == id && s.up(); });
}

}  // namespace

void LoginClient::start(const std::string& host, const std::string& login, std::string password) {
    // The first trim keeps leading blanks from using up the 32 characters, the second removes a
    // blank that the cut has left at the end. `pick` compares the result with the login of the
    // last entry, so both have to be in the same form.
    login_ = text::lower(text::trim(text::cut(text::trim(login), MAX_LOGIN)));
    password_ = std::move(password);
    connect("login", host);
    tell("Подключение к серверу входа...");
}

void LoginClient::stop() {
    // Set before closing, so that `disconnected` reports no failure for an end that was asked for.
    finished_ = true;
    connection().close("stop");
}

void LoginClient::connected() {
    step_ = INIT;
    last_step_ms_ = clock_.awake_ms();
    note("TCP подключено");
}

void LoginClient::received(ByteView packet) {
    last_step_ms_ = clock_.awake_ms();
    // Before Init has been read there is no cipher and no code to go by: whatever comes first is
    // taken for Init.
    if (!reached()) {
        take_init(packet);
    } else if (is<GuardAuth>(packet) && step_ == GUARD_AUTH) {
        step_ = LOGIN_OK;
        note("GuardAuth получен");
        send_credentials();
    } else if (is<LoginOk>(packet)) {
        step_ = SERVER_LIST;
        note("LoginOk получен");
        keys_ = read<LoginOk>(packet);
        transmit(write(RequestServerList{keys_.login1, keys_.login2}));
    } else if (is<ServerList>(packet)) {
        take_servers(read<ServerList>(packet));
    } else if (is<PlayOk>(packet)) {
        start_playing(read<PlayOk>(packet));
    } else if (is<LoginFail>(packet) || is<PlayFail>(packet)) {
        take_refusal(packet);
    }
}

void LoginClient::take_init(ByteView packet) {
    const Bytes& key = service<Config>().deployment.login_key;
    const auto init = read_init({packet.begin(), packet.end()}, key);
    if (!init) {
        note(fmt::format("неверный Init: {} байт", packet.size()));
        return end_at_bad_init();
    }
    init_ = *init;
    step_ = GUARD_AUTH;
    note("Init получен");
    // The cipher needs the key from Init and must be in place before the request below, which is
    // the first to go through it.
    connection().wire().set_link(std::make_unique<LoginCipher>(init_.blowfish_key));
    note("канал: штатный");
    tell("Проверка...");
    transmit(write(RequestGuardAuth{init_.session_id}));
}

void LoginClient::send_credentials() {
    encrypting_ = true;
    tell("Авторизация...");
    Schedule& schedule = tree().schedule();
    // The worker gets copies of what it needs, and the password is moved out of the client.
    // Members are touched only in the deferred part, which checks `finished_` because the session
    // may have ended meanwhile.
    const auto encrypt = [this, &schedule, id = id(), login = login_,
                          password = std::exchange(password_, {}),
                          modulus = init_.modulus](const StopFlag&) {
        schedule.defer(id, [this, credentials = encrypt_credentials(login, password, modulus)] {
            encrypting_ = false;
            if (finished_) return;
            if (credentials.empty()) return end_at_bad_init();
            transmit(write(RequestAuthLogin{credentials, init_.session_id}));
            // The wait for an answer begins here; the time spent on encryption is not the
            // server's, and `encrypting_` keeps `check_time` still until then.
            last_step_ms_ = clock_.awake_ms();
        });
    };
    service<Workers>().run("tyv login rsa", Priority::high, encrypt);
}

void LoginClient::take_servers(ServerList list) {
    step_ = PLAY_OK;
    note(fmt::format("ServerList получен: {}", list.servers.size()));
    servers_ = std::move(list.servers);
    // Decided before the signal, since a listener may call `choose` at once and set `world_`.
    // Asked afterwards, this list of worlds would be offered again as proxies. With `manual`, the
    // first list waits for a world, say 3, the next waits for a proxy, say 12, and a further one
    // goes to `pick`.
    const bool player_chooses_world = manual && !world_;
    if (!world_) {
        last_server_id = list.last_server_id;
        waiting = manual && !servers_.empty();
    }
    servers.emit(servers_);
    if (finished_) return;
    if (servers_.empty()) return end(i18n_.t("Нет доступных серверов"), "no servers");
    if (player_chooses_world) return;
    if (manual && !std::exchange(proxies_offered_, true)) {
        proxy_last_id = list.last_server_id;
        waiting = true;
        return proxies.emit(servers_, *world_);
    }
    enter_server(pick(list.last_server_id));
}

// Prefers the last entry for the same host and login, if it is up. With 1 listed and world 3
// played last, it takes 3; if 3 is down it takes 1, then the first server that is up, and failing
// that the first of all. The list must not be empty.
int LoginClient::pick(int listed) const {
    int wanted = listed;
    if (last_entry_.host == host() && last_entry_.login == login_) {
        const bool same_world = !world_ || *world_ == last_entry_.world;
        const int before = world_ ? last_entry_.proxy : last_entry_.world;
        if (same_world && before != listed && is_up(servers_, before)) {
            note(fmt::format("сам: {} {} прошлого входа, а не {} из списка",
                             world_ ? "прокси" : "мир", before, listed));
            wanted = before;
        }
    }
    if (is_up(servers_, wanted)) return wanted;
    const auto up = std::ranges::find_if(servers_, &ServerEntry::up);
    return (up == servers_.end() ? servers_.front() : *up).id;
}

bool LoginClient::choose(int id) {
    // Taking `waiting` back at once makes a second press return false instead of sending another
    // request.
    if (finished_ || !std::exchange(waiting, false)) return false;
    last_step_ms_ = clock_.awake_ms();
    tell("Вход на сервер...");
    enter_server(id);
    return true;
}

void LoginClient::enter_server(int id) {
    // Only the first id is the world; a later one is a proxy and changes `server_id_` alone.
    if (!world_) world_ = id;
    server_id_ = id;
    transmit(write(RequestServerLogin{keys_.login1, keys_.login2, static_cast<std::uint8_t>(id)}));
}

void LoginClient::start_playing(const PlayOk& keys) {
    finished_ = true;
    note(fmt::format("PlayOk: сервер {}", server_id_));
    // After world 3 and proxy 12 this holds 3 and 12; if one choice was enough, both hold the same
    // id.
    last_entry_ = {host(), login_, world_.value_or(server_id_), server_id_};
    tell("Вход на игровой сервер...");
    play_ok.emit({.login = login_,
                  .login1 = keys_.login1,
                  .login2 = keys_.login2,
                  .play1 = keys.play1,
                  .play2 = keys.play2,
                  .server_id = server_id_});
    connection().close("play ok");
}

void LoginClient::take_refusal(ByteView packet) {
    const int code = read<LoginFail>(packet).code;
    note(fmt::format("сервер входа отказал: пакет 0x{:02X}, код {}", packet[0], code));
    refused = true;
    const auto known = LOGIN_REFUSALS.find(code);
    end(known != LOGIN_REFUSALS.end() ? i18n_.t(known->second)
                                      : i18n_.t("Отказ входа (код %d)", code),
        "login fail");
}

void LoginClient::end_at_bad_init() {
    dropped_early = true;
    end(i18n_.t("Неверный ответ логин-сервера"), "bad init");
}

void LoginClient::disconnected(const EndReason& reason) {
    if (finished_) return;
    note(fmt::format("сбой на шаге {}: {}", STEPS[step_], reason.log));
    // Up to this step the credentials have not been sent, so the account can't be the reason.
    dropped_early = step_ <= GUARD_AUTH;
    fail(i18n_.t("Нет связи с сервером входа: %s", translated(reason)));
}

void LoginClient::check_time() {
    // Nothing is owed by the server while the player chooses or the credentials are being
    // encrypted. Otherwise 15,000 ms of silence are still allowed and 15,001 end the session.
    const bool idle = step_ == TCP || waiting || encrypting_;
    if (idle || clock_.awake_ms() - last_step_ms_ <= ANSWER_MS) return;
    note(fmt::format("сбой на шаге {}: нет ответа за {} с{}", STEPS[step_], ANSWER_MS / 1000,
                     step_ == INIT ? " после подключения" : ""));
    dropped_early = step_ <= GUARD_AUTH;
    end(i18n_.t("Нет связи с сервером входа: %s", i18n_.t("сервер не отвечает")),
        step_ == INIT ? "init timeout" : "step timeout");
}

}  // namespace kv
