#pragma once

namespace kv {

// A node that loads what the first fights will need, such as models or sounds. The loading screen
// waits for all of them, though not for ever.
struct Preparation {
    static constexpr auto GROUP = "preparations";

    virtual const char* what() const = 0;  // is loaded, for the log
    virtual int waiting() const = 0;       // how many things
    virtual float progress() const = 0;    // from 0 to 1
    virtual void set_fast(bool on) = 0;    // nobody sees the game

protected:
    ~Preparation() = default;
};

}  // namespace kv
