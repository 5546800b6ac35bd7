/*
 * Keeps one record for each map square around the player, parsed from JSON away from the main
 * thread. Repeated calls of follow drive it: each takes a finished record, forgets squares out of
 * reach and starts the next missing one. Since wanted_ alone tells which square a result belongs
 * to, only one read may be under way.
 */
#pragma once

#include <fmt/format.h>

#include <array>
#include <cstdlib>
#include <functional>
#include <map>
#include <string>
#include <utility>

#include "core/assets.h"
#include "core/square.h"
#include "engine/base/errand.h"

namespace kv {

// What a file tells of the map square where the player is, and of its neighbours. A worker reads
// them one by one, the nearest first. Main thread.
template <class Record>
class NearSquares {
public:
    using Read = std::function<Record(const Value&, Square)>;  // on the worker

    NearSquares(Workers& workers, const Assets& assets, std::string file, Read read)
        : assets_(assets), file_(std::move(file)), read_(std::move(read)), reading_(workers) {}

    const std::map<Square, Record>& records() const { return records_; }

    void follow(Square here, int reach = 1) {
        // This comes before start, which overwrites wanted_. If the player has moved on meanwhile,
        // the next line drops the new record again.
        if (auto record = reading_.take()) records_[wanted_] = std::move(*record);
        std::erase_if(records_, [&](const auto& entry) { return !near(entry.first, here, reach); });
        for (const auto& [x, y] : NEAREST_FIRST) {
            if (reading_.running()) return;
            const Square square{here.x + x, here.y + y};
            if (near(square, here, reach) && !records_.contains(square)) start(square);
        }
    }

    // Diagonal steps count as one: with reach 1, (3, 4) is near (4, 5) but not (5, 4).
    static bool near(Square a, Square b, int reach = 1) {
        return std::abs(a.x - b.x) <= reach && std::abs(a.y - b.y) <= reach;
    }

private:
    static constexpr std::array<std::pair<int, int>, 9> NEAREST_FIRST{
        {{0, 0}, {0, -1}, {-1, 0}, {1, 0}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}}};

    void start(Square square) {
        wanted_ = square;
        reading_.start("tyv audio " + file_, [this, square](StopFlag) {
            return read_(assets_.json(fmt::format("world:/maps/{}/{}.json", square.name(), file_)),
                         square);
        });
    }

    const Assets& assets_;
    const std::string file_;
    const Read read_;
    std::map<Square, Record> records_;
    Square wanted_;
    // Declared last and so destroyed first, before file_ and read_, which its task uses through
    // this.
    Errand<Record> reading_;
};

}  // namespace kv
