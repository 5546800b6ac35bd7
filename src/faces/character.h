#pragma once

#include <string_view>

namespace kv {

struct UserInfo;

struct CharacterFace {
    static constexpr std::string_view MODULE = "41_character";

    virtual const UserInfo& info() const = 0;  // of the player, as the server has told it last

protected:
    ~CharacterFace() = default;
};

}  // namespace kv
