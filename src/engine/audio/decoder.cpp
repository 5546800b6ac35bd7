/*
 * Decodes Ogg Vorbis from memory by giving vorbisfile callbacks that act on a byte view instead of
 * a file. open() refuses whatever the reading code is not made for, so that read() can count on
 * one stream with one or two channels. The library keeps a pointer to the Input inside State,
 * which is why State lives on the heap: moving an OggDecoder leaves it where it is.
 */
#include "engine/audio/decoder.h"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace kv {
namespace {

struct Input {
    ByteView bytes;
    std::size_t at = 0;
};

std::size_t read_input(void* to, std::size_t size, std::size_t count, void* source) {
    auto& input = *static_cast<Input*>(source);
    // Gives whole items only. The subtraction cannot wrap, because reading and seeking both keep
    // the position within the bytes.
    count = std::min(count, (input.bytes.size() - input.at) / size);
    if (count > 0) std::memcpy(to, input.bytes.data() + input.at, count * size);
    input.at += count * size;
    return count;
}

int seek_input(void* source, ogg_int64_t offset, int origin) {
    auto& input = *static_cast<Input*>(source);
    const auto size = static_cast<ogg_int64_t>(input.bytes.size());
    if (origin == SEEK_CUR) offset += static_cast<ogg_int64_t>(input.at);
    if (origin == SEEK_END) offset += size;
    // The very end is a valid position, which the library needs to find the length. A refused seek
    // leaves the position unchanged.
    if (offset < 0 || offset > size) return -1;
    input.at = static_cast<std::size_t>(offset);
    return 0;
}

long tell_input(void* source) { return static_cast<long>(static_cast<Input*>(source)->at); }

constexpr int HIGHEST_RATE = 96'000;  // keeps the mixer's work bounded

}  // namespace

struct OggDecoder::State {
    Input input;
    OggVorbis_File file{};  // closed by the library itself when opening fails
    const vorbis_info* info = nullptr;
    bool open = false;

    ~State() {
        if (open) ov_clear(&file);
    }
};

OggDecoder::OggDecoder(std::unique_ptr<State> state) : state_(std::move(state)) {}
OggDecoder::OggDecoder(OggDecoder&&) noexcept = default;
OggDecoder::~OggDecoder() = default;

Result<OggDecoder> OggDecoder::open(ByteView ogg) {
    auto state = std::make_unique<State>();
    state->input.bytes = ogg;
    // No close callback, since the bytes belong to the caller.
    const ov_callbacks callbacks{read_input, seek_input, nullptr, tell_input};
    if (ov_open_callbacks(&state->input, &state->file, nullptr, 0, callbacks) != 0)
        return Failure{"not an Ogg Vorbis file"};
    // Set before the further checks, so that a file refused by one of them is still cleared by the
    // destructor.
    state->open = true;
    if (ov_streams(&state->file) != 1) return Failure{"several sounds in one file"};
    state->info = ov_info(&state->file, -1);
    if (state->info->channels < 1 || state->info->channels > 2)
        return Failure{"neither mono nor stereo"};
    if (state->info->rate < 1 || state->info->rate > HIGHEST_RATE)
        return Failure{"unusable sample rate"};
    if (ov_pcm_total(&state->file, -1) <= 0) return Failure{"no samples"};
    return OggDecoder(std::move(state));
}

int OggDecoder::rate() const { return static_cast<int>(state_->info->rate); }
int OggDecoder::channels() const { return state_->info->channels; }
std::int64_t OggDecoder::frames() const { return ov_pcm_total(&state_->file, -1); }

// The library may give fewer frames than asked for, hence the loop. It delivers each channel
// apart, and they are woven together here: the right sample of frame 3 goes to index 7. With room
// for 2048 floats, stereo yields up to 1024 frames.
int OggDecoder::read(std::span<float> out) {
    const int width = channels();
    const int wanted = static_cast<int>(out.size()) / width;
    int done = 0;
    while (done < wanted) {
        float** sides = nullptr;
        const long got = ov_read_float(&state_->file, &sides, wanted - done, nullptr);
        if (got == OV_HOLE) continue;  // a damaged page is passed over
        // Zero is the end of the sound; other errors end the reading too, and what was decoded
        // before is kept.
        if (got <= 0) break;
        for (int side = 0; side < width; ++side)
            for (long i = 0; i < got; ++i) out[(done + i) * width + side] = sides[side][i];
        done += static_cast<int>(got);
    }
    return done;
}

void OggDecoder::seek(std::int64_t frame) { ov_pcm_seek(&state_->file, frame); }

}  // namespace kv
