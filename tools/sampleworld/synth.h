#pragma once

#include <cmath>
#include <cstdint>
#include <numbers>
#include <random>

#include "engine/audio/sound.h"

// Sounds out of nothing. Equal calls give equal samples.
namespace kv::sample {

inline constexpr float TURN = 2 * std::numbers::pi_v<float>;

// From 0 to 1 without a corner at either end.
inline float swell(float share) {
    return share <= 0 ? 0 : share >= 1 ? 1 : 0.5f - 0.5f * std::cos(share * TURN / 2);
}

class Dice {
public:
    explicit Dice(unsigned seed) : source_(seed + 1) { source_.discard(3); }
    float operator()() { return static_cast<float>(source_() % 65'536) / 32'768 - 1; }  // -1 to 1

private:
    std::minstd_rand source_;
};

// Samples in a circle: what reaches over the end goes on at the start, so a loop has no seam.
class Tape {
public:
    Tape(int rate, int channels, double seconds)
        : pcm_{rate, channels,
               std::vector<float>(static_cast<std::size_t>(std::llround(seconds * rate)) *
                                  channels)} {}

    int rate() const { return pcm_.rate; }
    std::int64_t frames() const { return pcm_.frames(); }
    float& at(std::int64_t frame, int channel = 0) {
        return pcm_.samples[static_cast<std::size_t>(frame % frames() * pcm_.channels + channel)];
    }

    void add_hall(float share);  // the echoes of a large room, for two channels
    void level(float peak);      // the loudest sample
    const Pcm& pcm() const { return pcm_; }

private:
    Pcm pcm_;
};

}  // namespace kv::sample
