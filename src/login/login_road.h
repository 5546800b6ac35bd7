#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/login_servers.h"
#include "engine/base/node.h"
#include "net/login_messages.h"

namespace kv {

class Accounts;
class LoginClient;
class Net;

// A login under way. The first part is what its start is given.
struct PendingLogin {
    std::string login, password;
    std::string sid;                     // id of the realm
    std::optional<LoginAddress> target;  // one server, in place of the realm's
    enum class Keep { account, address, nothing } keep = Keep::account;  // once it is done
    bool manual = true;       // false: the login client chooses the world and the proxy
    bool auto_world = false;  // enters the world of the last time without asking

    int remembered = -1, remembered_proxy = -1;  // of the last time; -1: none
    int game_server = -1, proxy = -1;            // chosen now
};

// What the player chooses from: the worlds, then the proxies that lead to one of them.
struct ServerChoice {
    enum Kind { WORLD, PROXY } kind = WORLD;
    std::vector<ServerEntry> servers;
    int picked = -1;     // by the player; -1: none
    int last = -1;       // where the account was the last time
    int world = -1;      // whose proxies they are
    bool ready = false;  // to enter what is picked

    bool has(int id) const;
    bool is_up(int id) const;
};

// The way from a login and a password to the list of characters: over the addresses of a realm,
// through its worlds and their proxies. Goes on by other addresses and proxies when some are
// silent, and begins anew with what was chosen already when the server has hung up. Shows nothing
// itself.
class LoginRoad : public Node {
public:
    explicit LoginRoad(Accounts& accounts) : accounts_(accounts) {}

    // --- what the player does ---

    void start_login(PendingLogin wanted);
    void pick(int id);
    void choose_server(int id);  // enters the world or takes the proxy
    void leave_choice();         // from the proxies to the worlds, from there to the form
    void abandon();              // whatever is under way

    // --- what a screen shows ---

    const std::string& status() const { return status_; }
    void set_status(const std::string& text);
    bool busy() const { return pending_.has_value(); }
    bool choosing() const { return choosing_; }  // the choice is on show
    const ServerChoice& choice() const { return choice_; }
    std::string label(int id) const;  // of one of its servers
    std::string login() const { return pending_ ? pending_->login : ""; }
    // What has gone wrong when the player may need help with it, else "".
    const std::string& trouble() const { return trouble_; }

    Signal<const std::string&> status_changed;
    Signal<> offered;  // the choice, anew
    Signal<> changed;  // anything else of the above
    Signal<> done;     // the characters have come

    int env_world = -1;  // entered without asking wherever it is offered

    void enter() override;
    void update(double) override { watch(); }

    static constexpr double LOGIN_TIMEOUT = 30;  // seconds without a result

private:
    void begin();
    void connect_next_address();
    void pace_wait(int seconds);
    void connect();

    void on_world_list(const std::vector<ServerEntry>& list);
    void on_proxy_list(const std::vector<ServerEntry>& list, int world);
    void show_choice(int picked);
    void send_choice(LoginClient& client, int id);
    void repeat_choice(int id);

    void on_login_failed(const std::string& reason);
    bool try_next_address();
    bool try_next_proxy(const std::string& reason);
    void give_up(const std::string& reason);
    void on_login_characters();

    void reset_choices();
    void watch();
    void set_trouble(const std::string& text);

    Accounts& accounts_;
    Net* net_ = nullptr;
    std::string status_, trouble_;

    std::optional<PendingLogin> pending_;
    std::vector<LoginAddress> addresses_;  // in the order in which they are tried
    std::size_t address_ = 0;
    Timer next_step_;

    ServerChoice choice_;
    ServerChoice worlds_;  // as offered last
    bool choosing_ = false;
    bool asked_ = false;            // the player, since the present login began
    bool closed_choosing_ = false;  // the server has hung up in the meantime

    // Chosen already, for the next lists; -1: none.
    int next_world_ = -1, next_proxy_ = -1;
    bool world_auto_ = false;  // nobody was asked for the world, so nobody is for the proxy
    std::set<int> failed_proxies_;

    double quiet_ = 0;   // seconds without a result
    bool late_ = false;  // the present trouble is that
};

}  // namespace kv
