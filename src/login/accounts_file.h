#pragma once

#include "faces/saved_accounts.h"
#include "login/accounts.h"

namespace kv {

// The saved accounts for those who play already.
class AccountsFile final : public SavedAccounts {
public:
    explicit AccountsFile(Engine& engine);

    Options options() override;
    void set_options(const Options& options) override;
    void forget(const std::string& login) override;

private:
    Accounts accounts_;
};

}  // namespace kv
