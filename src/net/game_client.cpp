/*
 * Carries one session with the game server from dialling to logout, with phase_ telling which
 * answer is awaited. connected() asks for the key, authorise() installs the cipher and signs in,
 * and the character list ends the waiting. A failure before the key moves on to the next gateway,
 * a later one does not. Incoming packets pass through received() to dispatch(), where consume()
 * acts on those that change the session and decides whether listeners get them too. The connection
 * is handed policy_ as well, so the state kept there is shared with it.
 */
#include "net/game_client.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "core/config.h"
#include "core/frame_prof.h"
#include "core/hang_watch.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "engine/files/config_file.h"
#include "engine/platform/process.h"
#include "faces/coordinates.h"
#include "net/crypto/secure_link.h"
#include "net/gateway_routes.h"
#include "net/input_modifiers.h"
#include "net/lag.h"
#include "net/net.h"
#include "net/receive_rules.h"
#include "net/world_messages.h"

namespace kv {
namespace {

constexpr std::uint8_t EXTENDED = 0xFE;
constexpr int REPLY_MS = 30'000;  // without a word after a question: the line is dead

// Indexed by Phase, whose last value, NOTHING, has no entry here: read it only while something is
// still awaited.
constexpr const char* PHASES[]{
    "TCP (подключение не установлено)",                     // untranslated
    "KeyPacket (TCP есть, ответа на ProtocolVersion нет)",  // untranslated
    "AuthLogin (ждём список персонажей)",                   // untranslated
};

// What the server takes of a player who looks at his characters.
bool is_of_characters(ByteView packet) {
    return is<CharacterSelect>(packet) || is<NewCharacter>(packet) || is<CharacterCreate>(packet) ||
           is<CharacterDelete>(packet) || is<CharacterRestore>(packet);
}

std::string title(const Config& config, const GameSession& session) {
    return fmt::format("игра Korvane /game, protocolo {} (mobile), servidor {}",
                       config.build.protocol, session.server_id);
}

}  // namespace

// The base class is built before the members, so title() reads the session before it is moved
// from. config_ is likewise declared ahead of channel_, which is built from it.
GameClient::GameClient(Tree& tree, Dialler& dialler, GatewayRoutes& routes, GameSession granted)
    : ServerClient(tree, dialler, title(tree.service<Config>(), granted)),
      session(std::move(granted)),
      config_(tree.service<Config>()),
      routes_(routes),
      policy_(std::make_shared<GamePolicy>(clock_, device_note_)),
      channel_(config_.deployment.channel, tree.service<Process>().key_store(),
               [this](ByteView packet) { connection().wire().send(packet); }),
      budget_(clock_) {
    // A completed page goes straight to dispatch(), past the test for lateness and the tracking of
    // the target.
    pages_.completed.connect(*this, &GameClient::dispatch);
    channel_.status.connect(*this, [this](const std::string& text) {
        log::print("[KVSC] {}", text);
        tell("Сервер проверяет программу...");
    });
    channel_.failed.connect(*this, [this](const std::string& reason) {
        log::error("[KVSC] {}", reason);
        // The log gets the reason itself, the player a general sentence.
        connection().close({"%s", "сервер не принял эту программу", reason});
    });
}

// --- the way to the characters ---

void GameClient::start() {
    // When every route is in its quiet time, the first is tried all the same.
    connect_route(next_route(0).value_or(0));
    tell("Подключение к игровому серверу...");
}

// Looks forward only and does not wrap round: with three routes, a start at 1 and route 1 quiet,
// it gives 2; with 2 quiet as well, it gives nothing.
std::optional<std::size_t> GameClient::next_route(std::size_t from) const {
    for (std::size_t route = from; route < routes_.count(); ++route) {
        if (!routes_.is_quiet(route)) return route;
        const auto digest = crypto::sha256(bytes_of(routes_.address(route)));  // it stays unnamed
        note(fmt::format("адрес {} порт {} не трогаем: окно тишины после сбоя",
                         crypto::hex(digest).substr(0, 6), config_.deployment.gateway.port));
    }
    return {};
}

void GameClient::connect_route(std::size_t route) {
    route_ = route;
    phase_ = TCP;
    // Anything half received over the previous connection must not run into the new one.
    channel_.reset();
    pages_.reset();
    note("Conectando túnel de Korvane");
    connect("game", routes_.host(route), policy_);
}

// True when another route is being dialled, and the caller must then leave the session alone. The
// search starts behind the current route, so repeated failures come to an end. The note comes
// before connect_route(), which sets phase_ back to TCP and would make it name the wrong step.
bool GameClient::switch_route(const std::string& reason) {
    routes_.note_failure(route_);
    const auto next = next_route(route_ + 1);
    if (!next) return false;
    note(fmt::format("сбой на шаге {}: {} - следующий путь", PHASES[phase_], reason));
    connect_route(*next);
    return true;
}

void GameClient::save_route() const {
    constexpr auto FILE = "user:/game_route.cfg", SECTION = "route", KEY = "game", VIA = "kv_wss";
    // With a single route there is no choice to remember.
    if (routes_.count() < 2) return;
    ConfigFile file;
    file.load(service<Files>(), FILE);
    if (file.get(SECTION, KEY).text() == VIA) return;
    file.set(SECTION, KEY, VIA);
    file.save_soon(service<Files>(), FILE);
}

void GameClient::connected() {
    phase_ = KEY;
    phase_ms_ = clock_.awake_ms();
    note("TCP подключено");
    transmit(write(ProtocolVersion{config_.build.protocol}));
}

// Ends a wait for the key after 15 seconds and one for the characters after 20, each counted from
// its own phase_ms_. A key phase begun at 100,000 ms still waits at 115,000 and fails at the first
// check after that. Dialling has no limit here.
void GameClient::check_time() {
    if (in_world()) budget_.poll(connection().wire());
    if (phase_ != KEY && phase_ != CHARACTERS) return;

    const bool no_key = phase_ == KEY;
    const int limit = no_key ? 15 : 20;  // seconds
    if (clock_.awake_ms() - phase_ms_ <= limit * 1000) return;
    const std::string step =
        no_key ? fmt::format("нет ответа на ProtocolVersion (KeyPacket) за {} с после подключения",
                             limit)
               : fmt::format("нет списка персонажей за {} с после AuthLogin", limit);
    // Once a key has come, the gateway has shown that it leads to a game server, so a missing
    // character list is no reason to change routes.
    if (no_key && switch_route(step)) return;
    log::print("[net] игровой сервер молчит: {}", step);
    note(fmt::format("сбой на шаге {}: {}", PHASES[phase_], step));
    route_failed = no_key;
    end(i18n_.t(no_key ? "Игровой сервер не отвечает. Попробуйте другую прокси или зайдите позже."
                       : "Игровой сервер не подтвердил вход. Попробуйте ещё раз позже."),
        "handshake timeout");
}

void GameClient::authorise(const KeyPacket& answer) {
    PacketReader in(answer.key, 0);
    // Takes just the key, 16 or 8 bytes by the build, and leaves the reader at what follows, where
    // open_link() looks for the offer.
    const ByteView sent = in.rb(config_.build.meta_extensions ? 16 : 8);
    const auto key = GameCipher::key_from(sent, config_.deployment.game_key_tail);
    if (answer.accepted != 1 || !key)
        return end(i18n_.t("Сервер не принял версию протокола %d", config_.build.protocol),
                   "bad protocol");
    phase_ = CHARACTERS;
    phase_ms_ = clock_.awake_ms();
    save_route();
    // The link must stand before AuthLogin is sent, or the login would go out without the cipher
    // that the server now expects.
    const char* link = open_link(GameCipher(*key), sent, in);
    policy_->started = true;
    note(fmt::format("KeyPacket получен, отправлен AuthLogin, канал: {}", link));
    tell("Авторизация на игровом сервере...");
    // The values are matched by position: play2 goes ahead of play1, while login1 and login2 keep
    // their order.
    transmit(write(
        AuthLogin{session.login, session.play2, session.play1, session.login1, session.login2}));
}

// Installs the secure link if the server offers one and it opens, otherwise the game's own cipher.
// Returns the name of the outcome for the log. The reader is a copy, so reading the offer does not
// move the caller's.
const char* GameClient::open_link(const GameCipher& cipher, ByteView key, PacketReader rest) {
    Wire& wire = connection().wire();
    const auto offer = config_.build.meta_extensions ? SecureLink::read_offer(rest) : std::nullopt;
    if (offer) {
        SecureLinkKeys keys = config_.deployment.link;
        const std::string own_key = config_.hook("TYV_SECURE_KEY");
        // The hook names a file whose key replaces the public key of the deployment; `keys` is a
        // copy, so the configuration stays as it is.
        if (!own_key.empty()) keys.public_key_pem = service<Files>().read_text(own_key, 1 << 16);
        if (auto secure = SecureLink::open(cipher, key, *offer, keys)) {
            // The new link holds the old cipher until the request has gone out, so the request
            // must be the first packet sent after this.
            wire.set_link(std::move(secure->link));
            transmit(secure->request);
            return "защищённый";  // untranslated
        }
    }
    wire.set_link(std::make_unique<GameCipher>(cipher));
    return offer ? "XOR (защищённый не открылся)" : "XOR";  // untranslated
}

void GameClient::disconnected(const EndReason& told) {
    // The stream's own words would say less than the server did.
    const char* announced = finished_ ? nullptr : policy_->server_close.load();
    const EndReason reason = announced ? EndReason(announced) : told;
    const bool accepted = phase_ == NOTHING;
    log::print("[net] игровое соединение закрыто в {}: {} (в мире: {})", clock_.time_of_day(),
               reason.log, in_world());
    device_note_(fmt::format("сеть: игровое соединение закрыто: {} (в мире: {}, вход принят: {})",
                             reason.log, in_world(), accepted));
    // Comes after the log lines, which are to tell whether he was in the world when the connection
    // ended.
    set_in_world(false);
    if (finished_) return;

    const bool no_key = phase_ < CHARACTERS;
    // A refusal or loss before the key is blamed on the route; the session goes on if another one
    // can be dialled.
    if (no_key && switch_route(reason.log)) return;
    if (accepted) {
        lost.emit(translated(reason));
        // A listener of `lost` may have called stop(), and then no failure is to be reported.
        if (finished_) return;
    } else {
        route_failed = no_key;
        note(fmt::format("сбой на шаге {}: {}", PHASES[phase_], reason.log));
    }
    fail(i18n_.t("Соединение с сервером потеряно: %s", translated(reason)));
}

void GameClient::stop() {
    // Set before the close, so that disconnected() does not report a loss and received() drops
    // whatever still comes.
    finished_ = true;
    transmit(write(Logout{}));
    connection().close("logout");
}

// --- packets ---

void GameClient::received(ByteView body) {
    if (finished_ || body.empty()) return;
    // Pages and the channel take their packets before the test for lateness, so none of theirs is
    // skipped by it. A packet that is skipped does not touch target_ either.
    if (pages_.handle(body, clock_.ms()) || channel_.handle(body)) return;
    const OwnPlayer player{policy_->player_obj_id, target_};
    if (in_world() && is_too_late(body, player, service<Lag>())) return traffic_.skipped();
    track_target(body);
    dispatch(body);
}

void GameClient::track_target(ByteView body) {
    // The opcode and a four-byte object id; anything shorter would be read past its end.
    if (body.size() < 5) return;
    const auto obj = load<std::uint32_t>(&body[1]);
    if (is<TargetSelected>(body)) target_ = obj;
    if (is<TargetCleared>(body) && obj == policy_->player_obj_id) target_ = 0;
}

// Until the key has been accepted, packets other than KeyPacket are timed and otherwise ignored.
// The time measured includes that of the listeners.
void GameClient::dispatch(ByteView body) {
    const std::int64_t start_us = clock_.us();
    if (phase_ < CHARACTERS) {
        if (is<KeyPacket>(body)) authorise(read<KeyPacket>(body));
    } else {
        count(body);
        if (!consume(body)) packet.emit(body);
    }
    const std::int64_t us = clock_.us() - start_us;
    traffic_.handled(body[0], us);
    if (FrameProf& frames = service<FrameProf>(); frames.on())
        frames.add(fmt::format("pkt 0x{:02X}", body[0]), us);
}

void GameClient::count(ByteView body) {
    const bool extended = body[0] == EXTENDED && body.size() >= 3;
    // An extended packet with sub-opcode 0x23 becomes 0xFE23, which cannot meet a plain opcode, as
    // those end at 0xFF. One too short for a sub-opcode counts as 0xFE.
    const int key = extended ? (EXTENDED << 8) + load<std::uint16_t>(&body[1]) : body[0];
    service<HangWatch>().packet(key);
    if (known_keys_.insert(key).second)
        log::print("[op] сервер прислал 0x{:X} ({} байт)", key, body.size());
    if (entry_.received(key, body.size(), clock_.awake_ms()))
        note(fmt::format("после выбора персонажа: пакет 0x{:X}, {} байт", key, body.size()));
}

// Whether nobody else needs the packet.
bool GameClient::consume(ByteView body) {
    switch (body[0]) {
        case CharSelectionInfo::op.code:
            // Only the first list ends the wait; later ones, as after a deletion, just pass on the
            // characters.
            if (std::exchange(phase_, NOTHING) == CHARACTERS) note("список персонажей получен");
            if (!in_world()) selected_.reset();  // the player is to choose anew
            characters.emit(read<CharSelectionInfo>(body).characters);
            return true;
        case AuthLoginFail::op.code:
            take_refusal(read<AuthLoginFail>(body).code);
            return true;
        case CharSelected::op.code:
            // Must be known before the world answers: take_user_info() ignores everything while no
            // one is selected.
            selected_ = read<CharSelected>(body).obj_id;
            transmit(write(EnterWorld{}));
            note("CharSelected получен, отправлен EnterWorld");
            return true;
        case TeleportNotice::op.code:
            answer_teleport(read<TeleportNotice>(body).obj_id);
            return false;
        case Me::op.code:
            take_user_info(read<Me>(body));
            return false;
        case RestartResponse::op.code:
            // Leaving goes on to the listeners, and so does a refusal. A repeated consent is kept
            // back, since leave_world() then finds nobody in the world.
            return read<RestartResponse>(body).ok == 1 && !leave_world();
        case EXTENDED:
            return config_.build.meta_extensions && budget_.take(body);
        default:
            return false;
    }
}

// Of the login, or of a player who has been let in before.
void GameClient::take_refusal(int code) {
    const std::string reason = i18n_.t("Игровой сервер отклонил вход (код %d)", code);
    if (phase_ < NOTHING) return fail(reason);
    // Set before the close, so that sent_away() already tells the truth when the loss is reported.
    sent_away_ = true;
    connection().close(reason);
}

void GameClient::answer_teleport(std::int32_t obj_id) {
    // Zero is ruled out first, because it also stands for nobody selected and would match. Before
    // the world is entered, the id comes from CharSelected, as the player's own is not yet set for
    // this stay.
    if (obj_id == 0 || obj_id != (in_world() ? player_obj_id() : selected_.value_or(0))) return;
    transmit(write(Appearing{}));
    if (!in_world()) note("свой телепорт до первого UserInfo: отправлен Appearing");
}

// Late news of a world that he has left let nobody in.
void GameClient::take_user_info(Me me) {
    if (!selected_) return;
    // Renewed with each packet, while `entered` is emitted once per stay.
    policy_->player_obj_id = static_cast<std::uint32_t>(me.obj_id);
    if (in_world()) return;
    // Comes before `entered`, so that send() lets through what its listeners order. They hear of
    // the entry before the same packet reaches the listeners of `packet`.
    set_in_world(true);
    note("первый UserInfo: вход в мир");
    me.pos = lowered(me.pos);
    entered.emit(me);
}

// False when he was there no more: said again, it would end his next stay.
bool GameClient::leave_world() {
    if (!in_world()) return false;
    set_in_world(false);
    selected_.reset();
    budget_.stop();
    connection().wire().cancel_reply();
    return true;
}

void GameClient::set_in_world(bool in_world) {
    // exchange() gives the former state, so the process is told of changes and not of repetitions.
    if (policy_->in_world.exchange(in_world) == in_world) return;
    if (service<Process>().set_in_world(in_world))
        log::print("[net] фоновая служба Android: персонаж {} мире", in_world ? "в" : "не в");
}

// --- what the player does ---

void GameClient::create_character(const CharacterCreate& character) {
    send(write(NewCharacter{}));
    send(write(character));
}

void GameClient::select_character(int slot) {
    // What is still told of the last world. A second try keeps what has come for the next one.
    if (!selected_) service<Net>().backlog.clear();
    // Started before the choice is sent, so that the count covers all that comes in answer.
    entry_.start(clock_.awake_ms());
    tell("Вход в мир...");
    note(fmt::format("выбор персонажа: отправлен слот {}", slot));
    send(write(CharacterSelect{slot}));
}

std::string GameClient::select_summary() const {
    return entry_.summary(connection().wire().queue, clock_.awake_ms());
}

std::int64_t GameClient::select_quiet_ms() const { return entry_.quiet_ms(clock_.awake_ms()); }

void GameClient::move_to(Vec3i target, Vec3i origin, bool by_click) {
    send(write(MoveRequest{target, origin, by_click}));
}

// The world of a lost connection goes on ordering until the next one stands: its packets would come
// before the cipher does, and spoil it.
void GameClient::send(const Packet& packet) {
    // Outside the world only the packets of the character screen pass, and those only once the
    // list has come. A late MoveRequest is dropped silently.
    const bool wanted = in_world() || (phase_ == NOTHING && is_of_characters(packet.data));
    if (!wanted) return;
    transmit(service<InputModifiers>().apply(packet));
    // Nobody pings there. Who enters the world is watched by the screen that he leaves.
    if (!in_world() && !is<CharacterSelect>(packet.data))
        connection().wire().expect_reply(REPLY_MS);
}

// --- in the background ---

void GameClient::on_app_paused() {
    // A second pause without a resume must not overwrite paused_ms_ or start the counts again.
    if (policy_->in_background.exchange(true)) return;
    Wire& wire = connection().wire();
    paused_ms_ = clock_.ms();
    policy_->pings_in_background = 0;
    // Throws away the peak so far, so that the one logged on resuming belongs to this pause.
    wire.queue.take_peak_bytes();
    wire.set_background(true);
    if (in_world() && !finished_) budget_.paused(wire);
    log::print("[net] игра свёрнута, соединение держит сетевой поток (в мире: {})", in_world());
}

void GameClient::on_app_resumed() {
    if (!policy_->in_background.exchange(false)) return;
    Wire& wire = connection().wire();
    wire.set_background(false);
    budget_.resumed();
    // The player may have left or paused again by then, so check_life() tests the state anew.
    after_real(0.7, [this] { check_life(); });
    const auto backlog = wire.queue.backlog();
    log::print(
        "[net] игра развёрнута через {:.1f} с: соединение {}, накоплено {} пакетов ({} КБ, пик {} "
        "КБ), пингов {}",
        static_cast<double>(clock_.ms() - paused_ms_) / 1000,
        connection().is_open() ? "живо" : "закрыто", backlog.packets, backlog.bytes / 1024,
        wire.queue.take_peak_bytes() / 1024, policy_->pings_in_background.load());
}

// Finds out soon whether the connection has died meanwhile.
void GameClient::check_life() {
    constexpr int RESUME_REPLY_MS = 8000;
    if (!in_world() || finished_ || policy_->in_background) return;
    transmit(write(PingRequest{}));
    connection().wire().cancel_reply();  // another ping may have given it longer
    connection().wire().expect_reply(RESUME_REPLY_MS);
}

void GameClient::ping_sent() {
    policy_->pings.sent(clock_.ms());
    // Outside the world no answer is awaited here; send() sets the limit for the character screen.
    if (in_world()) connection().wire().expect_reply(REPLY_MS);
}

std::vector<std::string> GameClient::op_report(int top) {
    return traffic_.take(connection().wire(), clock_.ms(), top);
}

}  // namespace kv
