/*
 * Measures what the canvas costs when nothing changes, when places change, when an item is
 * recorded anew and when pixels are read back. Hud records its items once, in its constructor, and
 * frame() then only places those recordings, so the cases differ in what they do around that call.
 * The first three run on a CountingGpu, the last two on a SoftwareScreen.
 */
#include <benchmark/benchmark.h>

#include <deque>
#include <filesystem>

#include "engine/render/canvas_renderer.h"
#include "engine/render/counting_gpu.h"
#include "support/fixed_fonts.h"
#include "support/software_screen.h"

namespace kv {
namespace {

const Vec2 SIZE{1280, 720};

// 600 controls in 20 columns with 150 texts over two large panels.
struct Hud {
    explicit Hud(Gpu& card) : gpu(card) {
        for (int i = 0; i < 30; ++i) icons.push_back(Texture::make(Image(48, 48, WHITE)));
        add({0, 0}, [](Canvas& canvas) {
            const BoxShape panel{.fill = {0.1f, 0.1f, 0.15f, 0.8f},
                                 .border = WHITE,
                                 .border_width = 1,
                                 .radius = {8, 8, 8, 8},
                                 .shadow = BLACK,
                                 .shadow_size = 12};
            canvas.box({{20, 20}, {500, 680}}, panel);
            canvas.box({{760, 20}, {500, 680}}, panel);
        });
        // The grid fills SIZE exactly: 20 columns of 64 make 1280 and 30 rows of 24 make 720. The
        // last control, 599, lies at (1216, 696).
        for (int i = 0; i < 600; ++i)
            add(Vec2(i % 20 * 64, i / 20 * 24), [&](Canvas& canvas) {
                canvas.box({{0, 0}, {60, 20}}, {.fill = {0.2f, 0.2f, 0.3f, 1},
                                                .border = WHITE,
                                                .border_width = 1,
                                                .radius = {4, 4, 4, 4}});
                if (i % 4 == 0) canvas.text({2, 16}, "text of twenty", {.size = 14, .outline = 1});
                // Controls 1, 5, 9 and so on carry an icon, 150 of them. i % 30 is odd for these,
                // so they use 15 of the 30 textures.
                if (i % 4 == 1) canvas.texture(icons[i % icons.size()], {{0, 0}, {20, 20}});
            });
    }
    template <class Draw>
    void add(Vec2 at, Draw draw) {
        // draw runs at once and is not kept, so callers may capture i by reference. An item and
        // its place are appended together, because frame() pairs them by index.
        draw(renderer.record(items.emplace_back()));
        places.push_back(Transform2::moved(at));
    }
    void frame() {
        gpu.begin_frame();
        renderer.begin(SIZE, SIZE);
        for (std::size_t i = 0; i < items.size(); ++i)
            renderer.place(items[i], {places[i], WHITE, {{0, 0}, SIZE}});
        renderer.end();
    }

    // Members are built in the order they are declared, and each takes only those above it. The
    // renderer needs the textures, programs and fonts, so it must stay below them.
    Gpu& gpu;
    Clock clock;
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "korvane-bench";
    Files files{{folder, folder}};
    Workers workers{1};
    Textures textures{gpu, clock};
    Programs programs{gpu, files, workers};
    FixedFonts fonts;
    CanvasRenderer renderer{gpu, textures, programs, fonts};
    std::vector<TexturePtr> icons;
    std::deque<CanvasItem> items;
    std::vector<Transform2> places;
};

void place_hud(benchmark::State& state) {
    CountingGpu gpu;
    Hud hud(gpu);
    for (auto _ : state) hud.frame();
}
BENCHMARK(place_hud)->Name("canvas/unchanged HUD of 600 controls, without the card");

void move_labels(benchmark::State& state) {
    CountingGpu gpu;
    Hud hud(gpu);
    for (auto _ : state) {
        for (int i = 0; i < 100; ++i) hud.places[i * 4].origin.y += 1;
        hud.frame();
    }
}
BENCHMARK(move_labels)->Name("canvas/100 labels move (limit 0.3 ms)");

void record_map(benchmark::State& state) {
    CountingGpu gpu;
    Hud hud(gpu);
    CanvasItem map;
    for (auto _ : state) {
        Canvas& canvas = hud.renderer.record(map);
        // y starts again after 700: disc 999 lies at (999, 299), still inside the 1280 x 720
        // picture.
        for (int i = 0; i < 1000; ++i) canvas.disc({i, i % 700}, 4, WHITE);
        for (int i = 0; i < 300; ++i) canvas.text({i, i}, "Settlement", {.size = 12, .outline = 2});
        hud.frame();
    }
}
BENCHMARK(record_map)->Name("canvas/map of 1000 discs and 300 texts (limit 2 ms)");

void draw_hud(benchmark::State& state) {
    SoftwareScreen screen;
    Hud hud(screen.gpu);
    const auto picture = screen.gpu.make_texture({.size = SIZE});
    const auto target = screen.gpu.make_target(&picture, nullptr);
    for (auto _ : state) {
        screen.gpu.begin_pass(target, BLACK);
        hud.frame();
        // Reading within the loop puts the finished picture into the measured time. UseRealTime
        // below goes by the wall clock, so work done on other threads counts as well.
        screen.gpu.read(target);
    }
}
BENCHMARK(draw_hud)->Name("canvas/HUD on software GL (limit 30 ms)")->UseRealTime();

void read_picture(benchmark::State& state) {
    SoftwareScreen screen;
    const auto picture = screen.gpu.make_texture({.size = SIZE});
    const auto target = screen.gpu.make_target(&picture, nullptr);
    screen.gpu.begin_pass(target, BLACK);
    for (auto _ : state) screen.gpu.read(target);
}
BENCHMARK(read_picture)->Name("canvas/read a picture back (limit 5 ms)");

}  // namespace
}  // namespace kv
