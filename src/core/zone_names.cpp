#include "core/zone_names.h"

#include "core/square.h"
#include "engine/base/compress.h"
#include "engine/base/crypto.h"
#include "engine/base/fill.h"

namespace kv {
namespace {

constexpr int CELL = 256;                   // server units
constexpr int CELLS = Square::SIZE / CELL;  // along each side of a square

// A byte for each cell, row by row.
Bytes unpacked_grid(const std::string& packed) {
    constexpr std::size_t SIZE = CELLS * CELLS;
    const auto bytes = crypto::from_base64(packed);
    const auto grid = bytes ? decompress(*bytes, SIZE) : std::nullopt;
    return grid && grid->size() == SIZE ? *grid : Bytes{};
}

// Of a cell within its square, for negative coordinates, too.
std::size_t cell_of(int coordinate) {
    const int within = (coordinate % Square::SIZE + Square::SIZE) % Square::SIZE;
    return static_cast<std::size_t>(within / CELL);
}

bool within(int number, const Value& from, const Value& to) {
    return from.as_real() <= number && number <= to.as_real();
}

}  // namespace

std::string ZoneNames::at(int x, int y, int z) {
    const auto table = tables_.whole(catalogue_);
    const Value& catalogue = *table;
    const auto square = Square::at({x, y, z}).name();
    if (std::exchange(square_, square) != square)
        grid_ = unpacked_grid(catalogue["tiles"][square].text());

    if (!grid_.empty()) {
        const auto zone = std::to_string(grid_[cell_of(y) * CELLS + cell_of(x)]);
        for (const auto& key : {square + "/" + zone, "*/" + zone})
            for (const Value& band : catalogue["names"][key].list())  // from, to, name
                if (within(z, band[0], band[1])) return band[2].as_text();
    }
    // The ends of x and y lie outside.
    for (const Value& box : catalogue["map_bounds"][square].list())
        if (within(x, box[0], box[2]) && x != box[2].as_real() && within(y, box[1], box[3]) &&
            y != box[3].as_real() && within(z, box[4], box[5]))
            return box[6].as_text();
    return fill("(%d, %d, %d)", x, y, z);
}

}  // namespace kv
