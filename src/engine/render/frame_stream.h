#pragma once

#include "engine/render/gpu.h"

namespace kv {

// What lives for one frame only, handed to the graphics card in one piece.
class FrameStream {
public:
    explicit FrameStream(Gpu& gpu) : gpu_(gpu) {}

    void clear() { data_.clear(); }
    std::size_t size() const { return data_.size(); }

    template <class T>
    void add(const T& value) {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(&value);
        data_.insert(data_.end(), bytes, bytes + sizeof value);
    }
    template <class T>
    void add(std::span<const T> values) {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(values.data());
        data_.insert(data_.end(), bytes, bytes + values.size_bytes());
    }
    // Where it lies, as programs need it for a uniform block.
    template <class T>
    std::size_t add_block(const T& value) {
        const std::size_t step = gpu_.facts().block_alignment;
        const std::size_t at = (data_.size() + step - 1) / step * step;
        data_.resize(at);
        add(value);
        return at;
    }

    void upload();
    const GpuBuffer& buffer() const { return buffer_; }
    std::size_t start() const { return start_; }  // in the buffer, of this frame's part

private:
    Gpu& gpu_;
    Bytes data_;
    GpuBuffer buffer_;  // with parts for three frames: the card still reads the older ones
    std::size_t start_ = 0;
};

}  // namespace kv
