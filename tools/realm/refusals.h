#pragma once

#include <cstdint>
#include <string>

namespace kv::realm {

struct Actor;

// Why somebody can't have what he wishes, by the number of its text.
enum Reason : std::int32_t {
    WRONG_TARGET = 109,
    IS_BUSY = 115,
    TOO_HURT = 116,
    IS_GONE = 117,
    CANNOT_PAY_SO_MUCH = 118,
    HAS_A_CLAN = 119,
    IS_NOT_HERE = 120,
    IN_THE_SADDLE = 121,
    TOO_MANY = 122,
    NO_WOLF = 123,
    IS_AWAITED = 124,
    DECLINED = 305
};
void refuse(const Actor& player, Reason why, const std::string& who = "");

// What the realm refuses in a player's name, until he changes his mind.
struct Refusals {
    bool trades = false, parties = false;
};

}  // namespace kv::realm
