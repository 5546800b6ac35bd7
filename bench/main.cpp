#include <benchmark/benchmark.h>

#include "engine/platform/heap.h"

int main(int count, char** arguments) {
    kv::set_up_heap();  // as in the game
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}
