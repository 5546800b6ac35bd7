/*
 * Reads lots, packages, orders, favourites, past sales and settings from the server's text.
 * Readers of records split the text with Fields, test the number of fields and the values that
 * must be there, and give nothing when a test fails. Separators nest: ";" between fields, ","
 * within a field, ":" within a packed item. The tests rely on auction_number() giving -1 for
 * unreadable text.
 */
#include "auction/records.h"

#include <algorithm>

#include "engine/base/numbers.h"
#include "engine/base/text.h"

namespace kv {
namespace {

// Reading past the end gives "", so number() is -1, count() and id() are 0 and flag() is false.
// Optional fields at the end therefore need no test of their own, and all_counts() fails on a
// missing field as on a negative one.
class Fields {
public:
    Fields(std::string_view record, const char* separator)
        : fields_(text::split(record, separator)) {}

    std::size_t size() const { return fields_.size(); }
    std::string at(std::size_t i) const { return i < fields_.size() ? fields_[i] : ""; }
    std::int64_t number(std::size_t i) const { return auction_number(at(i)); }
    std::int64_t count(std::size_t i) const { return std::max<std::int64_t>(number(i), 0); }
    std::int32_t id(std::size_t i) const { return saturated<std::int32_t>(count(i)); }
    std::string name(std::size_t i) const {
        constexpr std::size_t LONGEST = 40;
        return text::cut(text::trim(at(i)), LONGEST);
    }
    bool flag(std::size_t i) const { return number(i) == 1; }
    bool all_counts(std::size_t n) const {  // in the first n fields
        for (std::size_t i = 0; i < n; ++i)
            if (number(i) < 0) return false;
        return true;
    }

private:
    std::vector<std::string> fields_;
};

// Three parts are required, the two augmentation options may be absent: "12:3:5" is item 12 with
// enchantment 3, five pieces, not augmented.
std::optional<AuctionItem> read_packed(std::string_view part) {
    const Fields in(part, ":");
    if (in.size() < 3 || in.number(0) <= 0 || in.number(1) < 0 || in.number(2) <= 0) return {};
    return AuctionItem{in.id(0), in.id(1), in.number(2), in.id(3), in.id(4)};
}

AuctionConfig::Fee read_fee(std::string_view field) {
    const Fields in(field, ",");
    return {in.id(0), in.count(1)};
}

double read_percent(std::string_view field) {
    return std::max(strict_real(field).value_or(0), 0.0);
}

// Keeps the order, and drops repeats and whatever is no positive number: "5,x,5,7" gives 5 and 7.
// With nothing usable the known list stays.
void read_kinds(std::vector<std::int32_t>& kinds, std::string_view field) {
    std::vector<std::int32_t> read;
    for (const std::string& part : text::split(field, ",", text::Empty::drop))
        if (const auto id = saturated<std::int32_t>(auction_number(part));
            id > 0 && std::ranges::find(read, id) == read.end())
            read.push_back(id);
    if (!read.empty()) kinds = std::move(read);
}

void read_pair(AuctionConfig& config, const std::string& key, const std::string& value) {
    // A further count needs only a row here. A value that is negative or no number leaves its
    // setting as it was, and an unknown key matches nothing.
    constexpr std::pair<std::string_view, std::int64_t AuctionConfig::*> COUNTS[]{
        {"wt_term", &AuctionConfig::sale_days},
        {"wt_max_sell", &AuctionConfig::most_lots},
        {"wt_max_pkg", &AuctionConfig::most_packages},
        {"wt_max_orders", &AuctionConfig::most_orders},
        {"wt_pkg_items", &AuctionConfig::package_items}};
    if (key == "wt") config.extended = value == "1" || value == "true";
    if (key == "wt_tax") config.sale_tax = std::min(read_percent(value), 100.0);
    const std::int64_t count = auction_number(value);
    for (const auto& [name, member] : COUNTS)
        if (key == name && count >= 0) config.*member = count;
}

}  // namespace

std::int64_t auction_number(std::string_view text) {
    return strict_int(text::trim(text)).value_or(-1);
}

std::optional<AuctionLot> read_lot(std::string_view record) {
    const Fields in(record, ";");
    // Fields 0 to 13 must exist; 14 and 15, the augmentation options, may be missing and are then
    // 0. The first eight must be numbers not below 0.
    constexpr std::size_t LEAST = 14, COUNTS = 8;
    if (in.size() < LEAST || !in.all_counts(COUNTS)) return {};
    AuctionLot lot{{in.id(1), in.id(2), in.number(3), in.id(14), in.id(15)}};
    lot.id = in.number(0);
    lot.currency = in.id(4);
    lot.price = in.number(5);
    // 0 becomes 1, because exact_unit_price() divides by it.
    lot.batch = std::max<std::int64_t>(in.number(6), 1);
    lot.in_batches = in.number(7) != 0;
    lot.seller = in.name(8);
    lot.skill = in.id(9);
    lot.skill_level = in.id(10);
    lot.expires = in.count(12);
    lot.mine = in.flag(13);
    // all_counts() lets zeros through, so they are refused here where a lot needs a value. An
    // enchantment of 0 is fine.
    if (!lot.id || !lot.item || !lot.amount || !lot.currency || !lot.price) return {};
    return lot;
}

std::optional<AuctionPackage> read_package(std::string_view record) {
    const Fields in(record, ";");
    constexpr std::size_t LEAST = 7;
    if (in.size() < LEAST || in.number(0) <= 0 || in.number(2) <= 0) return {};
    AuctionPackage package{.id = in.number(0),
                           .seller = in.name(1),
                           .price = in.number(2),
                           .expires = in.count(4),
                           .mine = in.flag(5)};
    // A broken item is skipped without losing the package, and items beyond MOST_ITEMS are left
    // out.
    for (const std::string& part : text::split(in.at(6), ",", text::Empty::drop))
        if (const auto item = read_packed(part);
            item && package.items.size() < AuctionPackage::MOST_ITEMS)
            package.items.push_back(*item);
    // PackageSheet reads items[0], so a package without a readable item must not get through.
    if (package.items.empty()) return {};
    return package;
}

std::optional<AuctionOrder> read_order(std::string_view record) {
    const Fields in(record, ";");
    constexpr std::size_t LEAST = 10, COUNTS = 6;
    if (in.size() < LEAST || !in.all_counts(COUNTS)) return {};
    // left is held to total: 12 left of 10 reads as 10. It may be 0, unlike the fields tested
    // below.
    AuctionOrder order{.id = in.number(0),
                       .item = in.id(1),
                       .least_enchant = in.id(2),
                       .left = std::min(in.number(3), in.number(4)),
                       .total = in.number(4),
                       .unit_price = in.number(5),
                       .buyer = in.name(6),
                       .expires = in.count(8),
                       .mine = in.flag(9)};
    if (!order.id || !order.item || !order.total || !order.unit_price) return {};
    return order;
}

// Four fields must be present, but only the item must be positive. The others become 0 when
// unreadable, which for price and currency means any.
std::optional<AuctionFavourite> read_favourite(std::string_view record) {
    const Fields in(record, ";");
    constexpr std::size_t LEAST = 4;
    if (in.size() < LEAST || in.number(0) <= 0) return {};
    return AuctionFavourite{in.id(0), in.id(1), in.count(2), in.id(3)};
}

std::optional<AuctionSale> read_sale(std::string_view record) {
    const Fields in(record, ";");
    constexpr std::size_t LEAST = 4;
    if (in.size() < LEAST || in.number(0) < 0 || in.number(1) <= 0 || in.number(2) < 0 ||
        in.number(3) <= 0)
        return {};
    return AuctionSale{in.number(0), in.number(1), in.number(2), in.id(3)};
}

AuctionConfig read_config(AuctionConfig config, const std::vector<std::string>& fields) {
    const auto field = [&fields](std::size_t i) { return i < fields.size() ? fields[i] : ""; };
    // A missing, unreadable or negative field leaves the known value.
    const auto count = [&field](std::int64_t& value, std::size_t i) {
        if (const std::int64_t read = auction_number(field(i)); read >= 0) value = read;
    };
    count(config.shortest_query, 2);
    count(config.days, 4);
    read_kinds(config.currencies, field(5));
    read_kinds(config.batch_currencies, field(6));
    config.fee = read_fee(field(7));
    config.augmented_fee = read_fee(field(8));
    config.tax = read_percent(field(9));
    config.augmented_tax = read_percent(field(10));
    config.refund_fee = read_fee(field(11));
    const Fields bar(field(12), ",");
    // The three belong together: unless all are above 0, none is changed.
    if (bar.number(0) > 0 && bar.number(1) > 0 && bar.number(2) > 0) {
        config.bar = bar.id(0);
        config.bar_value = bar.number(1);
        config.bar_limit = bar.number(2);
    }
    constexpr std::size_t ONLY_PAIRS = 2;  // the kind of the line, and one field
    // Must come before the pairs: a long line first switches extended off, and a "wt" pair in it
    // can switch it on again. A line of at most two fields changes it only by such a pair.
    if (fields.size() > ONLY_PAIRS) config.extended = false;
    // Pairs may stand in any field after the first. Parts without "=" or without a key are passed
    // over, and only the first "=" divides.
    for (std::size_t i = 1; i < fields.size(); ++i)
        for (const std::string& pair : text::split(fields[i], ";", text::Empty::drop))
            if (const std::size_t sign = pair.find('='); sign != std::string::npos && sign > 0)
                read_pair(config, text::trim(pair.substr(0, sign)),
                          text::trim(pair.substr(sign + 1)));
    return config;
}

}  // namespace kv
