#pragma once

#include <string>

namespace kv {

struct FriendsFace {
    static constexpr std::string_view MODULE = "66_friends";

    virtual void block(const std::string& name) = 0;  // the server drops what that one says

protected:
    ~FriendsFace() = default;
};

}  // namespace kv
