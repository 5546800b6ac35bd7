#pragma once

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/render/counting_gpu.h"
#include "support/fixed_fonts.h"
#include "support/test_folder.h"
#include "support/test_platform.h"

namespace kv {

// The real engine with a clock that the test moves, a player's folder of its own, and a window and
// a system that the test scripts. A warning that nobody expected fails the test.
class TestEngine : TestFolder, public Engine {
public:
    TestEngine()
        : Engine({.environment = {},
                  .process = std::make_unique<TestProcess>(),
                  .window = std::make_unique<TestWindow>(),
                  .gpu = std::make_unique<CountingGpu>(),
                  .fonts = std::make_unique<FixedFonts>(),
                  .folders = {.user = path, .app = source_folder() / "content"}}) {
        clock.hold();
        chance.seed(1);
    }

    TestProcess& process = static_cast<TestProcess&>(*Engine::process);
    TestWindow& window = static_cast<TestWindow&>(*Engine::window);

    void frame(double ms = 16) {
        clock.advance(ms);
        Engine::frame();
    }
    void advance(double ms) {
        for (; ms > 0; ms -= 16) frame(std::min(ms, 16.0));
    }

    int expected_warnings = 0;

    ~TestEngine() { EXPECT_EQ(warnings_, expected_warnings) << last_warning_; }

private:
    int warnings_ = 0;
    std::string last_warning_;
    log::Catcher catcher_{[this](const log::Entry& entry) {
        if (entry.kind == log::Kind::print) return;
        ++warnings_;
        last_warning_ = entry.text;
    }};
};

}  // namespace kv
