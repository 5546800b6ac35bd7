#pragma once

namespace kv {

// A screen that may have something to close when the player asks the system to go back.
struct GoBack {
    virtual bool on_go_back() = 0;  // whether there was anything

protected:
    ~GoBack() = default;
};

}  // namespace kv
