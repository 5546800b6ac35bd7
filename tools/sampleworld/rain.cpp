#include "sampleworld/rain.h"

#include <cmath>
#include <random>

#include "sampleworld/ogg_writer.h"
#include "sampleworld/output.h"

namespace kv::sample {
namespace {

constexpr int RATE = 32'000, SECONDS = 6, FRAMES = RATE * SECONDS;

// A drop on leaves or stone: a short ring that fades away. It may begin before the end and end
// after the beginning.
void add_drop(Pcm& rain, std::minstd_rand& dice) {
    const auto share = [&] { return static_cast<float>(dice() % 65'536) / 65'536; };
    const auto start = static_cast<int>(dice() % FRAMES);
    const float pitch = 900 + 4200 * share(), side = share(), loudness = 0.05f * share() * share();
    constexpr int LENGTH = RATE / 60;
    for (int i = 0; i < LENGTH; ++i) {
        const float time = static_cast<float>(i) / RATE;
        const float value = loudness * std::exp(-time * 420) * std::sin(time * pitch * 6.2832f);
        const std::size_t at = static_cast<std::size_t>((start + i) % FRAMES) * 2;
        rain.samples[at] += value * (1 - side);
        rain.samples[at + 1] += value * side;
    }
}

}  // namespace

void write_rain(const std::filesystem::path& folder) {
    constexpr int DROPS = 9000;
    std::minstd_rand dice(11);
    Pcm rain{RATE, 2, std::vector<float>(std::size_t{FRAMES} * 2)};
    // The far rain is noise without its lowest and highest tones. The filter runs round twice, so
    // that it ends as it begins.
    for (std::size_t side = 0; side < 2; ++side) {
        std::minstd_rand noise(static_cast<unsigned>(side) + 5);
        std::vector<float> source(FRAMES);
        for (float& value : source) value = static_cast<float>(noise() % 65'536) / 32'768 - 1;
        float soft = 0, low = 0;
        for (int i = 0; i < 2 * FRAMES; ++i) {
            soft += (source[i % FRAMES] - soft) * 0.45f;
            low += (soft - low) * 0.06f;
            rain.samples[static_cast<std::size_t>(i % FRAMES) * 2 + side] = (soft - low) * 0.09f;
        }
    }
    for (int i = 0; i < DROPS; ++i) add_drop(rain, dice);
    write_file(folder / "audio/sfx/rain.ogg", encode_ogg(rain, 0.2f));
}

}  // namespace kv::sample
