/*
 * Times building and destroying a TestEngine by the wall clock, since both happen inside the loop
 * body.
 */
#include <benchmark/benchmark.h>

#include "support/test_engine.h"

namespace kv {
namespace {

void start_test_engine(benchmark::State& state) {
    for (auto _ : state) {
        TestEngine engine;
        benchmark::DoNotOptimize(engine);
    }
}
BENCHMARK(start_test_engine)->Name("engine/start and end for a test (limit 2 ms)")->UseRealTime();

}  // namespace
}  // namespace kv
