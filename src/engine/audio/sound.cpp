/*
 * Makes sounds from Ogg Vorbis in two ways. `decode` unpacks a whole file into samples and folds
 * stereo with equal sides into one channel; `Sound::from_ogg` keeps the compressed bytes and opens
 * a decoder only to check them and to learn rate, channels and length.
 */
#include "engine/audio/sound.h"

#include <utility>

#include "engine/audio/decoder.h"

namespace kv {
namespace {

bool sides_match(const Pcm& stereo) {
    for (std::size_t i = 0; i + 1 < stereo.samples.size(); i += 2)
        if (stereo.samples[i] != stereo.samples[i + 1]) return false;
    return true;
}

// Works front to back in place: frame i is read from 2 * i, which no earlier write has reached.
// `frames()` divides by `channels`, so the count is taken before that changes.
void drop_right_side(Pcm& stereo) {
    const auto frames = static_cast<std::size_t>(stereo.frames());
    for (std::size_t i = 0; i < frames; ++i) stereo.samples[i] = stereo.samples[2 * i];
    stereo.samples.resize(frames);
    stereo.samples.shrink_to_fit();
    stereo.channels = 1;
}

}  // namespace

Result<Pcm> decode(ByteView ogg) {
    auto decoder = OggDecoder::open(ogg);
    if (!decoder) return Failure{decoder.error()};
    Pcm pcm{decoder->rate(), decoder->channels(), {}};
    constexpr std::size_t PIECE = 1 << 15;
    std::size_t size = 0;
    while (true) {  // grows with what is really there, not with the length that the file claims
        pcm.samples.resize(size + PIECE);
        const int got = decoder->read(std::span(pcm.samples).subspan(size));
        if (got == 0) break;
        // `read` counts frames while `size` counts floats: 1000 stereo frames add 2000.
        size += static_cast<std::size_t>(got) * pcm.channels;
    }
    if (size == 0) return Failure{"no samples"};
    pcm.samples.resize(size);
    if (pcm.channels == 2 && sides_match(pcm)) drop_right_side(pcm);
    return pcm;
}

Result<SoundPtr> Sound::from_ogg(Bytes ogg) {
    const auto decoder = OggDecoder::open(ogg);
    if (!decoder) return Failure{decoder.error()};
    const int rate = decoder->rate(), channels = decoder->channels();
    const std::int64_t frames = decoder->frames();
    return SoundPtr(new Sound(std::move(ogg), rate, channels, frames));
}

// Rate, channels and frames are read from `data_`, as `pcm` is moved from by then; `data_` must
// stay the first member.
Sound::Sound(Pcm pcm)
    : data_(std::move(pcm)),
      rate_(std::get<Pcm>(data_).rate),
      channels_(std::get<Pcm>(data_).channels),
      frames_(std::get<Pcm>(data_).frames()) {}

Sound::Sound(Bytes ogg, int rate, int channels, std::int64_t frames)
    : data_(std::move(ogg)), rate_(rate), channels_(channels), frames_(frames) {}

}  // namespace kv
