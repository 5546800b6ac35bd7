/*
 * Finds the longest frame, in processor time of the main thread, while nine map squares stream in.
 * The squares are first written to a test folder; each round then builds a fresh world with
 * graphics, camera and grass, queues the squares and runs frames until the queue is empty. Land
 * joins the folder and the engine with the game's own parts.
 */
#include <benchmark/benchmark.h>

#include <ctime>

#include "core/core.h"
#include "engine/engine.h"
#include "engine/render/counting_gpu.h"
#include "engine/scene/camera.h"
#include "kit/kit.h"
#include "scenery/gfx.h"
#include "scenery/grass.h"
#include "support/fixed_fonts.h"
#include "support/sample_square.h"
#include "support/test_folder.h"
#include "support/test_platform.h"

namespace kv {
namespace {

// In real time, since what is measured has a budget of its own.
struct Land : TestFolder, Engine {
    // TestFolder comes first among the bases, so its path is ready when the Engine is given its
    // folders.
    Land()
        : Engine({.environment = {},
                  .process = std::make_unique<TestProcess>(),
                  .window = std::make_unique<TestWindow>(),
                  .gpu = std::make_unique<CountingGpu>(),
                  .fonts = std::make_unique<FixedFonts>(),
                  .folders = {.user = path, .app = source_folder() / "content"}}) {}
    // A destructor body runs before the members go, so kit and core still exist during leave().
    ~Land() { leave(); }

    Core core{*this};
    Kit kit{core, *this};
};

// Of this thread: others may have the processor meanwhile.
double busy_ms() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1000 + static_cast<double>(now.tv_nsec) / 1e6;
}

void stream(benchmark::State& state) {
    Land land;
    WorldFiles files(land.files);
    std::vector<Square> squares;
    for (int i = 0; i < 9; ++i) squares.push_back({20 + i % 3, 18 + i / 3});
    for (const Square square : squares) write_sample_square(files, square);

    double longest = 0;
    for (auto _ : state) {
        auto& world = land.tree.root().make<World3D>();
        auto& gfx = world.make<Gfx>(world);
        auto& camera = world.make<Camera>();
        camera.set_position({490, 30, 490});
        camera.make_current();
        world.make<Grass>(world, gfx);
        for (const Square square : squares) gfx.load_square(square.name(), world.make<Node3D>());
        while (gfx.queue_size() > 0) {
            const double start = busy_ms();
            land.frame();
            // Kept over all frames of all rounds, so one slow frame decides the result. Work on
            // other threads is not in it.
            longest = std::max(longest, busy_ms() - start);
        }
        world.free_now();
    }
    state.counters["longest frame, ms"] = longest;
}
BENCHMARK(stream)
    ->Name("scenery/nine squares stream in (limit 8 ms of a frame)")
    ->Iterations(3)
    ->UseRealTime();

}  // namespace
}  // namespace kv
