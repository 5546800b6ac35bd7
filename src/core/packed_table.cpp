/*
 * Sorts the records by key once, then parses single ones on demand and caches them.
 */
#include "core/packed_table.h"

#include <algorithm>

namespace kv {

PackedTable::PackedTable(std::string text, std::string path)
    : text_(std::move(text)), path_(std::move(path)) {
    if (text_.empty()) return;
    records_ = json_objects(text_, path_);
    records_.shrink_to_fit();
    // Stable, so that equal keys keep their order in the text and `entry` can take the last.
    std::ranges::stable_sort(records_, {}, &JsonEntry::key);
}

std::shared_ptr<const Value> PackedTable::entry(std::string_view key) const {
    static const auto NONE = std::make_shared<const Value>();
    {
        std::lock_guard lock(mutex_);
        if (const auto* known = hot_.find(key)) return *known;
    }
    // The last of equal keys counts.
    const auto equal = std::ranges::equal_range(records_, key, {}, &JsonEntry::key);
    if (equal.empty()) return NONE;
    // Parsed outside the lock: two threads may do the same record twice, but neither waits for the
    // other's parsing. A full cache is emptied whole; records already handed out live on through
    // their shared pointers.
    auto record = std::make_shared<const Value>(parse_json(equal.back().object, path_));
    std::lock_guard lock(mutex_);
    if (hot_.size() >= HOT_MAX) hot_.clear();
    return hot_.set(key, std::move(record));
}

}  // namespace kv
