/*
 * Copies a frame's bytes into its slot's own part of one buffer, which grows to powers of two, at
 * least 64 KiB a part.
 */
#include "engine/render/frame_stream.h"

#include <bit>

namespace kv {

void FrameStream::upload() {
    if (data_.empty()) return;
    constexpr std::size_t LEAST = 1 << 16;
    if (data_.size() > buffer_.size / Gpu::FRAME_SLOTS)
        buffer_ = gpu_.make_buffer(std::bit_ceil(std::max(data_.size(), LEAST)) * Gpu::FRAME_SLOTS);
    start_ = buffer_.size / Gpu::FRAME_SLOTS * gpu_.frame_slot();
    gpu_.write_unused(buffer_, start_, data_);
}

}  // namespace kv
