#pragma once

#include <memory>

#include "core/core.h"
#include "engine/engine.h"
#include "figures/figures.h"
#include "kit/kit.h"
#include "login/accounts_file.h"

namespace kv {

// The program: creates every part and connects them.
class App {
public:
    App(const Environment& environment, std::unique_ptr<Window> window);

    ~App() { engine_.leave(); }

    bool run();  // true: the program is to start again

    Node& root() { return engine_.tree.root(); }

private:
    Engine engine_;
    Core core_{engine_};
    Kit kit_{core_, engine_};
    Figures figures_{core_, engine_};
    AccountsFile accounts_{engine_};
};

}  // namespace kv
