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

    Signal<const AccountRecord&> chosen;
    Signal<const AccountRecord&> removed;  // by the player, who has confirmed it

private:
    void add_account(const AccountRecord& account, const RealmEntry& realm);

    Accounts& accounts_;
    Label* title_;
    Column* list_;
};

}  // namespace kv
