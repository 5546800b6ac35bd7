#include "sampleworld/rain.h"

#include <algorithm>

#include "sampleworld/ogg_writer.h"
#include "sampleworld/output.h"
#include "sampleworld/synth.h"

namespace kv::sample {
namespace {

constexpr int RATE = 32'000, SECONDS = 6;

// On leaves or stone: a short ring that fades away.
void add_drop(Tape& rain, Dice& dice) {
    const auto share = [&] { return (dice() + 1) / 2; };
    const auto start = static_cast<std::int64_t>(share() * static_cast<float>(rain.frames()));
    const float pitch = 900 + 4200 * share(), side = share(), loudness = 0.05f * share() * share();
    for (int i = 0; i < RATE / 60; ++i) {
        const float time = static_cast<float>(i) / RATE;
        const float value = loudness * std::exp(-time * 420) * std::sin(time * pitch * TURN);
        rain.at(start + i, 0) += value * (1 - side);
        rain.at(start + i, 1) += value * side;
    }
}

// Far away it is noise without its lowest and highest tones. The filter runs round twice, so that
// it ends as it begins.
void add_distance(Tape& rain, int side) {
    std::vector<float> source(static_cast<std::size_t>(rain.frames()));
    std::ranges::generate(source, Dice(static_cast<unsigned>(side) + 5));
    float soft = 0, low = 0;
    for (int round = 0; round < 2; ++round)
        for (std::int64_t i = 0; i < rain.frames(); ++i) {
            soft += (source[static_cast<std::size_t>(i)] - soft) * 0.45f;
            low += (soft - low) * 0.06f;
            if (round > 0) rain.at(i, side) += (soft - low) * 0.09f;
        }
}

}  // namespace

void write_rain(const std::filesystem::path& folder) {
    constexpr int DROPS = 9000;
    Tape rain(RATE, 2, SECONDS);
    for (const int side : {0, 1}) add_distance(rain, side);
    Dice dice(11);
    for (int i = 0; i < DROPS; ++i) add_drop(rain, dice);
    write_file(folder / "audio/sfx/rain.ogg", encode_ogg(rain.pcm(), 0.2f));
}

}  // namespace kv::sample
