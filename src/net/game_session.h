#pragma once

#include <cstdint>
#include <string>

namespace kv {

// What the login server grants, and the game server asks for.
struct GameSession {
    std::string login;
    std::int32_t login1{}, login2{}, play1{}, play2{};
    int server_id = -1;
};

}  // namespace kv
