/*
 * Times look-ups in a table of skills, cold and warm, and weighs a packed table against its source
 * text. The benchmarks share one World, built on first use, whose client reads the skill files
 * written by its constructor.
 */
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "core/game_data.h"
#include "core/i18n.h"
#include "sampleworld/tables.h"
#include "support/test_client.h"
#include "support/world_files.h"

namespace kv {
namespace {

// The skills of the sample world.
struct World {
    TestClient client;
    WorldFiles files{client.files};
    const std::string text = to_text(sample::skills(sample::Tongue::russian), Notation::json);

    World() {
        for (const char* path : {"data/skills.json", "data/en/skills.json"})
            files.write(path, text);  // or both languages would share a table, and keep it
    }
    GameData& data() { return client.core.data; }
    // Leaving the language and coming back drops the table, so the next look-up has to load it
    // again. This relies on each language having a file of its own.
    void forget() {
        client.core.i18n.set_language("en");
        client.core.i18n.set_language("ru");
    }
};

World& world() {
    static World world;
    return world;
}

void first_look_up(benchmark::State& state) {
    for (auto _ : state) {
        benchmark::DoNotOptimize(world().data().skill(250, 20));
        state.PauseTiming();
        world().forget();
        state.ResumeTiming();
    }
}
BENCHMARK(first_look_up)->Name("tables/first look-up among 30,000 records (limit 50 ms)");

void warm_look_ups(benchmark::State& state) {
    // Goes round the ids 1 to 500, so each is asked for 2,000 times in a round.
    for (auto _ : state)
        for (int i = 0; i < 1'000'000; ++i)
            benchmark::DoNotOptimize(world().data().skill(i % 500 + 1, 7));
}
BENCHMARK(warm_look_ups)->Name("tables/a million look-ups of 500 records (limit 1000 ms)");

// Bytes in memory for each byte of the file.
void memory(benchmark::State& state) {
    const auto& text = world().text;
    double ratio = 0;
    for (auto _ : state) {
        // Large blocks are mapped outside the heap and appear only in hblkhd, so both figures are
        // needed. The second reading must come while the table is alive.
        const auto bytes = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
        const auto before = bytes();
        const PackedTable table(text, "bench");
        ratio = static_cast<double>(bytes() - before) / static_cast<double>(text.size());
    }
    state.counters["ratio"] = ratio;
}
BENCHMARK(memory)->Name("tables/memory of a table to its file (limit 1.3)")->Iterations(1);

}  // namespace
}  // namespace kv
