#pragma once

#include <string>

namespace kv {

struct PetitionFace {
    static constexpr std::string_view MODULE = "86_petition";

    // Opens a complaint about a player, which goes out when the player says so.
    virtual void report(const std::string& text) = 0;

protected:
    ~PetitionFace() = default;
};

}  // namespace kv
