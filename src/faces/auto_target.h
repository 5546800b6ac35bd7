#pragma once

namespace kv {

// Module "16_controls".
struct AutoTargetFace {
    // The player attacks without a target: the nearest one is chosen, and attacked once the server
    // has agreed. False: there is none, or he does not want that.
    virtual bool auto_target() = 0;

protected:
    ~AutoTargetFace() = default;
};

}  // namespace kv
