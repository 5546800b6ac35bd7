#pragma once

#include <string>

namespace kv {

// The accounts that the login screen remembers. A service of the tree. Each call reads or writes
// the file that it shares with that screen.
struct SavedAccounts {
    struct Options {
        bool remember = true;  // passwords, too
        bool autologin = false;
    };
    virtual Options options() = 0;
    virtual void set_options(const Options& options) = 0;  // without `remember`: drops passwords
    virtual void forget(const std::string& login) = 0;     // in any letter case

protected:
    ~SavedAccounts() = default;
};

}  // namespace kv
