#pragma once

#include <memory>

#include "engine/engine.h"

namespace kv {

// The program: creates every part and connects them.
class App {
public:
    App(Environment environment, std::unique_ptr<Window> window);

    bool run();  // true: the program is to start again

private:
    Engine engine_;
};

}  // namespace kv
