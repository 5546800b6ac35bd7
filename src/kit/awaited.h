#pragma once

#include <cstdint>
#include <map>

namespace kv {

class Control;

// What the player has asked the server for and left before it came does not call him back, however
// often it comes; what nobody has asked for may open a window.
//
//     Awaited awaited_{window};
//     awaited_.ask();                 // with each request
//     if (awaited_.take()) open();    // for each answer
class Awaited {
public:
    explicit Awaited(const Control& place) : place_(place) {}  // where he waits

    // `what`: one of several things that come apart, like the clans of one side.
    void ask(int what = 0);
    bool take(int what = 0);  // false: he does not want it any more

private:
    struct Question {
        std::int64_t asked_ms;
        bool called;  // from elsewhere, to have the place opened
    };

    const Control& place_;
    std::map<int, Question> asked_;
};

}  // namespace kv
