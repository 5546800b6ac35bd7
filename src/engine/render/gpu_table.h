#pragma once

#include <glm/ext/vector_uint4.hpp>
#include <vector>

#include "engine/render/gpu.h"

namespace kv {

// Numbers that shaders read by place: cell i is texel (i % 256, i / 256). Kept here as well, so
// that only changed rows go up.
class GpuTable {
public:
    using Cell = glm::uvec4;
    static constexpr int ROW = 256;  // cells

    explicit GpuTable(Gpu& gpu) : gpu_(gpu) {}

    void reserve(int cells);  // never shrinks
    const Cell* at(int cell) const { return &cells_[cell]; }
    Cell* edit(int first, int count);  // good until the next call

    void upload();  // what was edited
    const GpuTexture& texture() const { return texture_; }

private:
    Gpu& gpu_;
    std::vector<Cell> cells_;
    std::vector<bool> changed_;  // by row
    GpuTexture texture_;
};

}  // namespace kv
