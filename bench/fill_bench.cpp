/*
 * Times filling a format with a text, a whole number and a fraction, and reports the allocations
 * of one call, averaged over the iterations.
 */
#include "engine/base/fill.h"

#include <benchmark/benchmark.h>

#include "support/allocations.h"

namespace kv {
namespace {

void fill_three(benchmark::State& state) {
    const std::string name = "Хранитель Северных Врат";
    // name has its memory by now, so it is not counted.
    const auto before = allocations();
    for (auto _ : state)
        benchmark::DoNotOptimize(fill("%s: получено %d (%.1f%%)", name, 12345, 7.5));
    state.counters["allocations (limit 1)"] =
        static_cast<double>(allocations() - before) / state.iterations();
}
BENCHMARK(fill_three)->Name("fill/3 arguments (limit 500 ns)");

}  // namespace
}  // namespace kv
