/*
 * Times parsing and writing of the same generated settings; each benchmark makes its input before
 * its loop.
 */
#include "engine/files/config_file.h"

#include <benchmark/benchmark.h>

namespace kv {
namespace {

ConfigFile settings() {
    ConfigFile file;
    // Spreads the keys over 20 sections of 100. Key 43 goes to the section ending in 3 and is a
    // list; key 44 is the number 4.4.
    for (int i = 0; i < 2000; ++i)
        file.set("char_Имя" + std::to_string(i % 20), "key_" + std::to_string(i),
                 i % 2 ? Value(Value::List{i, 0.5, "текст"}) : Value(i * 0.1));
    return file;
}

void read(benchmark::State& state) {
    const std::string text = settings().text();
    ConfigFile file;
    for (auto _ : state) benchmark::DoNotOptimize(file.parse(text));
}
BENCHMARK(read)->Name("config_file/2000 keys read (limit 5 ms)");

void write(benchmark::State& state) {
    const ConfigFile file = settings();
    for (auto _ : state) benchmark::DoNotOptimize(file.text());
}
BENCHMARK(write)->Name("config_file/2000 keys written (limit 5 ms)");

}  // namespace
}  // namespace kv
