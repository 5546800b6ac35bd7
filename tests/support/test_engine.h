#pragma once

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/engine.h"
#include "support/test_folder.h"
#include "support/test_platform.h"

namespace kv {

// A fixture that comes from it before the engine has the letters that players see. Else all are
// half as wide as the font size, so that a test can tell each place in its head.
struct RealFonts {
    RealFonts() { on = true; }
    ~RealFonts() { on = false; }
    static inline bool on = false;
};

// The real engine with a clock that the test moves, a player's folder of its own, and a window and
// a system that the test scripts. A warning that nobody expected fails the test.
class TestEngine : TestFolder, public Engine {
public:
    TestEngine();
    ~TestEngine();

    TestProcess& process = static_cast<TestProcess&>(*Engine::process);
    TestWindow& window = static_cast<TestWindow&>(*Engine::window);

    // Saves what the player sees, if the variable PICTURES names a folder for it:
    // `PICTURES=/tmp/p build/dev/tests --gtest_filter=Shop*`. The test then draws for real.
    void picture(const std::string& name);
    static const char* picture_folder();  // null: none are wanted

    void resize(Vec2 pixels);  // of the window

    void frame(double ms = 16);  // for more than a second, one for each
    void advance(double ms);     // as many frames as fit
    void away(double ms);        // one frame, before which a phone had put the game away

    static constexpr int ANY = -1;
    int expected_warnings = 0;

private:
    int warnings_ = 0;
    std::string last_warning_;
    log::Catcher catcher_;
};

}  // namespace kv
