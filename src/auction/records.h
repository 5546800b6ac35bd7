#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "faces/item.h"

// What the auction consists of, and the lines of text in which the server tells it. Times are in
// seconds since 1970. Readers give nothing for a record that breaks its rules.
namespace kv {

struct AuctionItem {
    std::int32_t item{}, enchant{};
    std::int64_t amount{};
    std::int32_t aug1{}, aug2{};  // augmentation options; 0: none
    friend bool operator==(const AuctionItem&, const AuctionItem&) = default;
};

struct AuctionLot : AuctionItem {
    std::int64_t id{};
    std::int32_t currency{};  // kind of item
    std::int64_t price{};     // of a batch, where there are batches, else of the whole lot
    std::int64_t batch = 1;   // pieces
    bool in_batches{};        // can be bought in parts
    std::string seller;
    std::int32_t skill{}, skill_level{};  // of its augmentation; 0: none
    std::int64_t expires{};
    bool mine{};
};
std::optional<AuctionLot> read_lot(std::string_view record);

struct AuctionPackage {  // is bought as a whole
    static constexpr std::size_t MOST_ITEMS = 32;
    std::int64_t id{};
    std::string seller;
    std::int64_t price{};
    std::int64_t expires{};
    bool mine{};
    std::vector<AuctionItem> items;
};
std::optional<AuctionPackage> read_package(std::string_view record);

struct AuctionOrder {  // somebody wants to buy
    std::int64_t id{};
    std::int32_t item{}, least_enchant{};
    std::int64_t left{}, total{};  // pieces
    std::int64_t unit_price{};
    std::string buyer;
    std::int64_t expires{};
    bool mine{};
};
std::optional<AuctionOrder> read_order(std::string_view record);

struct AuctionFavourite {  // the player hears when such an item comes on sale
    std::int32_t item{}, least_enchant{};
    std::int64_t most_price{};  // of a piece; 0: any
    std::int32_t currency{};    // 0: any
};
std::optional<AuctionFavourite> read_favourite(std::string_view record);

struct AuctionSale {
    std::int64_t time{}, count{}, unit_price{};
    std::int32_t currency{};
};
std::optional<AuctionSale> read_sale(std::string_view record);

struct AuctionHistory {  // of the last thirty days
    std::int32_t item{}, enchant{};
    std::int64_t sales{};
    std::int64_t average{}, least{}, most{};  // of a piece
    std::int32_t currency = MONEY;
    std::vector<AuctionSale> last;
};

struct AuctionConfig {
    struct Fee {  // so many items of a kind
        std::int32_t item{};
        std::int64_t count{};
    };
    std::int64_t shortest_query = 3;
    std::int64_t days = 6;  // that a lot stays
    std::vector<std::int32_t> currencies{MONEY}, batch_currencies{MONEY};
    Fee fee, augmented_fee, refund_fee;
    double tax = 0, augmented_tax = 0;  // percent of the price, for putting something on sale

    // Sums of money beyond a limit are paid in bars.
    std::int32_t bar = 3470;
    std::int64_t bar_value = 500'000'000, bar_limit = 2'000'000'000;

    // The server's larger auction has packages and orders, and takes its tax from what was sold.
    bool extended = false;
    double sale_tax = 0;  // percent
    std::int64_t sale_days = 14;
    std::int64_t most_lots = 50, most_packages = 10, most_orders = 20, package_items = 8;
};
// What the fields say, on top of what was known.
AuctionConfig read_config(AuctionConfig known, const std::vector<std::string>& fields);

// --- a page of a list ---

using AuctionRow = std::variant<AuctionLot, AuctionPackage, AuctionOrder>;

struct AuctionList {
    std::string type = "all";  // "all" lots, "pkg" packages, "orders", or "my" own ones
    std::int64_t page = 0, pages = 1, total = 0;
    std::vector<AuctionRow> rows;
};

// A whole number, or -1 for any other text.
std::int64_t auction_number(std::string_view text);

}  // namespace kv
