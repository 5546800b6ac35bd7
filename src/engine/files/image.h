#pragma once

#include <glm/vec2.hpp>

#include "engine/base/bytes.h"

namespace kv {

// A picture in memory: red, green, blue and straight alpha with 8 bits each, rows from the top.
class Image {
public:
    Image() = default;
    explicit Image(glm::ivec2 size) : size_(size), pixels_(std::size_t{4} * size.x * size.y) {}

    glm::ivec2 size() const { return size_; }
    bool empty() const { return pixels_.empty(); }
    std::uint8_t* data() { return pixels_.data(); }
    const std::uint8_t* data() const { return pixels_.data(); }
    std::size_t byte_size() const { return pixels_.size(); }

private:
    glm::ivec2 size_{0, 0};
    Bytes pixels_;
};

}  // namespace kv
