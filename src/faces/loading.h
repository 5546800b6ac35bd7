#pragma once

#include <string>

namespace kv {

// The screen that covers the world until the player can see and play in it. Module "05_loading".
struct LoadingFace {
    virtual void show(std::string reason) = 0;  // for the log. It goes by itself

protected:
    ~LoadingFace() = default;
};

}  // namespace kv
