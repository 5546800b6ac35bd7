/*
 * Feeds the mixer with frames, from memory or from a ring that is decoded ahead. `Streams` calls
 * `Stream::fill`, the only writer of `written_`, and the mixer calls `Stream::read`, the only
 * writer of `read_`; both counters only grow, and their difference is what is ready. One thread at
 * a time may fill, and one may read.
 */
#include "engine/audio/stream.h"

#include <algorithm>
#include <chrono>

namespace kv {

// A loop joins its laps within one call: 30 frames asked for at 90 of 100 give 10 from the end and
// 20 from the start.
std::optional<int> PcmSource::read(float* out, int frames) {
    const Pcm& pcm = *sound_->pcm();
    const std::int64_t length = sound_->frames();
    int done = 0;
    while (done < frames) {
        if (at_ >= length) {
            if (!loop_) break;
            at_ = 0;
        }
        const auto count = std::min<std::int64_t>(frames - done, length - at_);
        std::copy_n(&pcm.samples[at_ * pcm.channels], count * pcm.channels,
                    out + done * pcm.channels);
        at_ += count;
        done += static_cast<int>(count);
    }
    return done;
}

std::optional<int> Stream::read(float* out, int frames) {
    const bool ended = ended_;  // asked first, or the last frames could be missed
    const std::int64_t at = read_;
    const std::int64_t ready = written_ - at;
    if (ready < frames && !ended) return std::nullopt;
    const int count = static_cast<int>(std::min<std::int64_t>(ready, frames));
    // Must come before the ring is touched, which has no size if the decoder could not be opened.
    if (count == 0) return 0;
    const int width = sound_->channels();
    const int from = static_cast<int>(at % FRAMES);
    // From place 32,000 of 32,768, 1024 frames come as 768 up to the end and 256 from the start.
    const int first = std::min(count, FRAMES - from);
    std::copy_n(&ring_[from * width], first * width, out);
    std::copy_n(ring_.data(), (count - first) * width, out + first * width);
    // Moved on only after the copy, since `fill` may overwrite these places from then on.
    read_ = at + count;
    return count;
}

bool Stream::fill() {
    if (ended_ || unwanted) return false;
    const std::int64_t written = written_;
    if (FRAMES - (written - read_) < PIECE) return false;
    if (!decoder_ && !open()) {
        ended_ = true;
        return false;
    }
    const int width = sound_->channels();
    const int at = static_cast<int>(written % FRAMES);
    const int got =
        decoder_->read(std::span(ring_).subspan(at * width, std::min(PIECE, FRAMES - at) * width));
    lap_ += got;
    written_ = written + got;
    if (got > 0) return true;
    ended_ = !loop_ || lap_ == 0;  // a loop without a single frame would never rest
    // A loop goes back to frame 0, not to `start_`, which counts for the first lap only.
    decoder_->seek(0);
    lap_ = 0;
    return true;
}

bool Stream::open() {
    auto decoder = OggDecoder::open(*sound_->ogg());
    if (!decoder) return false;
    decoder_.emplace(std::move(*decoder));
    if (start_ > 0) decoder_->seek(start_);
    ring_.resize(FRAMES * sound_->channels());
    return true;
}

Streams::~Streams() {
    {
        // Set under the lock, or `serve` could miss it between its check and its wait.
        std::lock_guard lock(mutex_);
        ending_ = true;
    }
    wake_.notify_all();
}

void Streams::start() {
    if (auto thread = Thread::start("sound decoder", [this] { serve(); }))
        thread_.emplace(std::move(*thread));
}

void Streams::add(std::shared_ptr<Stream> stream) {
    {
        std::lock_guard lock(mutex_);
        streams_.push_back(std::move(stream));
        added_ = true;
    }
    wake_.notify_all();
}

void Streams::fill() {
    while (fill_each()) {
    }
}

// A piece for each in turn, so that new sounds start soon when many start together.
bool Streams::fill_each() {
    {
        std::lock_guard lock(mutex_);
        std::erase_if(streams_, [](const auto& stream) { return stream.use_count() == 1; });
        now_ = streams_;
    }
    bool filled = false;
    for (const auto& stream : now_) filled |= stream->fill();
    // Copies left in `now_` would keep the use count above 1, and streams whose playback is gone
    // would not be dropped.
    now_.clear();
    return filled;
}

void Streams::serve() {
    while (true) {
        fill();
        std::unique_lock lock(mutex_);
        const auto called = [this] { return added_ || ending_; };
        // What is decoded ahead lasts at least twice as long, even at the highest pitch.
        if (streams_.empty())
            wake_.wait(lock, called);
        else
            wake_.wait_for(lock, std::chrono::milliseconds(25), called);
        added_ = false;
        if (ending_) return;
    }
}

}  // namespace kv
