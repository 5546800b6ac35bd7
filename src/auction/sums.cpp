/*
 * Works out prices, sums and taxes in 64-bit integers, with an empty optional where a trade can't
 * be made. Products go through product(), which rejects overflow, while the taxes split or
 * saturate their products instead. Percentages are turned into whole parts before use.
 */
#include "auction/sums.h"

#include <algorithm>

#include "engine/base/numbers.h"
#include "faces/item.h"

namespace kv {
namespace {

// Zero and negative factors are refused too, so a sum that exists is above 0.
std::optional<std::int64_t> product(std::int64_t a, std::int64_t b) {
    std::int64_t result = 0;
    if (a <= 0 || b <= 0 || __builtin_mul_overflow(a, b, &result)) return {};
    return result;
}

std::int64_t hundredths(double percent) { return rounded(percent * 100); }
constexpr std::int64_t WHOLE = 10'000;  // hundredths of a percent

}  // namespace

double unit_price(const AuctionLot& lot) {
    const std::int64_t pieces = lot.in_batches ? lot.batch : lot.amount;
    // At least 1, so a lot without pieces doesn't divide by zero.
    return static_cast<double>(lot.price) / static_cast<double>(std::max<std::int64_t>(pieces, 1));
}

std::int64_t least_count(const AuctionLot& lot) { return lot.in_batches ? lot.batch : lot.amount; }

// A batch lot's price is for one batch: with batches of 10 at 500, 30 pieces cost 1500, while 15
// out of 40 are refused. Other lots sell only whole.
std::optional<std::int64_t> cost_of(const AuctionLot& lot, std::int64_t count) {
    if (!lot.in_batches) return count == lot.amount ? std::optional(lot.price) : std::nullopt;
    if (count > lot.amount || (count % lot.batch != 0 && count != lot.amount)) return {};
    return product(count / lot.batch, lot.price);
}

std::optional<std::int64_t> listing_sum(std::int64_t count, std::int64_t unit_price,
                                        std::int32_t currency) {
    const auto sum = product(count, unit_price);
    // An empty optional compares less than a value, so a failed product passes the test and is
    // returned empty.
    return currency == MONEY || sum <= LARGEST_PRICE ? sum : std::nullopt;
}

std::optional<std::int64_t> order_sum(std::int64_t count, std::int64_t unit_price) {
    // With both factors within 32 bits the product can't overflow.
    if (count > LARGEST_PRICE || unit_price > LARGEST_PRICE) return {};
    return product(count, unit_price);
}

bool fits(const AuctionOrder& order, const ItemRecord& item) {
    return item.id == order.item && item.enchant >= order.least_enchant && !item.equipped &&
           !item.aug1 && !item.aug2 && item.count > 0;
}

BarSplit split_into_bars(std::int64_t sum, std::int32_t currency, const AuctionConfig& config) {
    // A sum equal to the limit is still paid without bars.
    if (currency != MONEY || config.bar_value <= 0 || sum <= config.bar_limit) return {0, sum};
    return {sum / config.bar_value, sum % config.bar_value};
}

bool payable(std::int64_t sum, std::int32_t currency, const AuctionConfig& config) {
    constexpr std::int64_t MOST_BARS = 1'000'000;
    return split_into_bars(sum, currency, config).bars <= MOST_BARS;
}

std::int64_t sale_tax(std::int64_t sum, double percent) {
    if (sum <= 0 || percent <= 0) return 0;
    const std::int64_t part = hundredths(percent);
    // Split so that sum * part can't overflow early. For 12,345 at 5%, part is 500: 1 * 500 + 2345
    // * 500 / 10,000 = 617.
    return sum / WHOLE * part + sum % WHOLE * part / WHOLE;
}

std::int64_t listing_tax(std::int64_t price, double percent) {
    if (price <= 0 || percent <= 0) return 0;
    constexpr std::int64_t MILLIONTHS = 1'000'000;  // of a percent, which the server may have
    constexpr std::int64_t ALL = 100 * MILLIONTHS;
    const std::int64_t part = rounded(percent * MILLIONTHS),
                       rest = saturated_product(price % ALL, part);
    // A remainder adds one: 101 at 5% is 5.05 and gives 6. Overflow stops at the largest value
    // instead of wrapping.
    return saturated_sum(saturated_product(price / ALL, part), rest / ALL + (rest % ALL > 0));
}

}  // namespace kv
