#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "login/password_cipher.h"

namespace kv {

// An account that has signed in on this device.
struct AccountRecord {
    std::string login, sid;  // as it was first typed, and the realm's id
    std::string password;    // "" when it is not saved
    int game_server = -1;    // the world and the proxy of the last time; -1: none
    int proxy = -1;
    std::string addr;       // of the login server, "host:port"
    std::int64_t used = 0;  // Unix seconds of the last time

    std::string key() const;  // the same for every way to write the login
    friend bool operator==(const AccountRecord&, const AccountRecord&) = default;
};

// The accounts of this device and what the login screen remembers.
struct AccountBook {
    bool remember = true;  // passwords, too
    bool autologin = false;
    bool debug = false;               // the login screen shows its developer panel
    std::string last;                 // key of the account used last
    std::string server;               // id of the realm chosen last
    std::string last_addr;            // of the login server used last
    std::vector<AccountRecord> list;  // the last used first

    std::optional<AccountRecord> find(std::string_view key) const;
    void put(const AccountRecord& account);  // in place of the one with its key
    void take_changes(const AccountBook& before, const AccountBook& now);
};

// A book in a file whose passwords no other device can read. Every object has a copy of its own,
// which `load_file` renews.
class Accounts : public AccountBook {
public:
    explicit Accounts(Engine& engine);

    static constexpr auto PATH = "user:/accounts.cfg";

    void load_file();
    void save_file();  // what was changed here: another game may have changed the rest

    std::vector<AccountRecord> of_server(std::string_view sid) const;
    std::optional<AccountRecord> last_account() const { return find(last); }

    // These save, too.
    void remember_login(const AccountRecord& now);  // what it leaves out stays as it was
    void remove(std::string_view key);
    void forget_passwords();

private:
    void remove_copies();

    Engine& engine_;
    const PasswordCipher cipher_;
    AccountBook known_;  // to be in the file
};

}  // namespace kv
