#pragma once

#include <string>

namespace kv {

// The screen that covers the world until the player can see and play in it.
struct LoadingFace {
    static constexpr std::string_view MODULE = "05_loading";

    virtual void show(std::string reason) = 0;  // for the log. It goes by itself

protected:
    ~LoadingFace() = default;
};

}  // namespace kv
