#pragma once

#include <optional>

#include "auction/records.h"

// The auction's arithmetic. Sums are exact; nothing means that the trade is impossible.
namespace kv {

struct ItemRecord;

// Of a piece, or in other things than money.
inline constexpr std::int64_t LARGEST_PRICE = INT32_MAX;
inline constexpr std::int64_t LARGEST_PACKAGE_PRICE = 999'999'999'999;

double unit_price(const AuctionLot& lot);
std::int64_t least_count(const AuctionLot& lot);  // that can be bought
std::optional<std::int64_t> cost_of(const AuctionLot& lot, std::int64_t count);

std::optional<std::int64_t> listing_sum(std::int64_t count, std::int64_t unit_price,
                                        std::int32_t currency);
std::optional<std::int64_t> order_sum(std::int64_t count, std::int64_t unit_price);
bool fits(const AuctionOrder& order, const ItemRecord& item);

struct BarSplit {
    std::int64_t bars{}, rest{};
    friend bool operator==(const BarSplit&, const BarSplit&) = default;
};
// Not in more bars than anybody has.
bool payable(std::int64_t sum, std::int32_t currency, const AuctionConfig& config);
BarSplit split_into_bars(std::int64_t sum, std::int32_t currency, const AuctionConfig& config);

std::int64_t sale_tax(std::int64_t sum, double percent);       // rounded down
std::int64_t listing_tax(std::int64_t price, double percent);  // rounded up

}  // namespace kv
