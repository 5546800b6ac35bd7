#pragma once

#include "engine/base/node.h"

namespace kv {

class Control;
class LoginRoad;
class PackCheck;

// Lets nobody log in unawares while files of the game are missing.
class ContentGate : public Node {
public:
    ContentGate(Control& screen, LoginRoad& road) : screen_(screen), road_(road) {}
    void ready() override;

    bool admits(Task go_on);  // false: that follows once the player may go on
    void start_update();

private:
    void take_result();
    void ask();

    Control& screen_;
    LoginRoad& road_;
    PackCheck* check_ = nullptr;
    bool login_waits_ = false;
    Task go_on_;
};

}  // namespace kv
