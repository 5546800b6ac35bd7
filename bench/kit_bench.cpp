#include <benchmark/benchmark.h>

#include "engine/ui/label.h"
#include "kit/hud_element.h"
#include "kit/settings_window.h"
#include "support/allocations.h"
#include "support/test_client.h"

namespace kv {
namespace {

// The settings of the HUD have 32 rows.
void open_largest_window(benchmark::State& state) {
    TestClient client;
    auto& window = client.open<SettingsWindow>();
    for (auto _ : state) {
        window.open(SettingsWindow::HUD);
        client.frame();
    }
}
BENCHMARK(open_largest_window)->Name("kit/the largest window opens (limit 16 ms)");

// The player has arranged it for the left hand, so that no element lies where its module has put
// it: 600 controls, 150 of them marked.
void still_hud(benchmark::State& state) {
    TestClient client;
    client.kit.settings.set_value("lefty", true);
    auto& screen = client.open<Control>();
    for (int i = 0; i < 150; ++i) {
        auto& cell = screen.make<Panel>();
        cell.set_position(Vec2(i % 15 * 80, i / 15 * 60));
        mark_hud(cell, {.id = "cell" + std::to_string(i), .mirror = true});
        auto& row = cell.make<Row>(4.0f);
        row.make<Label>("100 / 100");
        row.make<Button>().set_min_size(Vec2(16));
    }
    client.advance(2000);
    std::int64_t allocated = 0;
    for (auto _ : state) {
        const auto before = allocations();
        client.frame();
        allocated += allocations() - before;
    }
    state.counters["allocations"] = static_cast<double>(allocated) / state.iterations();
}
BENCHMARK(still_hud)->Name("kit/a frame of the whole HUD, arranged (limit 0.5 ms)");

}  // namespace
}  // namespace kv
