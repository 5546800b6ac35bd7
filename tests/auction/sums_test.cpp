/*
 * Checks the auction's arithmetic first and the price and time texts after it. Most tests walk a
 * table of inputs and expected results through one function, and pass the input to the assertion
 * where a failing row would be hard to tell. Sums that cannot be given are expected as an empty
 * optional, while typed prices use -1 for that. The text functions that need a node get the root
 * of a TestClient's tree; the sums need no client at all.
 */
#include "auction/sums.h"

#include <gtest/gtest.h>

#include "auction/price_texts.h"
#include "faces/item.h"
#include "support/test_client.h"

namespace kv {
namespace {

constexpr std::int64_t BILLION = 1'000'000'000;
constexpr std::int32_t CORAL = 1;

// A batch of 0 gives a lot that is not sold in batches, so its price is for the whole pile.
AuctionLot pile(std::int64_t amount, std::int64_t batch, std::int64_t price) {
    AuctionLot lot;
    lot.amount = amount, lot.batch = batch, lot.price = price, lot.in_batches = batch > 0;
    return lot;
}

TEST(AuctionSums, a_purchase_costs_its_whole_batches) {
    // Ten pieces in batches of 3 hold three whole batches: asking for 9 or for all 10 costs 3 *
    // 100 = 300, but 7 is neither whole batches nor the full pile. The last row would cost
    // 2'000'000 * 5000 billion = 10^19, more than 64 signed bits hold, so it is refused.
    const struct {
        AuctionLot lot;
        std::int64_t count;
        std::optional<std::int64_t> cost;
    } cases[]{{pile(10, 3, 100), 9, 300},
              {pile(10, 3, 100), 10, 300},
              {pile(10, 3, 100), 7, {}},
              {pile(10, 3, 100), 11, {}},
              {pile(10, 3, 100), 0, {}},
              {pile(2, 3, 100), 2, {}},
              {pile(5, 0, 700), 5, 700},
              {pile(5, 0, 700), 4, {}},
              {pile(2'000'000, 1, 5000 * BILLION), 2'000'000, {}}};
    for (const auto& [lot, count, cost] : cases) EXPECT_EQ(cost_of(lot, count), cost) << count;
}

TEST(AuctionSums, sums_are_exact_or_refused) {
    // The same 3 billion is refused in corals and accepted in MONEY, so the limit depends on the
    // currency.
    EXPECT_EQ(listing_sum(3, BILLION, CORAL), std::nullopt);
    EXPECT_EQ(listing_sum(3, BILLION, MONEY), 3 * BILLION);
    // The expected value is 2'147'483'647 squared, which still fits 64 bits; one more in the price
    // is refused, and so is a count of zero.
    EXPECT_EQ(order_sum(LARGEST_PRICE, LARGEST_PRICE), 4'611'686'014'132'420'609);
    EXPECT_EQ(order_sum(LARGEST_PRICE + 1, 1), std::nullopt);
    EXPECT_EQ(order_sum(1, 0), std::nullopt);
}

TEST(AuctionSums, much_money_is_paid_in_bars) {
    const AuctionConfig config;
    EXPECT_EQ(split_into_bars(2 * BILLION, MONEY, config), (BarSplit{0, 2 * BILLION}));
    // Exactly 2 billion stays money. One more turns 2 billion into 4 bars of 500 million each and
    // leaves 1 over.
    EXPECT_EQ(split_into_bars(2 * BILLION + 1, MONEY, config), (BarSplit{4, 1}));
    EXPECT_EQ(split_into_bars(3 * BILLION, CORAL, config), (BarSplit{0, 3 * BILLION}));
}

TEST(AuctionSums, taxes_are_exact) {
    // A sale tax is cut and a listing tax rounded up: 2.5% of 1'234'567 is 30'864.175, hence
    // 30'864 and 30'865. The 1.1% row must stay at 1100 both ways, though 1.1 has no exact double.
    // At 0.004% of a billion the listing tax is 40'000 and the sale tax 0, so the two do not take
    // tiny percentages alike.
    const struct {
        std::int64_t sum;
        double percent;
        std::int64_t of_sale, of_listing;
    } cases[]{{1'234'567, 2.5, 30'864, 30'865},
              {9999, 5, 499, 500},
              {10'000, 5, 500, 500},
              {100'000, 1.1, 1100, 1100},
              {1001, 2.5, 25, 26},
              {1, 100, 1, 1},
              {BILLION, 0.004, 0, 40'000},
              {BILLION, 0, 0, 0},
              {800, 0.125, 1, 1},
              {4000 * BILLION + 1, 5, 200 * BILLION, 200 * BILLION + 1}};
    for (const auto& [sum, percent, of_sale, of_listing] : cases) {
        EXPECT_EQ(sale_tax(sum, percent), of_sale) << sum;
        EXPECT_EQ(listing_tax(sum, percent), of_listing) << sum;
    }
    // The true product, about 9.999 * 10^18, exceeds INT64_MAX; the result must be this bounded
    // value, not an overflow.
    EXPECT_EQ(listing_tax(9999, 1e17), INT64_MAX / 100'000'000 + 1);
}

TEST(AuctionSums, an_order_takes_plain_items_of_the_bag) {
    // Each refusal below differs from the fitting item in one field, so it shows which field
    // decides.
    const AuctionOrder order{.item = CORAL, .least_enchant = 3};
    EXPECT_TRUE(fits(order, {.id = CORAL, .enchant = 3}));
    EXPECT_FALSE(fits(order, {.id = CORAL, .enchant = 2}));
    EXPECT_FALSE(fits(order, {.id = CORAL, .equipped = true, .enchant = 3}));
    EXPECT_FALSE(fits(order, {.id = CORAL, .enchant = 3, .aug1 = 7}));
}

// --- texts ---

TEST(AuctionPrices, are_cut_and_never_rounded_up) {
    TestClient client;
    const Node& from = client.tree.root();
    // Cut to one decimal below ten of a unit and to none above: 1999 gives 1.9 and 12'345 gives
    // 12. No unit follows the third, so 10^12 shows as 1000 of it.
    const std::pair<double, const char*> rough[]{
        {999, "999"},      {333.333, "333.33"}, {1000, "1к"},       {1999, "1.9к"},
        {12'345, "12к"},   {999'999, "999к"},   {1'000'000, "1кк"}, {2.5e9, "2.5ккк"},
        {1e12, "1000ккк"}, {-1500, "-1.5к"}};
    for (const auto& [price, text] : rough) EXPECT_EQ(rough_price(from, price), text);
    // Keeps up to three digits and drops trailing zeros: 12'345 gives 12.3, 1'234'567 gives 1.23.
    const std::pair<std::int64_t, const char*> shorter[]{{999, "999"},
                                                         {1500, "1.5к"},
                                                         {12'345, "12.3к"},
                                                         {1'234'567, "1.23кк"},
                                                         {2'147'483'647, "2.14ккк"},
                                                         {1'050'000, "1.05кк"},
                                                         {1000 * BILLION, "1000ккк"},
                                                         {-1500, "-1.5к"}};
    for (const auto& [price, text] : shorter) EXPECT_EQ(short_price(from, price), text);
    // Unlike the two above, this one rounds to hundredths, so 0.9999 becomes 1.00; a whole price
    // has no decimals.
    const std::pair<double, const char*> exact[]{
        {1234.5, "1 234.50"}, {333.333, "333.33"}, {0.9999, "1.00"}, {12, "12"}};
    for (const auto& [price, text] : exact) EXPECT_EQ(exact_price(price), text);
}

TEST(AuctionPrices, are_typed_with_thousands) {
    // Comma and point both work, as do Cyrillic and Latin letters. Empty input is 0, not a
    // mistake. A result must be whole: 1.05 thousand is 1050, but 1.2345 thousand is 1234.5 and
    // gives -1, as does a number too large for 64 bits.
    const std::pair<const char*, std::int64_t> cases[]{
        {"1,5к", 1500}, {"1.5кк", 1'500'000}, {"2 500", 2500}, {"1.05к", 1050},
        {".5к", 500},   {"0.001кк", 1000},    {"12К", 12'000}, {"3K", 3000},
        {"", 0},        {"1.5", -1},          {"1.2345к", -1}, {"1кккк", -1},
        {"к", -1},      {"-5", -1},           {"к1", -1},      {"999999999999999ккк", -1}};
    for (const auto& [typed, price] : cases) EXPECT_EQ(typed_price(typed), price) << typed;
}

TEST(AuctionPrices, time_left_has_two_parts) {
    TestClient client;
    // Half a minute shows as one minute rather than none, and 90'061 seconds, a day, an hour, a
    // minute and a second, keep the two largest parts.
    const std::pair<std::int64_t, const char*> cases[]{
        {0, "снимается"}, {30, "1м"}, {3660, "1ч 1м"}, {86'400, "1д 0ч"}, {90'061, "1д 1ч"}};
    for (const auto& [left, text] : cases)
        EXPECT_EQ(time_left(client.tree.root(), 1000 + left, 1000), text);
}

}  // namespace
}  // namespace kv
