#pragma once

#include <string>

namespace kv {

// Module "86_petition".
struct PetitionFace {
    // Opens a complaint about a player, which goes out when the player says so.
    virtual void report(const std::string& text) = 0;

protected:
    ~PetitionFace() = default;
};

}  // namespace kv
