/*
 * Compares look-ups in OrderedMap with those in std::unordered_map, by text and by number. The
 * four benchmarks share look_up and differ only in the map and in the function that makes a key
 * from an index. An iteration looks up all 10,000 keys.
 */
#include "engine/base/ordered_map.h"

#include <benchmark/benchmark.h>

#include <unordered_map>

namespace kv {
namespace {

// Looks 10,000 keys up, each once and in an order far from that of their coming.
template <class Map, class MakeKey>
void look_up(benchmark::State& state, Map map, MakeKey key) {
    constexpr int COUNT = 10'000;
    std::vector<decltype(key(0))> keys;
    for (int i = 0; i < COUNT; ++i) map[key(i)] = i;
    // 7919 shares no factor with 10,000, so each key comes up exactly once: 0, 7919, 5838 and so
    // on. The largest product, about 79 million, fits an int.
    for (int i = 0; i < COUNT; ++i) keys.push_back(key(i * 7919 % COUNT));
    for (auto _ : state)
        for (const auto& k : keys) benchmark::DoNotOptimize(map.find(k));
    state.SetItemsProcessed(state.iterations() * COUNT);
}

std::string name(int i) { return "name of entry " + std::to_string(i); }
int id(int i) { return 268'000'000 + i * 3; }

BENCHMARK_CAPTURE(look_up, by_text, OrderedMap<std::string, int>{}, name)
    ->Name("ordered_map/look-up by text (limit 2 x unordered_map)");
BENCHMARK_CAPTURE(look_up, by_text_std, std::unordered_map<std::string, int>{}, name)
    ->Name("unordered_map/look-up by text");
BENCHMARK_CAPTURE(look_up, by_id, OrderedMap<int, int>{}, id)
    ->Name("ordered_map/look-up by id (limit 2 x unordered_map)");
BENCHMARK_CAPTURE(look_up, by_id_std, std::unordered_map<int, int>{}, id)
    ->Name("unordered_map/look-up by id");

}  // namespace
}  // namespace kv
