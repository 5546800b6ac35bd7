#pragma once

#include "engine/engine.h"

namespace kv {

// The program: creates every part and connects them.
class App {
public:
    App();
    void run() { engine_.run(); }

private:
    Engine engine_;
};

}  // namespace kv
