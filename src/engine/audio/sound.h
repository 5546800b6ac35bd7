#pragma once

#include <cstdint>
#include <memory>
#include <variant>
#include <vector>

#include "engine/base/bytes.h"
#include "engine/base/result.h"

namespace kv {

// Samples from -1 to 1, left and right in turns when there are two channels.
struct Pcm {
    int rate = 0;  // frames a second
    int channels = 1;
    std::vector<float> samples;

    std::int64_t frames() const { return std::ssize(samples) / channels; }
};

// The whole of an Ogg Vorbis file at its own rate; one channel when both are equal. Any thread.
Result<Pcm> decode(ByteView ogg);

class Sound;
using SoundPtr = std::shared_ptr<const Sound>;

// What players play: samples, or Ogg Vorbis that is decoded while it plays. Shared, never changed,
// made and dropped on any thread.
class Sound {
public:
    static Result<SoundPtr> from_ogg(Bytes ogg);
    explicit Sound(Pcm pcm);

    int rate() const { return rate_; }
    int channels() const { return channels_; }
    std::int64_t frames() const { return frames_; }
    double length() const { return static_cast<double>(frames_) / rate_; }  // seconds

    // One of them is null.
    const Pcm* pcm() const { return std::get_if<Pcm>(&data_); }
    const Bytes* ogg() const { return std::get_if<Bytes>(&data_); }

private:
    Sound(Bytes ogg, int rate, int channels, std::int64_t frames);

    std::variant<Pcm, Bytes> data_;
    int rate_, channels_;
    std::int64_t frames_;
};

}  // namespace kv
