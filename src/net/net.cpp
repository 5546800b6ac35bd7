/*
 * Owns the present session and hides from the rest of the program that it consists of two clients,
 * one for login and one for the game. `connect_to` starts the first, its `play_ok` leads to
 * `start_game`, and the signals of both are passed on as Net's own. Game packets go through
 * `take`, which stores them in `backlog` until `drain` declares the world ready. All connections
 * to the clients hang on `listening`, so dropping that one object silences a session.
 */
#include "net/net.h"

#include <utility>

#include "core/config.h"
#include "core/platform.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "faces/go_back.h"
#include "net/game_client.h"
#include "net/gateway_routes.h"
#include "net/input_modifiers.h"
#include "net/lag.h"
#include "net/login_client.h"
#include "net/server_language.h"
#include "net/trouble.h"
#include "net/tunnel/kv_tunnel.h"

namespace kv {
namespace {

class GatewayDialler : public Dialler {
public:
    explicit GatewayDialler(const Tree& tree)
        : clock_(tree.service<Clock>()),
          resolver_(tree.service<Resolver>()),
          settings_(tree.service<Config>().deployment.gateway) {}

    std::shared_ptr<Wire> dial(Wire::Settings settings, const std::string& host) override {
        // Each dial gets a tunnel of its own; the wire is shared between the caller and the
        // network threads.
        auto wire = std::make_shared<Wire>(
            std::move(settings), std::make_unique<KvTunnel>(clock_, resolver_, settings_), clock_);
        threads_.run(wire, host);
        return wire;
    }

private:
    const Clock& clock_;
    Resolver& resolver_;
    const GatewaySettings& settings_;
    NetworkThreads threads_;
};

}  // namespace

struct Net::Parts {
    const std::unique_ptr<Dialler> dialler;
    GatewayRoutes routes;
    Lag lag;
    InputModifiers modifiers;
    LastLoginEntry last_entry;
    // Declared last and so destroyed first: the handlers are gone before the other parts.
    std::unique_ptr<Object> listening;  // to the clients of the present session
};

Net::Net(Tree& tree) : Net(tree, std::make_unique<GatewayDialler>(tree)) {}

Net::Net(Tree& tree, std::unique_ptr<Dialler> dialler)
    : parts_(new Parts{.dialler = std::move(dialler),
                       .routes = {tree.clock(), tree.service<Resolver>(),
                                  tree.service<Config>().deployment.gateway},
                       .modifiers = InputModifiers(tree.clock())}) {
    tree.provide(*this);
    tree.provide(parts_->lag);
    tree.provide(parts_->modifiers);
    tree.service<Window>().notice.connect(*this, &Net::take_notice);
}

Net::~Net() = default;

void Net::ready() {
    Input& input = service<Ui>().input;
    input.listen_unhandled(*this, [this, &input](Event& event) {
        const auto* key = std::get_if<KeyEvent>(&event);
        // Repeats are left out, so holding the key down does not leave several screens in a row.
        if (key && key->key == Key::back && key->pressed && !key->repeat) return go_back();
        auto* screen = dynamic_cast<GoBack*>(service<Scenes>().current());
        // While a field has the focus, Escape is not taken as a wish to leave the screen.
        if (screen && !input.focused()) go_back_on_escape(event, *screen);
    });
    tell_language(*this);
    arrange_trouble(*this);
}

void Net::connect_to(const std::string& host, int port, const std::string& user,
                     const std::string& password) {
    close();
    last_login = {host, port, user, password};
    parts_->routes.look_up();
    // Has to exist before `forward` and the connections below, which are tied to it.
    parts_->listening = std::make_unique<Object>();
    login_ = &make<LoginClient>(tree(), *parts_->dialler, parts_->last_entry);
    forward(*login_);
    login_->play_ok.connect(*parts_->listening,
                            [this](const GameSession& session) { start_game(session); });
    login_->start(host, user, password);
}

bool Net::reconnect() {
    if (!last_login) return false;
    // A copy, because `connect_to` takes references and assigns `last_login` while it still uses
    // them.
    const LastLogin again = *last_login;
    connect_to(again.host, again.port, again.user, again.pass);
    return true;
}

void Net::close() {
    // Goes first, so that nothing the clients report while they are being stopped reaches the
    // listeners as a failure.
    parts_->listening.reset();
    parts_->modifiers.reset();
    world_ready_ = false;
    backlog.clear();
    // Both pointers are null before the first `stop`, so code that is called back from it finds no
    // client in Net.
    for (ServerClient* client : {static_cast<ServerClient*>(std::exchange(game_, nullptr)),
                                 static_cast<ServerClient*>(std::exchange(login_, nullptr))}) {
        if (!client) continue;
        client->stop();
        client->free();
    }
}

void Net::forward(ServerClient& client) {
    client.status.connect(*parts_->listening,
                          [this](const std::string& text) { status.emit(text); });
    client.failed.connect(*parts_->listening,
                          [this](const std::string& reason) { failed.emit(reason); });
}

void Net::start_game(const GameSession& session) {
    // This runs inside `LoginClient::start_playing`, which closes its own connection afterwards,
    // hence no `stop` here.
    std::exchange(login_, nullptr)->free();
    parts_->modifiers.reset();
    world_ready_ = false;  // what stands belongs to the session before
    game_ = &make<GameClient>(tree(), *parts_->dialler, parts_->routes, session);
    forward(*game_);
    game_->characters.connect(*parts_->listening,
                              [this](const std::vector<CharacterSummary>& list) {
                                  char_list = list;
                                  characters.emit(list);
                              });
    game_->entered.connect(*parts_->listening, [this](const Me& player) {
        me = player;
        // The list was sent before this entry, so the mark is moved here to the character now
        // playing.
        for (CharacterSummary& known : char_list) known.last_used = known.obj_id == player.obj_id;
        entered.emit(player);
    });
    game_->packet.connect(*parts_->listening, [this](ByteView body) { take(body); });
    game_->lost.connect(*parts_->listening,
                        [this](const std::string& reason) { connection_lost.emit(reason); });
    // Started only after all signals are connected, so that no early one is lost.
    game_->start();
}

// Until the world is ready packets are copied, as `body` is only a view, and kept in the order
// they came.
void Net::take(ByteView body) {
    if (world_ready_)
        packet.emit(body);
    else
        backlog.emplace_back(body.begin(), body.end());
}

// A listener may end the session, and with it the backlog.
void Net::drain() {
    world_ready_ = true;
    while (world_ready_ && !backlog.empty()) {
        // Taken out of the queue before the signal: a listener that calls `close` or `leave_world`
        // clears the backlog and would destroy the packet being delivered. Both also reset
        // `world_ready_`, which ends the loop.
        const Bytes body = std::move(backlog.front());
        backlog.pop_front();
        packet.emit(body);
    }
}

void Net::leave_world() {
    world_ready_ = false;
    backlog.clear();
    // Sets `obj_id` back to 0, the sign for not being in the world.
    me = {};
}

void Net::send(const Packet& packet) const {
    // Without a game, or while `silences` is not 0, the packet is discarded and not kept for
    // later.
    if (game_ && silences == 0) game_->send(packet);
}

// False also while the game client is in the world but the backlog has not been released.
bool Net::in_world() const { return world_ready_ && game_ && game_->in_world(); }

std::int32_t Net::player_obj_id() const { return game_ ? game_->player_obj_id() : 0; }

void Net::take_notice(Notice notice) {
    const bool android = service<Platform>().is_android();
    // On Android a change of focus counts like a pause or return. Both notices may come for one
    // event, so the game client can be told twice.
    if (notice == Notice::paused || (android && notice == Notice::focus_lost)) {
        log::print("[net] приложение свёрнуто ({})",
                   notice == Notice::paused ? "PAUSED" : "FOCUS_OUT");
        if (game_) game_->on_app_paused();
    } else if (notice == Notice::resumed || (android && notice == Notice::focus_gained)) {
        log::print("[net] приложение развёрнуто ({})",
                   notice == Notice::resumed ? "RESUMED" : "FOCUS_IN");
        if (game_) game_->on_app_resumed();
    }
}

void Net::go_back() {
    auto* screen = dynamic_cast<GoBack*>(service<Scenes>().current());
    // The screen decides first. If it declines, a running game goes to the background; without a
    // game, or if that move fails, the program quits.
    if (screen && screen->on_go_back()) return;
    if (game_ && service<Process>().move_to_background())
        log::print("[net] «Назад»: игра свёрнута");
    else
        service<Engine>().quit();
}

}  // namespace kv
