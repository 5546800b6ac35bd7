#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/json.h"
#include "engine/base/ordered_map.h"

namespace kv {

// A table of many records, kept as the JSON text that it came as. Records are read when somebody
// asks for them, and stay at hand for a while. Any thread.
class PackedTable {
public:
    static constexpr std::size_t HOT_MAX = 1024;  // records at hand

    PackedTable(std::string text, std::string path);

    std::size_t size() const { return records_.size(); }
    // Holds null when there is none.
    std::shared_ptr<const Value> entry(std::string_view key) const;

private:
    const std::string text_, path_;
    std::vector<JsonEntry> records_;  // by key

    mutable std::mutex mutex_;
    mutable OrderedMap<std::string, std::shared_ptr<const Value>> hot_;
};

}  // namespace kv
