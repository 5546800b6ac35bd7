#pragma once

#include <array>
#include <initializer_list>
#include <optional>
#include <string>
#include <vector>

#include "net/game_messages.h"
#include "net/login_messages.h"

namespace kv::realm {

class GameServer;

struct Account {
    std::string login, password;
    int refusal = 0;    // by the login server, with this code
    bool full = false;  // all worlds are, for this one
    std::vector<CharacterSummary> characters = {};

    // Of the last time that it signed in.
    LoginOk login_keys = {};
    PlayOk play_keys = {};
    std::uint8_t last_world = 1, last_proxy = 0;
    GameServer* playing = nullptr;
    // When the time of its characters to be deleted was last counted.
    std::optional<std::int64_t> counted_ms = {};
};

std::vector<Account> known_accounts();

// What somebody wears, by its place in `CharacterSummary::paperdoll`.
enum Worn : std::uint8_t {
    HEAD = 6,
    RIGHT_HAND,
    LEFT_HAND,
    GLOVES,
    CHEST,
    LEGS,
    FEET,
    CLOAK,
    BOTH_HANDS
};
std::array<std::int32_t, 17> wearing(std::initializer_list<std::pair<Worn, std::int32_t>> items);

// At full strength, as anybody of this level.
CharacterSummary make_character(const CharacterCreate& wanted, int level = 1);

}  // namespace kv::realm
