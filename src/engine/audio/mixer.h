#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <span>

#include "engine/audio/stream.h"

namespace kv {

struct Gains {
    float left = 0, right = 0;
};

// One sounding of a sound. The main thread makes it, steers it and destroys it once it is over; in
// between it belongs to the mixer.
struct Playback {
    // Steered by the main thread.
    std::atomic<float> left = 0, right = 0;  // gains
    std::atomic<double> step = 1;            // frames of the sound for one of the output
    std::atomic<bool> stop = false;

    // Told by the mixer.
    std::atomic<std::int64_t> played = 0;  // frames of the sound, all laps of a loop together
    std::atomic<bool> over = false;        // the mixer has let go of it

    std::shared_ptr<Source> source;
    int channels = 1;
    bool folded = false;  // both channels become one, so that the sound has a place

private:
    friend class Mixer;
    static constexpr int WINDOW = 4;  // frames around the one that is interpolated

    Playback* next = nullptr;
    std::array<float, 2 * WINDOW> window{};
    // Place of the next output frame, from the second of the window; the lower 32 bits are the
    // fraction. At first past the empty frames.
    std::uint64_t phase = std::uint64_t{WINDOW - 1} << 32;
    Gains gains;
};

// Adds up everything that sounds: 48,000 frames a second, left and right in turns. `mix` runs on
// the sound device's thread: it neither locks nor allocates nor frees.
class Mixer {
public:
    static constexpr int RATE = 48'000;
    static constexpr int BLOCK = 1024;  // frames
    static constexpr double MOST_STEP = 6;

    void add(Playback& playback);  // main thread
    void mix(std::span<float> out);

private:
    static constexpr int RAMP = RATE / 200;  // every change of a gain takes 5 ms, or it clicks

    void take_new();
    void mix_block(std::span<float> out);
    bool add_to(std::span<float> out, Playback& playback);  // false when it is over
    std::optional<int> fetch(Playback& playback, int width, int count);
    void limit(std::span<float> out);

    std::atomic<Playback*> new_ = nullptr;  // the latest first
    Playback* playing_ = nullptr;
    float level_ = 1;  // what the whole is turned down to
    std::array<float, 2 * (2 * Playback::WINDOW + static_cast<int>(BLOCK * MOST_STEP))> frames_;
};

}  // namespace kv
