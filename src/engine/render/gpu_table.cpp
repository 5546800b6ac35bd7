/*
 * Holds the cells in memory and marks the rows that edit hands out, so that upload sends just
 * those; reserve has to make room first.
 */
#include "engine/render/gpu_table.h"

#include <algorithm>
#include <bit>

namespace kv {

void GpuTable::reserve(int cells) {
    if (cells <= static_cast<int>(cells_.size())) return;
    // Rows grow to a power of two, so regrowth is rare: 600 cells need 3 rows and get 4.
    const auto rows = std::bit_ceil(static_cast<unsigned>((cells + ROW - 1) / ROW));
    cells_.resize(std::size_t{rows} * ROW);
    // The new texture starts without the old contents, so all rows go up again.
    changed_.assign(rows, true);
    texture_ = gpu_.make_texture({{ROW, rows}, PixelFormat::numbers});
}

GpuTable::Cell* GpuTable::edit(int first, int count) {
    // Cells 250 to 259 mark rows 0 and 1.
    for (int row = first / ROW; row * ROW < first + count; ++row) changed_[row] = true;
    return &cells_[first];
}

// Neighbouring rows go up together.
void GpuTable::upload() {
    auto row = std::find(changed_.begin(), changed_.end(), true);
    while (row != changed_.end()) {
        const auto end = std::find(row, changed_.end(), false);
        const auto first = static_cast<int>(row - changed_.begin());
        gpu_.write(texture_, {0, first}, {ROW, end - row}, &cells_[std::size_t(first) * ROW]);
        std::fill(row, end, false);
        row = std::find(end, changed_.end(), true);
    }
}

}  // namespace kv
