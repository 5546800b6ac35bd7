#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "engine/base/bytes.h"
#include "engine/base/result.h"

namespace kv {

// Reads an Ogg Vorbis file in memory piece by piece. The bytes outlive it.
class OggDecoder {
public:
    static Result<OggDecoder> open(ByteView ogg);
    OggDecoder(OggDecoder&&) noexcept;
    ~OggDecoder();

    int rate() const;      // frames a second
    int channels() const;  // 1 or 2
    std::int64_t frames() const;

    // Left and right in turns. Returns the number of frames: fewer than fit only at the end.
    int read(std::span<float> out);
    void seek(std::int64_t frame);

private:
    struct State;
    explicit OggDecoder(std::unique_ptr<State> state);
    std::unique_ptr<State> state_;
};

}  // namespace kv
