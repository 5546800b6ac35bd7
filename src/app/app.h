#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/core.h"
#include "engine/engine.h"
#include "figures/figures.h"
#include "kit/kit.h"
#include "login/accounts_file.h"

namespace kv {

// The program: creates every part and connects them.
class App {
public:
    // With what the run before has answered, if there was one.
    App(const Environment& environment, std::unique_ptr<Window> window, const std::string& session);

    ~App() { engine_.leave(); }

    // When the program is to start again, answers what the next run shall take over.
    std::optional<std::string> run();

    Node& root() { return engine_.tree.root(); }

private:
    Engine engine_;
    Core core_{engine_};
    Kit kit_{core_, engine_};
    Figures figures_{core_, engine_};
    AccountsFile accounts_{engine_};
};

}  // namespace kv
