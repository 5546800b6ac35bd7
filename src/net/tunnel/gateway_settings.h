#pragma once

#include <string>
#include <vector>

namespace kv {

// Where the gateway is, and what it wants to hear. Comes from the deployment file.
struct GatewaySettings {
    std::string primary;  // host names, without ports
    std::vector<std::string> backups;
    std::string hmac_key;      // 64 hexadecimal characters that are the key as they stand
    std::string access_token;  // 16 to 512 characters

    // Of development builds only.
    int port = 443;
    std::string trust_anchor;  // PEM, accepted besides those of the system
};

}  // namespace kv
