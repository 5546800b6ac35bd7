#include "app/app.h"
#include "core/config.h"
#include "engine/base/log.h"

int main(int argc, char** argv) {
    kv::Environment environment(argc, argv);
    if (!kv::Build{}.development) kv::clear_test_hooks(environment);
    auto window = kv::open_window("Korvane", {1280, 720});
    if (!window) {
        kv::log::error("Korvane needs a window with OpenGL ES 3: {}", window.error());
        return 1;
    }
    if (kv::App(environment, std::move(*window)).run()) environment.start_again();
}
