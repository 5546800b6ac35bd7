/*
 * Checks how a price is judged against what is usual. SeenPrices remembers prices by item and
 * enchantment and gives their median; check_price takes the usual price from there, from a known
 * price or from the line itself, and tells whether the price looks like a mistake.
 */
#include "trade/store_prices.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

constexpr std::int32_t COIN = 6673, BOW = 177;  // the price of the first is known: 290 000

StoreLine line(std::int32_t id, std::int32_t price, std::int32_t usual = 0, int enchant = 0) {
    return {
        .id = id, .enchant = static_cast<std::uint16_t>(enchant), .price = price, .usual = usual};
}

// When selling, less than a fifth of the usual price is suspicious (290 000 / 5 = 58 000 still
// passes), and so is less than the usual price in the line. When buying, it is more than five
// times as much: with a median of 200, 1000 passes and 1001 does not. A usual price of 0 means
// that none is known.
TEST(StorePrices, a_price_that_looks_like_a_mistake_is_found) {
    constexpr auto SELL = StoreKind::selling, BUY = StoreKind::buying;
    const struct {
        std::vector<int> seen;
        StoreKind kind;
        StoreLine line;
        std::int64_t usual;
        bool suspicious;
    } CASES[]{
        {{}, SELL, line(COIN, 57'999), 290'000, true},
        {{}, SELL, line(COIN, 58'000), 290'000, false},
        {{}, SELL, line(COIN, 1, 0, 1), 0, false},
        {{}, SELL, line(COIN, 58'000, 58'001), 290'000, true},
        {{}, SELL, line(BOW, 999, 1000), 1000, true},
        {{}, SELL, line(BOW, 0), 0, true},
        {{100, 300, 200}, BUY, line(BOW, 1000), 200, false},
        {{100, 300, 200}, BUY, line(BOW, 1001, 5000), 200, true},
        {{100, 200}, BUY, line(BOW, 1001), 200, true},
        {{}, BUY, line(BOW, 2'000'000'000), 0, false},
        {{2'000'000'000}, BUY, line(BOW, 2'147'483'647), 2'000'000'000, false},
    };
    for (const auto& it : CASES) {
        SeenPrices seen;
        for (const int price : it.seen) seen.remember(it.line.id, it.line.enchant, price);
        const PriceCheck check = check_price(it.kind, it.line, seen);
        EXPECT_EQ(check.usual, it.usual) << it.line.id << " for " << it.line.price;
        EXPECT_EQ(check.suspicious, it.suspicious) << it.line.id << " for " << it.line.price;
    }
}

TEST(StorePrices, the_last_ones_count) {
    SeenPrices seen;
    for (int i = 0; i < 24; ++i) seen.remember(BOW, 0, 10);
    // The median of all 37 prices would be 10; 500 comes out because the oldest no longer count.
    for (int i = 0; i < 13; ++i) seen.remember(BOW, 0, 500);
    EXPECT_EQ(seen.median(BOW, 0), 500);
    // One price is enough for a median in the table above, so the 0 shows that item 57 is left
    // out.
    seen.remember(57, 0, 3);
    EXPECT_EQ(seen.median(57, 0), 0);
}

}  // namespace
}  // namespace kv
