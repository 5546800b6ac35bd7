#pragma once

namespace kv::realm {

// What the realm refuses in a player's name, until he changes his mind.
struct Refusals {
    bool trades = false, parties = false;
};

}  // namespace kv::realm
