#pragma once

namespace kv {

// A scene that goes on after a reconnection, with the characters that have come anew. Any other one
// is left.
struct Reconnected {
    virtual void reconnected() = 0;

protected:
    ~Reconnected() = default;
};

}  // namespace kv
