/*
 * Puts gateway, login and game server behind one WebSocketServer, whose callbacks admit clients,
 * hand on their messages and drive the world's time. Realm only forwards to State, and one mutex
 * orders its calls from other threads against the server's. admit makes a Session for each
 * connection; it lives as long as the receiver that the server holds. What write_deployment leaves
 * in a folder, a later Realm reads back, to go on with the same port, keys and certificate.
 */
#include "realm/realm.h"

#include <fmt/format.h>

#include <fstream>
#include <mutex>
#include <set>
#include <utility>

#include "engine/files/config_file.h"
#include "realm/game_server.h"
#include "realm/gateway.h"
#include "realm/login_server.h"

namespace kv::realm {

namespace {

constexpr auto DEPLOYMENT = "realm.cfg", ANCHOR = "realm.pem", KEY = "realm.key";

// A file that can't be opened gives an empty text, so config_of answers a config without sections
// for a folder that holds no deployment.
std::string text_of(const std::filesystem::path& file) {
    std::ifstream in(file);
    return {std::istreambuf_iterator(in), {}};
}

ConfigFile config_of(const std::filesystem::path& file) {
    ConfigFile config;
    config.parse(text_of(file));
    return config;
}

}  // namespace

// Members are built in the order of their declaration, not of the list below: before comes first
// because gateway, certificate and server read it, and hosts precedes the certificate that names
// them. The server must stay last: its callbacks use all the rest, and it has to go first, while
// sessions and mutex still exist for end.
struct Realm::State {
    State(const Clock& c, Scene scene, const std::filesystem::path& folder)
        : before(config_of(folder / DEPLOYMENT)),
          clock(c),
          world(std::move(scene), c),
          certificate(before.sections().empty()
                          ? make_certificate(fmt::format("IP:{}", fmt::join(hosts, ",IP:")))
                          : Certificate{text_of(folder / ANCHOR), text_of(folder / KEY)}) {}

    // Those who leave now have nobody to tell.
    ~State() { disturb({.kind = Fault::SILENCE}); }

    void disturb(const Fault& wanted) {
        const std::lock_guard lock(mutex);
        fault = wanted;
    }

    // --- on the server's thread ---

    WebSocketServer::Receiver admit(const Request& request, Client client) {
        const std::lock_guard lock(mutex);
        if (!gateway.admits(request, static_cast<std::int64_t>(clock.unix_time()))) return {};
        Line line(std::move(client), host_of(request) + request.path, clock, fault);
        // The receiver returned below shares this pointer. When the last copy goes, end runs
        // instead of a plain delete and takes the session out of the set. As end locks the mutex,
        // the last copy must never be dropped by someone who holds it.
        const std::shared_ptr<Session> session(start(request.path, std::move(line)),
                                               [this](Session* left) { end(left); });
        sessions.insert(session.get());
        return [this, session](const Bytes& message, bool is_heartbeat) {
            if (!is_heartbeat) receive(*session, message);
        };
    }

    Session* start(const std::string& path, Line line) {
        // Any path but "/login" leads to the game server. The caller takes ownership.
        if (path == "/login") return new LoginServer(std::move(line), accounts);
        return new GameServer(std::move(line), accounts, world, clock);
    }

    void end(Session* session) {
        const std::lock_guard lock(mutex);
        sessions.erase(session);
        delete session;
    }

    void receive(Session& session, ByteView message) {
        const std::lock_guard lock(mutex);
        for (const Bytes& packet : session.line().receive(message)) {
            // An empty packet ends the connection: the rest of the message is dropped, and the
            // packet isn't counted.
            if (packet.empty()) return session.line().close();
            ++received;
            session.receive(packet);
        }
    }

    void tick() {
        const std::lock_guard lock(mutex);
        // The world moves first, so that sessions and then their lines work on its new state.
        world.tick();
        for (Session* session : sessions) {
            session->tick();
            session->line().tick();
        }
    }

    const ConfigFile before;  // empty: there was no realm
    const Clock& clock;
    std::mutex mutex;  // guards the rest
    Gateway gateway{before.get("keys", "access_token").as_text(),
                    before.get("keys", "request_hmac").as_text()};
    Fault fault;
    int received = 0;
    std::vector<Account> accounts = known_accounts();
    World world;
    std::set<Session*> sessions;

    const std::vector<std::string> hosts{"127.0.0.1", "127.0.0.2", "127.0.0.3", "127.0.0.4"};
    const Certificate certificate;
    WebSocketServer server{
        certificate,
        {.admit = [this](const Request& request, Client client) { return admit(request, client); },
         .tick = [this] { tick(); }},
        static_cast<int>(hosts.size()),
        static_cast<int>(before.get("gateway", "port").as_int())};
};

Realm::Realm(const Clock& clock, Scene scene, const std::filesystem::path& before)
    : state_(std::make_unique<State>(clock, std::move(scene), before)) {}

// Defined here, where State is complete, as the unique_ptr needs that to delete it.
Realm::~Realm() = default;

std::filesystem::path Realm::write_deployment(const std::filesystem::path& folder) const {
    const auto anchor = folder / ANCHOR, deployment = folder / DEPLOYMENT;
    const auto& hosts = state_->hosts;
    ConfigFile file;
    file.set("gateway", "primary", hosts.front());
    file.set("gateway", "backups", Value::List(hosts.begin() + 1, hosts.end()));
    // The port that the server really has, which a later Realm then asks for again.
    file.set("gateway", "port", state_->server.port());
    file.set("gateway", "ca_file", std::filesystem::absolute(anchor).string());
    file.set("gateway", "extensions", true);
    file.set("keys", "request_hmac", state_->gateway.hmac_key);
    file.set("keys", "access_token", state_->gateway.access_token);
    file.set("guest", "login", state_->accounts.front().login);
    file.set("guest", "password", state_->accounts.front().password);
    // The folder must exist before the streams open, as they don't create it. Each stream is a
    // temporary, closed at the end of its statement, so the files are complete when the path is
    // returned.
    std::filesystem::create_directories(folder);
    std::ofstream(anchor) << state_->certificate.certificate;
    std::ofstream(folder / KEY) << state_->certificate.key;
    std::ofstream(deployment) << file.text();
    return deployment;
}

void Realm::disturb(const Fault& fault) { state_->disturb(fault); }

int Realm::harmed() const {
    const std::lock_guard lock(state_->mutex);
    // The count belongs to the fault, so it is replaced along with it by disturb.
    return state_->fault.harmed;
}

int Realm::received() const {
    const std::lock_guard lock(state_->mutex);
    return state_->received;
}

void Realm::tell_all(const Packet& packet) {
    const std::lock_guard lock(state_->mutex);
    state_->world.tell_all(packet);
}

}  // namespace kv::realm
