#pragma once

#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "engine/audio/decoder.h"
#include "engine/audio/sound.h"
#include "engine/base/workers.h"

namespace kv {

// Where the mixer gets the frames of a playback from.
class Source {
public:
    virtual ~Source() = default;

    // The next frames: fewer than asked when the sound ends, nothing when they are not ready yet.
    // No locks, no allocations.
    virtual std::optional<int> read(float* out, int frames) = 0;

    std::atomic<bool> unwanted = false;  // nobody needs more than what is ready
};

// Samples in memory.
class PcmSource final : public Source {
public:
    PcmSource(SoundPtr sound, std::int64_t start, bool loop)
        : sound_(std::move(sound)), at_(start), loop_(loop) {}

    std::optional<int> read(float* out, int frames) override;

private:
    const SoundPtr sound_;
    std::int64_t at_;
    const bool loop_;
};

// Ogg Vorbis: one thread decodes ahead, the mixer reads.
class Stream final : public Source {
public:
    Stream(SoundPtr sound, std::int64_t start, bool loop)
        : sound_(std::move(sound)), start_(start), loop_(loop) {}

    std::optional<int> read(float* out, int frames) override;

    // Decodes a piece. False when there was no need.
    bool fill();

private:
    static constexpr int FRAMES = 1 << 15;
    static constexpr int PIECE = 1 << 11;

    bool open();

    const SoundPtr sound_;
    const std::int64_t start_;
    const bool loop_;
    std::optional<OggDecoder> decoder_;
    std::int64_t lap_ = 0;  // frames since the last jump
    std::vector<float> ring_;
    std::atomic<std::int64_t> written_ = 0, read_ = 0;  // frames
    std::atomic<bool> ended_ = false;
};

// The streams that are playing, decoded by an own thread once that has started, else by whoever
// calls `fill`.
class Streams {
public:
    ~Streams();

    void start();
    bool started() const { return thread_.has_value(); }
    void add(std::shared_ptr<Stream> stream);
    void fill();

private:
    bool fill_each();
    void serve();

    std::mutex mutex_;  // guards all but now_; not held while decoding
    std::condition_variable wake_;
    std::vector<std::shared_ptr<Stream>> streams_;
    std::vector<std::shared_ptr<Stream>> now_;
    bool added_ = false;
    bool ending_ = false;
    std::optional<Thread> thread_;
};

}  // namespace kv
