#pragma once

#include "realm/accounts.h"
#include "realm/session.h"

namespace kv::realm {

// Lets accounts in and offers them the worlds: the first has proxies, the second has none.
class LoginServer : public Session {
public:
    LoginServer(Line line, std::vector<Account>& accounts);

    void receive(ByteView packet) override;

private:
    void check_credentials(ByteView packet);
    void enter(std::uint8_t server);

    std::vector<Account>& accounts_;
    const std::int32_t session_id_;
    Account* account_ = nullptr;  // once it is let in
};

}  // namespace kv::realm
