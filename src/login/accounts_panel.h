#pragma once

#include "core/login_servers.h"
#include "login/login_look.h"

namespace kv {

class Accounts;
struct AccountRecord;

// The saved accounts of a realm, the last used first.
class AccountsPanel : public LoginPanel {
public:
    explicit AccountsPanel(Accounts& accounts);

    void fill_accounts(const RealmEntry& realm);

    // Of an account, by its key.
    Signal<const std::string&> chosen;
    Signal<const std::string&> removed;  // the player has confirmed it

private:
    void add_account(const AccountRecord& account, const RealmEntry& realm);

    Accounts& accounts_;
    Label* title_;
    Column* list_;
};

}  // namespace kv
