#include "engine/base/fill.h"

#include <benchmark/benchmark.h>

namespace kv {
namespace {

void fill_three(benchmark::State& state) {
    const std::string name = "Хранитель Северных Врат";
    for (auto _ : state)
        benchmark::DoNotOptimize(fill("%s: получено %d (%.1f%%)", name, 12345, 7.5));
}
BENCHMARK(fill_three)->Name("fill/3 arguments (limit 500 ns)");

}  // namespace
}  // namespace kv
