#pragma once

#include <string_view>

namespace kv {

struct AutoTargetFace {
    static constexpr std::string_view MODULE = "16_controls";

    // The player attacks without a target: the nearest one is chosen, and attacked once the server
    // has agreed. False: there is none, or he does not want that.
    virtual bool auto_target() = 0;

protected:
    ~AutoTargetFace() = default;
};

}  // namespace kv
