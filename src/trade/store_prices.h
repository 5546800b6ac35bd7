#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <span>

#include "trade/store_messages.h"

// Guards the player against prices with too few noughts, or too many.
namespace kv {

enum class StoreKind : std::uint8_t { none, selling, buying, workshop };

// What other players ask or pay, as far as the player has seen it.
class SeenPrices {
public:
    void remember(std::int32_t item, int enchant, std::int32_t price);
    std::int32_t median(std::int32_t item, int enchant) const;  // 0: never seen

private:
    std::map<std::pair<std::int32_t, int>, std::deque<std::int32_t>> prices_;  // the oldest first
};

struct PriceCheck {
    std::int64_t usual;  // 0: nobody knows
    bool suspicious;
};
PriceCheck check_price(StoreKind kind, const StoreLine& line, const SeenPrices& seen);

}  // namespace kv
