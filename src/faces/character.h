#pragma once

namespace kv {

struct UserInfo;

// Module "41_character".
struct CharacterFace {
    virtual const UserInfo& info() const = 0;  // of the player, as the server has told it last

protected:
    ~CharacterFace() = default;
};

}  // namespace kv
