#pragma once

#include <cstdint>
#include <unordered_map>

namespace kv {

// Where the server has kinds of items worn: bits as in `ItemRecord::body`. The table of items does
// not always tell it right, so whoever reads such a record hands it on.
class BodyMasks {
public:
    void remember(std::int32_t item, std::uint32_t mask) {
        if (item > 0 && static_cast<std::int32_t>(mask) > 0) masks_[item] = mask;
    }
    std::uint32_t of(std::int32_t item) const {  // 0: never seen
        const auto known = masks_.find(item);
        return known == masks_.end() ? 0 : known->second;
    }

private:
    std::unordered_map<std::int32_t, std::uint32_t> masks_;
};

}  // namespace kv
