#pragma once

#include <string>

namespace kv {

// Module "66_friends".
struct FriendsFace {
    virtual void block(const std::string& name) = 0;  // the server drops what that one says

protected:
    ~FriendsFace() = default;
};

}  // namespace kv
