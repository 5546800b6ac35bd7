/*
 * Keeps the free pieces by their start, with no two touching, because `give_back` joins neighbours
 * at once.
 */
#include "engine/render/spans.h"

#include <iterator>

namespace kv {

void Spans::grow(int by) {
    // The new end joins a free piece before it.
    if (by > 0) give_back(length_, by);
    length_ += by;
}

int Spans::take(int length) {
    for (auto piece = free_.begin(); piece != free_.end(); ++piece) {
        const auto [start, room] = *piece;
        if (room < length) continue;
        free_.erase(piece);
        // Takes from the front: 3 out of a piece at 10 with 8 leaves 13 with 5.
        if (room > length) free_.emplace(start + length, room - length);
        return start;
    }
    return -1;
}

void Spans::give_back(int start, int length) {
    // With 0 to 4 and 8 to 10 free, returning 4 to 8 leaves one piece of 10.
    auto next = free_.lower_bound(start);
    if (next != free_.end() && next->first == start + length) {
        length += next->second;
        next = free_.erase(next);
    }
    if (next != free_.begin()) {
        const auto before = std::prev(next);
        if (before->first + before->second == start) {
            before->second += length;
            return;
        }
    }
    free_.emplace_hint(next, start, length);
}

}  // namespace kv
