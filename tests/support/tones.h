/*
 * Makes sounds for tests by calculation: a sine wave on one channel, and two such channels
 * interleaved into one.
 */
#pragma once

#include <cmath>
#include <numbers>

#include "engine/audio/sound.h"

namespace kv {

inline Pcm tone(double hertz, double seconds, int rate = 48'000, float loudness = 0.5f) {
    Pcm pcm{rate, 1, {}};
    // Rounded to the nearest frame: 0.01 s at 48,000 gives 480.
    const auto frames = std::llround(seconds * rate);
    for (std::int64_t i = 0; i < frames; ++i)
        pcm.samples.push_back(
            loudness * static_cast<float>(std::sin(2 * std::numbers::pi * hertz * i / rate)));
    return pcm;
}

inline Pcm stereo(const Pcm& left, const Pcm& right) {
    Pcm pcm{left.rate, 2, {}};
    // The left side sets the length, so `right` needs at least as many samples.
    for (std::size_t i = 0; i < left.samples.size(); ++i) {
        pcm.samples.push_back(left.samples[i]);
        pcm.samples.push_back(right.samples[i]);
    }
    return pcm;
}

}  // namespace kv
