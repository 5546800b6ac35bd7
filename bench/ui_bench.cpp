/*
 * Times the user interface: an unchanged HUD, small changes to it, long lists, chat, particles,
 * hit tests and the start of a window. Most benchmarks build their controls and run a frame first,
 * so that the first layout is not measured. Counters are read as differences from that point.
 * Where a round builds something, it is removed again with the clock stopped.
 */
#include <benchmark/benchmark.h>

#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "engine/ui/particles.h"
#include "engine/ui/picture.h"
#include "engine/ui/rich_text.h"
#include "engine/ui/scroll_area.h"
#include "support/allocations.h"
#include "support/fixed_fonts.h"
#include "support/test_ui.h"

namespace kv {
namespace {

// 600 controls, 150 of them texts.
struct Hud {
    // Declared first, since screen is opened in it. Each of the 150 cells is a Panel, a Row, a
    // Label and a Button, which makes the 600 controls.
    TestUi ui;
    Control& screen = ui.open<Control>();
    std::vector<Label*> labels;

    Hud() {
        const auto box = flat_box({.fill = BLACK, .border = WHITE, .border_width = 1}, 4);
        for (int i = 0; i < 150; ++i) {
            auto& cell = screen.make<Panel>(box);
            // Fifteen cells to a row: cell 70 is in column 10 of row 4, at 800, 240.
            cell.set_position(Vec2(i % 15 * 80, i / 15 * 60));
            auto& row = cell.make<Row>(4.0f);
            labels.push_back(&row.make<Label>("100 / 100"));
            row.make<Button>().set_min_size(Vec2(16));
        }
        ui.frame();
    }
    int measured() { return static_cast<FixedFonts&>(*ui.fonts).measured; }
};

void still_frame(benchmark::State& state) {
    Hud hud;
    // Both are running totals that already hold the work of building the HUD, so the start values
    // are subtracted at the end.
    const auto layouts = hud.ui.ui.work().layouts;
    const auto measured = hud.measured();
    std::int64_t allocated = 0, uploaded = 0;
    for (auto _ : state) {
        const auto before = allocations();
        hud.ui.frame();
        // Allocations and uploads are summed over the rounds, so one bad frame keeps them from
        // being 0. The draw calls are read once, after the last frame.
        allocated += allocations() - before;
        uploaded += hud.ui.gpu->counts().uploaded_bytes;
    }
    state.counters["layouts"] = hud.ui.ui.work().layouts - layouts;
    state.counters["shapings"] = hud.measured() - measured;
    state.counters["allocations"] = static_cast<double>(allocated);
    state.counters["uploads"] = static_cast<double>(uploaded);
    state.counters["draw calls"] = static_cast<double>(hud.ui.gpu->counts().draws);
}
BENCHMARK(still_frame)->Name("ui/unchanged HUD of 600 controls (limit 15 draw calls, else 0)");

void change_label(benchmark::State& state) {
    Hud hud;
    const auto layouts = hud.ui.ui.work().layouts;
    std::int64_t uploaded = 0;
    for (bool other = false; auto _ : state) {
        // The text flips every round, beginning with one that differs from the HUD's own, so there
        // is always a change to draw. Both texts have nine characters.
        hud.labels[70]->set_text((other = !other) ? "099 / 100" : "100 / 100");
        hud.ui.frame();
        // Keeps the largest frame, because the limit holds for one frame and a sum would grow with
        // the rounds.
        uploaded = std::max(uploaded, hud.ui.gpu->counts().uploaded_bytes);
    }
    state.counters["layouts"] = hud.ui.ui.work().layouts - layouts;
    state.counters["uploaded"] = static_cast<double>(uploaded);
}
BENCHMARK(change_label)->Name("ui/one text of equal width (limit 0 layouts, 16 KB uploaded)");

void move_labels(benchmark::State& state) {
    Hud hud;
    for (float x = 0; auto _ : state) {
        x += 0.5f;
        // Two steps up from a label, past its Row, is the Panel of the cell. Moving that carries
        // the label along without touching the layout inside.
        for (int i = 0; i < 100; ++i)
            hud.labels[i]->parent_control()->parent_control()->set_position({x, i});
        hud.ui.frame();
    }
}
BENCHMARK(move_labels)->Name("ui/100 labels over the world move (limit 0.3 ms)");

// Button, Row, Picture and two Labels are the five controls of a row, 5,000 in all. Shared by the
// benchmarks of building and scrolling.
void fill_rows(Column& column) {
    for (int i = 0; i < 1000; ++i) {
        auto& row = column.make<Button>().make<Row>();
        row.make<Picture>(nullptr, Vec2(40));
        expand(row.make<Label>("Name of a thing"));
        row.make<Label>("12 000");
    }
}

void build_list(benchmark::State& state) {
    TestUi ui;
    auto& area = ui.open<ScrollArea>();
    area.set_size({400, 600});
    auto& column = area.make<Column>();
    for (auto _ : state) {
        fill_rows(column);
        ui.ui.lay_out();
        state.PauseTiming();
        // Empties the column for the next round. The frame after it finishes the removal while the
        // clock stands, so that its cost does not fall on the next build.
        column.free_children();
        ui.frame();
        state.ResumeTiming();
    }
}
BENCHMARK(build_list)->Name("ui/build and lay out 1000 rows of 5 controls (limit 25 ms)");

void scroll_list(benchmark::State& state) {
    TestUi ui;
    auto& area = ui.open<ScrollArea>();
    area.set_size({400, 600});
    fill_rows(area.make<Column>());
    ui.frame();
    const auto layouts = ui.ui.work().layouts;
    for (float way = 7; auto _ : state) {
        // A false result is taken as the end of the list and turns the direction, so the scrolling
        // goes on, up and down, for any number of rounds.
        if (!area.scroll_by({0, way})) way = -way;
        ui.frame();
    }
    state.counters["layouts"] = ui.ui.work().layouts - layouts;
}
BENCHMARK(scroll_list)->Name("ui/scroll 1000 rows (limit 0 layouts)");

void append_line(benchmark::State& state) {
    TestUi ui;
    auto& area = ui.open<ScrollArea>();
    area.set_size({500, 300});
    area.follows_end = true;
    auto& chat = area.make<RichText>();
    const auto say = [&] {
        const TextRun line[]{{.text = "Ждана", .link = "pl:1"},
                             {.text = ": кто идёт к северной башне? Нас трое, нужен ещё щит."}};
        chat.append(line);
    };
    for (int i = 0; i < 400; ++i) say();
    ui.frame();
    const auto& fonts = static_cast<FixedFonts&>(*ui.fonts);
    const int before = fonts.measured;
    for (auto _ : state) {
        say();
        // One line goes for each that comes, so there are 400 paragraphs at the end of every round
        // and the cost does not drift.
        chat.remove_first(1);
        ui.frame();
    }
    state.counters["measured"] =
        benchmark::Counter(fonts.measured - before, benchmark::Counter::kAvgIterations);
}
BENCHMARK(append_line)
    ->Name("ui/one more line below 400 paragraphs (limit: measures that line only)");

void step_particles(benchmark::State& state) {
    TestUi ui;
    auto& particles = ui.open<Particles>(Particles::Form{.source = {{0, 0}, {1280, 720}},
                                                         .rate = 2000,
                                                         .life = {4, 6},
                                                         .size = {4, 8},
                                                         .velocity = {{-10, -100}, {10, -50}}});
    // A rate of 2,000 and a mean life of 5 settle at about 10,000 particles. Ten seconds are
    // longer than the longest life of 6, so the number is steady before timing starts.
    particles.prerun(10);
    for (auto _ : state) particles.update(0.016);
    state.counters["particles"] = static_cast<double>(particles.count());
}
BENCHMARK(step_particles)->Name("ui/step 10,000 particles (limit 1 ms)");

void place_by_hand(benchmark::State& state) {
    TestUi ui;
    for (auto _ : state) {
        auto& page = ui.tree.root().make<Control>();
        for (int i = 0; i < 5000; ++i) {
            auto& control = page.make<Label>("word");
            // The page is a plain Control, so positions come from here: 80 to a row, the last
            // label at column 39 of row 62, or 585, 682.
            control.set_position({i % 80 * 15, i / 80 * 11});
        }
        ui.ui.lay_out();
        state.PauseTiming();
        page.free_now();
        state.ResumeTiming();
    }
}
BENCHMARK(place_by_hand)->Name("ui/5000 controls placed by hand (limit 5 ms)");

void find_under_pointer(benchmark::State& state) {
    TestUi ui;
    auto& page = ui.open<Control>();
    for (int i = 0; i < 3000; ++i) {
        auto& button = page.make<Button>();
        button.set_position({i % 60 * 20, i / 60 * 14});
        button.set_size({18, 12});
    }
    ui.frame();
    // The point lies in the first button made, which covers 0 to 18 by 0 to 12. The next ones
    // begin at x = 20 or y = 14.
    for (auto _ : state) benchmark::DoNotOptimize(ui.ui.hit({3, 3}));
}
BENCHMARK(find_under_pointer)->Name("ui/find one of 3000 controls (limit 30 us)");

void start_window(benchmark::State& state) {
    for (auto _ : state) {
        // Built inside the loop, so starting and closing the test engine are part of the time.
        TestUi ui;
        auto& column = ui.open<Panel>().make<Column>();
        for (int i = 0; i < 20; ++i) column.make<Button>("Row");
        for (int i = 0; i < 10; ++i) ui.frame();
    }
}
BENCHMARK(start_window)->Name("ui/test engine, one window, 10 frames (limit 5 ms)")->UseRealTime();

}  // namespace
}  // namespace kv
