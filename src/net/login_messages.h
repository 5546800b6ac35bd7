#pragma once

#include "net/fields.h"

// The talk with the login server. It begins with `LoginInit` in "net/crypto/login_cipher.h".
namespace kv {

// --- from the server ---

struct GuardAuth {
    static constexpr Op op{0x0B};
    void fields(auto&) {}
};

struct LoginFail {
    static constexpr Op op{0x01};
    std::int32_t code{};
    void fields(auto& io) { io(code); }
};
struct PlayFail : LoginFail {
    static constexpr Op op{0x02};
};

struct LoginOk {
    static constexpr Op op{0x03};
    std::int32_t login1{}, login2{};
    void fields(auto& io) { io(login1, login2); }
    bool operator==(const LoginOk&) const = default;
};

// A world, or a proxy that leads to one.
struct ServerEntry {
    std::uint8_t id{};
    std::array<std::uint8_t, 4> host{};  // an IPv4 address
    std::int32_t port{};
    std::uint8_t age{}, pvp{};
    std::uint16_t online{}, max{};  // players
    std::uint8_t state{};
    std::int32_t type{};
    std::uint8_t brackets{};

    bool up() const { return state == 1; }
    void fields(auto& io) { io(id, host, port, age, pvp, online, max, state, type, brackets); }
};

struct ServerList {
    static constexpr Op op{0x04};
    std::uint8_t last_server_id{};  // where the account played last
    std::vector<ServerEntry> servers;
    void fields(auto& io) {
        auto count = static_cast<std::uint8_t>(servers.size());
        io(count, last_server_id).elements(servers, count);
    }
};

struct PlayOk {
    static constexpr Op op{0x07};
    std::int32_t play1{}, play2{};
    void fields(auto& io) { io(play1, play2); }
    bool operator==(const PlayOk&) const = default;
};

// --- from the client ---

struct RequestGuardAuth {
    static constexpr Op op{0x07};
    std::int32_t session_id{};
    void fields(auto& io) { io(session_id).skip(16); }
};

// Only the packet's length tells how long the credentials are.
struct RequestAuthLogin {
    static constexpr Op op{0x00};
    Bytes credentials;  // 128 or 256
    std::int32_t session_id{};
    void fields(FieldWriter& io) {
        std::int32_t eight = 8;
        io.rest(credentials)(session_id).skip(16)(eight).skip(3);
    }
};

struct RequestServerList {
    static constexpr Op op{0x05};
    std::int32_t login1{}, login2{};
    std::uint8_t kind = 4;
    void fields(auto& io) { io(login1, login2, kind); }
};

struct RequestServerLogin {
    static constexpr Op op{0x02};
    std::int32_t login1{}, login2{};
    std::uint8_t server_id{};
    void fields(auto& io) { io(login1, login2, server_id); }
};

}  // namespace kv
