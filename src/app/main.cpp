/*
 * Starts the program: it prepares the process, opens the window, and lets play run the app until
 * it ends. If the app answers with a session, that is handed over and the program starts again;
 * otherwise main returns.
 */
#include <csignal>

#include "app/app.h"
#include "core/config.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/platform/handover.h"
#include "engine/platform/heap.h"
#include "selftest/self_test.h"

namespace {

// "--size=2400x1080", in pixels.
std::optional<kv::Vec2> window_size(const kv::Environment& environment) {
    // Without the argument "0x0" is split, which gives 0 and 0 and so no size. If the text has no
    // "x", front and back are the same piece, and "2400" asks for a square.
    const auto sides = kv::text::split(environment.arg("--size=").value_or("0x0"), "x");
    const auto width = kv::leading_int(sides.front()), height = kv::leading_int(sides.back());
    if (width <= 0 || height <= 0) return {};
    return kv::Vec2(width, height);
}

// See `App::run`.
std::optional<std::string> play(const kv::Environment& environment,
                                std::unique_ptr<kv::Window> window, const std::string& before) {
    // A local, so the app is destroyed when play returns, before main hands the session over and
    // starts again.
    kv::App app(environment, std::move(window), before);
#ifndef NDEBUG
    kv::run_self_tests(app.root());
#endif
    return app.run();
}

}  // namespace

int main(int argc, char** argv) {
    kv::set_up_heap();
    std::signal(SIGPIPE, SIG_IGN);  // whoever reads the output may leave before the player does

    kv::Environment environment(argc, argv);
    const std::string before = kv::handed_over();
    // Has to come before the window and the app, which both get this environment or what is read
    // from it.
    if (!kv::Build{}.development) kv::clear_test_hooks(environment);
    auto window = kv::open_window("Korvane", window_size(environment));
    if (!window) {
        kv::log::error("Korvane needs a window with OpenGL ES 3: {}", window.error());
        return 1;
    }
    if (const auto session = play(environment, std::move(*window), before)) {
        kv::hand_over(*session);
        environment.start_again();
    }
}
