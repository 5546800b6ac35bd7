/*
 * Times one search for two words over 20,000 item names, which are written as JSON into the test
 * client's files and prepared frame by frame before timing starts.
 */
#include <benchmark/benchmark.h>

#include "auction/item_search.h"
#include "engine/base/value.h"
#include "support/test_client.h"
#include "support/world_files.h"

namespace kv {
namespace {

void search_names(benchmark::State& state) {
    TestClient client;
    Value::Map items;
    constexpr const char* WORDS[]{"Лук", "Клинок", "ветра", "маяка", "янтаря", "колокола"};
    // The query below fits names where i % 8 is 2: i = 10 gives WORDS[0] and WORDS[2 + 5 % 4] =
    // WORDS[3]. That makes 2500 of the 20,000.
    for (int i = 1; i <= 20'000; ++i)
        items.set(std::to_string(i),
                  Value::Map{{"name", std::string(WORDS[i % 2]) + " " + WORDS[2 + i / 2 % 4] + " " +
                                          std::to_string(i)}});
    WorldFiles(client.tree.service<Files>())
        .write("data/items.json", to_text(Value(std::move(items)), Notation::json));
    auto& search = client.tree.root().make<ItemSearch>();
    while (!search.prepare()) client.frame();
    for (auto _ : state) benchmark::DoNotOptimize(search.find("лук маяка"));
}
BENCHMARK(search_names)->Name("auction/two words among 20,000 names (limit 5 ms)");

}  // namespace
}  // namespace kv
