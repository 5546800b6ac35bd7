#pragma once

#include <optional>
#include <string>
#include <vector>

#include "net/crypto/login_cipher.h"
#include "net/login_messages.h"
#include "net/server_client.h"

namespace kv {

struct GameSession;

// Where an account played last in this run of the program: the automatic choice goes there again.
struct LastLoginEntry {
    std::string host, login;
    int world = -1, proxy = -1;
};

// A session with the login server, from the first packet to the grant of play. The server offers
// worlds, and then the proxies of the chosen one; the player chooses or the client does.
class LoginClient : public ServerClient {
public:
    LoginClient(Tree& tree, Dialler& dialler, LastLoginEntry& last_entry)
        : ServerClient(tree, dialler, "вход"), last_entry_(last_entry) {}  // untranslated

    void start(const std::string& host, const std::string& login, std::string password);
    void stop() override;

    using Servers = std::vector<ServerEntry>;
    Signal<const Servers&> servers;       // each list that comes
    Signal<const Servers&, int> proxies;  // the list waits for the player; the world's id
    Signal<const GameSession&> play_ok;

    bool manual = false;      // the player chooses
    bool waiting = false;     // for `choose`
    int last_server_id = -1;  // where the account played last, as the server says
    int proxy_last_id = -1;   // the same of the proxies
    bool choose(int id);      // false: nothing waits
    bool list_pending() const { return !world_ && !waiting && !finished_; }

    // Why the session has failed.
    bool dropped_early = false;  // the server did not even take the credentials
    bool refused = false;        // it gave a reason
    bool reached() const { return step_ > INIT; }

private:
    // What is being waited for.
    enum Step { TCP, INIT, GUARD_AUTH, LOGIN_OK, SERVER_LIST, PLAY_OK };

    void connected() override;
    void received(ByteView packet) override;
    void disconnected(const EndReason& reason) override;
    void check_time() override;

    void take_init(ByteView packet);
    void send_credentials();
    void take_servers(ServerList list);
    void take_refusal(ByteView packet);
    void start_playing(const PlayOk& keys);

    int pick(int listed) const;
    void enter_server(int id);
    void end_at_bad_init();

    LastLoginEntry& last_entry_;
    std::string login_, password_;
    Step step_ = TCP;
    std::int64_t last_step_ms_ = 0;
    LoginInit init_;
    bool encrypting_ = false;
    LoginOk keys_;
    Servers servers_;
    std::optional<int> world_;
    int server_id_ = -1;  // asked for last
    bool proxies_offered_ = false;
};

}  // namespace kv
