/*
 * Judges whether the price of a store line looks like a slip, by weighing it against fixed prices,
 * prices the player has seen and, when selling, the server's own.
 */
#include "trade/store_prices.h"

#include <algorithm>
#include <vector>

#include "faces/item.h"

namespace kv {
namespace {

std::int64_t known_price(const StoreLine& line) {
    constexpr std::pair<std::int32_t, std::int64_t> KNOWN[]{{6673, 290'000}, {4037, 500'000}};
    for (const auto& [item, price] : KNOWN)
        if (item == line.id && line.enchant == 0) return price;
    return 0;
}

}  // namespace

void SeenPrices::remember(std::int32_t item, int enchant, std::int32_t price) {
    constexpr std::size_t MOST = 24;
    if (price <= 0 || item == MONEY) return;
    // The 25th price pushes out the oldest. A list is never left empty, which median() relies on.
    auto& seen = prices_[{item, enchant}];
    seen.push_back(price);
    if (seen.size() > MOST) seen.pop_front();
}

std::int32_t SeenPrices::median(std::int32_t item, int enchant) const {
    const auto seen = prices_.find({item, enchant});
    if (seen == prices_.end()) return 0;
    std::vector<std::int32_t> sorted(seen->second.begin(), seen->second.end());
    std::ranges::sort(sorted);
    // Of 10, 20, 30 and 40 this takes 30.
    return sorted[sorted.size() / 2];
}

// Nobody sells for less than a fifth, or pays more than five times as much.
PriceCheck check_price(StoreKind kind, const StoreLine& line, const SeenPrices& seen) {
    constexpr std::int64_t TIMES = 5;
    const std::int64_t known = known_price(line), median = seen.median(line.id, line.enchant);
    if (kind == StoreKind::selling) {
        const std::int64_t usual = std::max(known, median), server = line.usual;
        // With 500,000 known, nothing seen and 0 from the server, the least is 100,000, so 99,999
        // is suspicious.
        const std::int64_t least = std::max(usual / TIMES, server);
        return {std::max(usual, server), line.price <= 0 || line.price < least};
    }
    // If one of the two is 0, the sum is the other. With 290,000 known and a median of 250,000,
    // anything above 1,250,000 is suspicious.
    const std::int64_t usual = known > 0 && median > 0 ? std::min(known, median) : known + median;
    return {usual, usual > 0 && line.price > usual * TIMES};
}

}  // namespace kv
