#pragma once

#include <set>
#include <string>

#include "realm/websocket_server.h"

namespace kv::realm {

std::string host_of(const Request& request);  // without the port

// Knows the product's own clients by the headers of their requests.
class Gateway {
public:
    Gateway(std::string token, std::string key);  // empty: new ones

    bool admits(const Request& request, std::int64_t unix_seconds);

    const std::string access_token, hmac_key;

private:
    std::set<std::string> nonces_;  // each serves once
};

}  // namespace kv::realm
