/*
 * Runs the engine for tests with a held clock and a fixed seed, so that time passes only when a
 * test says so. Without `PICTURES` in the environment, a counting GPU and, as a rule, fixed fonts
 * take the place of the real ones; with it, frames are really drawn and can be saved. Warnings are
 * counted from the log and compared when the engine goes.
 */
#include "support/test_engine.h"

#include <SDL_video.h>
#include <gtest/gtest.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <thread>

#include "engine/files/image_codec.h"
#include "engine/render/counting_gpu.h"
#include "engine/render/font_set.h"
#include "engine/ui/default_theme.h"
#include "support/fixed_fonts.h"
#include "support/software_screen.h"

namespace kv {
namespace {

// All tests share one context, whose memory would run out.
struct TidyGpu final : GlesGpu {
    ~TidyGpu() override { begin_frame(); }  // deletes what was dropped
};

std::unique_ptr<Gpu> make_gpu() {
    if (!TestEngine::picture_folder()) return std::make_unique<CountingGpu>();
    static const auto window = open_off_screen({64, 64});
    // Remembered once, right after the window has opened and while its context is still current.
    // Later calls only make it current again.
    static SDL_Window* const drawn = SDL_GL_GetCurrentWindow();
    static const SDL_GLContext context = SDL_GL_GetCurrentContext();
    SDL_GL_MakeCurrent(drawn, context);  // the last test may have had a window of its own
    return std::make_unique<TidyGpu>();
}

std::unique_ptr<Glyphs> make_fonts() {
    if (!TestEngine::picture_folder() && !RealFonts::on) return std::make_unique<FixedFonts>();
    return std::make_unique<FontSet>(source_folder() / "content/fonts");
}

// By the variables that tools/pictures sets; with the icons and names of the sample world, if it is
// built.
void dress_for_pictures(TestEngine& engine) {
    fill_default_theme(*engine.ui.theme);
    Vec2 pixels = engine.window.pixels;
    if (const char* size = std::getenv("PICTURE_SIZE"))
        std::sscanf(size, "%fx%f", &pixels.x, &pixels.y);
    engine.resize(pixels);
    if (const char* scale = std::getenv("PICTURE_SCALE"))
        engine.ui.set_content_scale(std::strtof(scale, nullptr));
    if (const char* language = std::getenv("PICTURE_LANGUAGE"))
        engine.process.answers.language = language;
    const auto world = source_folder() / "build/dev/world";
    if (std::filesystem::exists(world)) engine.files.mount(world.string());
}

}  // namespace

const char* TestEngine::picture_folder() { return std::getenv("PICTURES"); }

// The GPU and fonts are made before the engine exists, so their makers can ask only static things
// such as `picture_folder`.
TestEngine::TestEngine()
    : Engine({.environment = {},
              .process = std::make_unique<TestProcess>(),
              .window = std::make_unique<TestWindow>(),
              .gpu = make_gpu(),
              .fonts = make_fonts(),
              .folders = {.user = path, .app = source_folder() / "content"}}),
      catcher_([this](const log::Entry& entry) {
          if (entry.kind == log::Kind::print) return;
          ++warnings_;
          last_warning_ = entry.text;
      }) {
    if (picture_folder()) dress_for_pictures(*this);
    clock.hold();
    chance.seed(1);
}

TestEngine::~TestEngine() {
    if (expected_warnings == ANY) return;
    EXPECT_EQ(warnings_, expected_warnings) << last_warning_;
}

void TestEngine::picture(const std::string& name) {
    if (!picture_folder()) return;
    // Frames of 0 ms leave the clock where it is, while the pauses give other threads at least 100
    // ms of real time.
    for (int i = 0; i < 20; ++i) {  // what workers still load
        frame(0);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    const auto path = std::filesystem::absolute(picture_folder()) / (name + ".png");
    std::filesystem::create_directories(path.parent_path());
    EXPECT_TRUE(save_png(files, path.string(), graphics.shot(), 1)) << path;
}

void TestEngine::resize(Vec2 pixels) {
    window.pixels = pixels;
    ui.set_pixels(pixels);
}

void TestEngine::frame(double ms) {
    constexpr double LONGEST = 1000;  // that a frame counts
    // Longer times are split, so that none is lost to the limit: 2500 ms become frames of 1000,
    // 1000 and 500.
    for (; ms > LONGEST; ms -= LONGEST) frame(LONGEST);
    clock.advance(ms);
    Engine::frame();
}

// Passes the whole time in a single frame, however long, where `frame` would split it.
void TestEngine::away(double ms) {
    clock.advance(ms);
    Engine::frame();
}

void TestEngine::advance(double ms) {
    // 40 ms become frames of 16, 16 and 8. For 0 no frame is drawn, while `frame(0)` draws one.
    for (; ms > 0; ms -= 16) frame(std::min(ms, 16.0));
}

}  // namespace kv
