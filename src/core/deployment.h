#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/base/bytes.h"

namespace kv {

class Files;

// Where the gateway is, and what it wants to hear.
struct GatewaySettings {
    std::string primary;  // host names, without ports
    std::vector<std::string> backups;
    std::string hmac_key;      // 64 hexadecimal characters that are the key as they stand
    std::string access_token;  // 16 to 512 characters

    // Only for development builds, and for gateways on this very machine.
    int port = 443;
    std::string trust_anchor;  // PEM, accepted besides those of the system
    bool extensions = false;   // its servers offer what only the product's own do
};

// Of the security channel inside the game connection.
struct ChannelSecrets {
    Bytes master;  // 32 bytes; empty: the channel cannot be opened
    struct {
        std::string hello, derivation, encryption, authentication, identity;
    } labels;
};

// Of the secure link that may take the place of the game's cipher.
struct SecureLinkKeys {
    std::string public_key_pem;
    // To the server: for encryption, for authentication; then the same for what comes from there.
    std::array<std::string, 4> labels;
};

// What those who run the servers hand out: hosts, keys and tokens, none of which is in the source.
// What a file lacks stays empty, and whoever needs it says so to the player.
struct Deployment {
    GatewaySettings gateway;
    ChannelSecrets channel;
    SecureLinkKeys link;
    Bytes container_key;  // of sealed content files
    // Of the first packets: every client knows them, and few servers have others.
    Bytes login_key{23, 211, 64, 150, 9, 77, 188, 31, 245, 120, 56, 199, 14, 92, 167, 3};
    Bytes game_key_tail{17, 240, 96, 3, 188, 71, 205, 42};
    std::string site;              // the product's own web domain, which reports may name
    std::string account_site;      // "https://...", where players manage accounts; "": none
    std::string frame_report_url;  // where phones tell of bad minutes; "": nowhere

    struct {
        std::string login, password;
    } guest;  // who may try the servers out

    static Deployment read(const Files& files, const std::string& path, bool development);
};

}  // namespace kv
