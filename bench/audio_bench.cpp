/*
 * Times mixing and decoding on generated noise, so no sound files are needed. mix_voices drives
 * AudioOutput by hand, one mixer block an iteration, while 34 looping players share one Sound.
 * decode_ogg encodes its input before the loop, so only decoding is measured.
 */
#include <benchmark/benchmark.h>

#include <list>

#include "engine/audio/output.h"
#include "sampleworld/ogg_writer.h"
#include "support/allocations.h"

namespace kv {
namespace {

Pcm noise(int channels, double seconds) {
    Pcm pcm{44'100, channels, {}};
    std::uint32_t seed = 1;
    for (int i = 0; i < channels * 44'100 * seconds; ++i) {
        // The seed wraps at 32 bits. Its upper 24 bits over 2^24, less 0.5, give samples from -0.5
        // up to just under 0.5, the same ones on each run.
        seed = seed * 1'664'525 + 1'013'904'223;
        pcm.samples.push_back(static_cast<float>(seed >> 8) / (1 << 24) - 0.5f);
    }
    return pcm;
}

void mix_voices(benchmark::State& state) {
    Clock clock;
    Schedule schedule(clock);
    AudioOutput output(schedule);
    output.listener = Listener{};
    const auto sound = std::make_shared<Sound>(noise(2, 3));
    std::list<Player> players;
    for (int i = 0; i < 34; ++i) {
        const bool placed = i < 26;
        Player& player = players.emplace_back(output, placed ? Hearing{0.7f, 3, 22} : Hearing{});
        player.set_place({i - 13, 0, 5});
        player.set_pitch(0.9 + 0.01 * i);
        player.play(sound, Loop::yes);
    }
    const double block = static_cast<double>(Mixer::BLOCK) / Mixer::RATE;
    // One block goes through before the count starts, so what only the first one allocates stays
    // out of the total.
    output.update(block);
    const auto before = allocations();
    for (auto _ : state) output.update(block);
    state.counters["allocations"] = static_cast<double>(allocations() - before);
}
BENCHMARK(mix_voices)->Name("audio/mix 34 voices, 1024 frames (limit 0.3 ms, 0 allocations)");

void decode_ogg(benchmark::State& state) {
    const Bytes file = encode_ogg(noise(2, 10));
    for (auto _ : state) benchmark::DoNotOptimize(decode(file));
}
BENCHMARK(decode_ogg)->Name("audio/decode 10 s of stereo (limit 200 ms)");

}  // namespace
}  // namespace kv
