/*
 * Turns the points file into NPCs, raids and squares of monster levels, and merges those squares
 * into larger ones. The three lists share `read_entries`, which skips rows of the wrong length and
 * hands four whole numbers to a callback that builds the record.
 */
#include "hud/map_points.h"

#include <algorithm>
#include <array>
#include <map>

#include "core/assets.h"
#include "engine/base/numbers.h"

namespace kv {
namespace {

constexpr auto PATH = "world:/ui/map/points.json";

// Calls `add` with the numbers of each entry that has all four.
template <class Add>
void read_entries(const Value& entries, const Add& add) {
    for (const Value& entry : entries.list()) {
        std::array<int, 4> numbers{};
        // Also keeps the transform below from writing past the array.
        if (entry.list().size() != numbers.size()) continue;
        std::ranges::transform(entry.list(), numbers.begin(),
                               [](const Value& number) { return saturated<int>(number.as_int()); });
        std::apply(add, numbers);
    }
}

// Rounds down below zero too, where plain division would put -1 and 1 into one square. With
// `times` 4, cell -1 gives -4 / 4 = -1, -5 gives -8 / 4 = -2, and 3 gives 0. `times` must be
// positive.
int cell_of(int cell, int times) { return (cell >= 0 ? cell : cell - times + 1) / times; }

}  // namespace

MapPoints read_map_points(const Assets& assets) {
    MapPoints points;
    const Value all = assets.json(PATH);
    read_entries(all["npcs"], [&](int x, int y, int id, int calling) {
        if (calling >= 0 && calling <= static_cast<int>(MapPoints::Calling::services))
            points.npcs.push_back({Vec2(x, y), id, static_cast<MapPoints::Calling>(calling)});
    });
    read_entries(all["raids"], [&](int x, int y, int id, int level) {
        points.raids.push_back({Vec2(x, y), id, level});
    });
    points.cell = static_cast<float>(all["level_cell"].as_real());
    points.corner = {all["x0"].as_real(), all["y0"].as_real()};
    // Written so that NaN is refused too. Without an edge the squares have no place, but NPCs and
    // raids are kept.
    if (!(points.cell > 0)) return points;
    read_entries(all["levels"], [&](int column, int row, int lowest, int highest) {
        points.levels.push_back({column, row, lowest, highest});
    });
    return points;
}

std::vector<MapPoints::Levels> MapPoints::merged_levels(int times) const {
    std::map<std::pair<int, int>, Levels> merged;
    for (const Levels& cell : levels) {
        const std::pair place{cell_of(cell.column, times), cell_of(cell.row, times)};
        // With `times` 2, columns 2 and 3 of one row with levels 10 to 15 and 12 to 20 become
        // column 1 with 10 to 20.
        Levels& whole =
            merged.try_emplace(place, place.first, place.second, cell.lowest, cell.highest)
                .first->second;
        whole.lowest = std::min(whole.lowest, cell.lowest);
        whole.highest = std::max(whole.highest, cell.highest);
    }
    std::vector<Levels> all;
    for (const auto& [place, whole] : merged) all.push_back(whole);
    return all;
}

}  // namespace kv
