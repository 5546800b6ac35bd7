/*
 * Times parsing of about 10 MB of JSON into a Value, and by simdjson alone as a measure of what
 * the building of Values adds. Both read the same text from table(), made at its first call and
 * kept, so only that call pays for it.
 */
#include "engine/base/json.h"

#include <benchmark/benchmark.h>
#include <simdjson.h>

namespace kv {
namespace {

// 10 MB like a table of items.
const std::string& table() {
    static const std::string text = [] {
        Value::Map items;
        std::size_t size = 0;
        for (int id = 1; size < 10'000'000; ++id) {
            items.set(std::to_string(id), Value::Map{{"name", "Меч Северного Ветра"},
                                                     {"add_name", ""},
                                                     {"icon", "weapon_sword_" + std::to_string(id)},
                                                     {"price", id * 1000},
                                                     {"weight", id * 0.25},
                                                     {"trade", true},
                                                     {"stats", Value::List{id, 12, 40.5, -1}}});
            // An entry is reckoned at 190 bytes rather than measured. The loop ends after 52,632
            // entries, when the sum reaches 10,000,080.
            size += 190;
        }
        return to_text(std::move(items), Notation::json);
    }();
    return text;
}

void into_value(benchmark::State& state) {
    const std::string& text = table();
    for (auto _ : state) benchmark::DoNotOptimize(parse_json(text, "bench"));
    // Uses the real length of the text, so bytes_per_second does not depend on the estimate in
    // table().
    state.SetBytesProcessed(state.iterations() * text.size());
}
BENCHMARK(into_value)->Name("json/10 MB into a Value (limit 150 ms)");

void simdjson_alone(benchmark::State& state) {
    const std::string& text = table();
    for (auto _ : state) {
        // A new parser each time, so the memory it sets up belongs to the figure.
        simdjson::dom::parser parser;
        benchmark::DoNotOptimize(parser.parse(text).error());
    }
    state.SetBytesProcessed(state.iterations() * text.size());
}
BENCHMARK(simdjson_alone)->Name("json/10 MB by simdjson alone");

}  // namespace
}  // namespace kv
