/*
 * Times measuring, fitting, wrapping and placing of text with the real fonts. Benchmarks of warm
 * work share the one set from fonts(); those that measure a start build a set of their own in each
 * round, and its loading is timed too. new_word supplies text that has not been measured before.
 */
#include <benchmark/benchmark.h>

#include <random>

#include "engine/render/font_set.h"
#include "engine/render/runs.h"
#include "support/test_folder.h"

namespace kv {
namespace {

FontSet& fonts() {
    static FontSet fonts(source_folder() / "content/fonts");
    return fonts;
}

// The generator starts from its default seed, so each run of the program gets the same words. With
// 26 letters in 8 places, a repeat is very unlikely.
std::string new_word() {
    static std::mt19937 random;
    std::string word(8, ' ');
    for (char& letter : word) letter = static_cast<char>('a' + random() % 26);
    return word;
}

void width_of_a_known_word(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(fonts().width("Корвейна", 16));
}
BENCHMARK(width_of_a_known_word)->Name("text/width of a known word (limit 0.2 us)");

void width_of_a_new_word(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(fonts().width(new_word(), 16));
}
BENCHMARK(width_of_a_new_word)->Name("text/width of a new word of 8 letters (limit 5 us)");

void fit_a_long_word(benchmark::State& state) {
    std::string word;
    while (word.size() < 100'000) word += new_word();
    for (auto _ : state) {
        // A new set each round, so that no widths are left from the round before. The limit of 1e9
        // is far beyond the text, so fit has to go through all of it.
        FontSet cold(source_folder() / "content/fonts");
        benchmark::DoNotOptimize(cold.fit(word, 16, 1e9f));
    }
}
BENCHMARK(fit_a_long_word)->Name("text/fit on 100000 letters (limit 40 ms)");

void wrap_a_long_word(benchmark::State& state) {
    std::string word;
    while (word.size() < 100'000) word += new_word();
    // The word has no spaces, so lines of 400 can only be made by breaking inside it.
    for (auto _ : state) benchmark::DoNotOptimize(fonts().wrap(word, 16, 400));
}
BENCHMARK(wrap_a_long_word)->Name("text/wrap 100000 letters");

void place_outlined_texts(benchmark::State& state) {
    std::vector<Glyph> letters;
    for (auto _ : state) {
        for (int i = 0; i < 300; ++i) {
            letters.clear();
            // Each text is placed twice into the same list, first with the outline and then
            // without. The start moves by 0.3 from text to text, so the fraction of a pixel
            // varies.
            for (const float outline : {4.0f, 0.0f})
                fonts().place({i * 0.3f, 0}, "Seraph Эльф", 17, Face::regular, outline, letters);
        }
    }
}
BENCHMARK(place_outlined_texts)->Name("text/place 300 outlined texts");

void first_letters(benchmark::State& state) {
    std::vector<Glyph> letters;
    for (auto _ : state) {
        FontSet cold(source_folder() / "content/fonts");
        cold.place({0, 0}, "АБВГДЕЖЗИКЛМНОПРСТУФХЦЧШЩЫЭЮЯабвгдежзиклмнопрстуфхцчшщыэюя", 18,
                   Face::regular, 3, letters);
    }
}
BENCHMARK(first_letters)->Name("text/start, then draw an outlined alphabet");

void append_and_wrap(benchmark::State& state) {
    Paragraphs chat;
    for (int i = 0; i < 400; ++i) {
        const TextRun line[]{{.text = new_word(), .link = "pl:1"},
                             {.text = ": кто идёт в Собор Серебряного Щита? Нужен целитель и два "
                                      "лучника, выходим через десять минут"}};
        chat.append(line);
    }
    float width = 500;
    // The width alternates, 400 in the first round, then 500, then 400, so no wrap can reuse the
    // lines of the one before.
    for (auto _ : state) chat.wrap(fonts(), width = 900 - width);
}
BENCHMARK(append_and_wrap)->Name("text/wrap 400 paragraphs at a new width");

}  // namespace
}  // namespace kv
