#include "support/test_engine.h"

#include <gtest/gtest.h>

#include "engine/render/counting_gpu.h"
#include "support/fixed_fonts.h"

namespace kv {

TestEngine::TestEngine()
    : Engine({.environment = {},
              .process = std::make_unique<TestProcess>(),
              .window = std::make_unique<TestWindow>(),
              .gpu = std::make_unique<CountingGpu>(),
              .fonts = std::make_unique<FixedFonts>(),
              .folders = {.user = path, .app = source_folder() / "content"}}),
      catcher_([this](const log::Entry& entry) {
          if (entry.kind == log::Kind::print) return;
          ++warnings_;
          last_warning_ = entry.text;
      }) {
    clock.hold();
    chance.seed(1);
}

TestEngine::~TestEngine() { EXPECT_EQ(warnings_, expected_warnings) << last_warning_; }

void TestEngine::frame(double ms) {
    clock.advance(ms);
    Engine::frame();
}

void TestEngine::advance(double ms) {
    for (; ms > 0; ms -= 16) frame(std::min(ms, 16.0));
}

}  // namespace kv
