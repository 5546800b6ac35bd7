#pragma once

#include <cstdint>

namespace kv {

class Control;

// What the player has asked the server for and left before it came does not call him back; what
// nobody has asked for may open a window.
//
//     Awaited awaited_{window};
//     awaited_.ask();                 // with each request
//     if (awaited_.take()) open();    // for each answer
class Awaited {
public:
    explicit Awaited(const Control& place) : place_(place) {}  // where he waits

    void ask();
    bool take();  // false: he does not want it any more

private:
    bool late() const;

    const Control& place_;
    int due_ = 0;                // answers
    std::int64_t asked_ms_ = 0;  // for the last of them
    bool called_ = false;        // from elsewhere, to have the place opened
};

}  // namespace kv
