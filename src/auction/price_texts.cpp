/*
 * Turns prices, rates, times and goods into the texts that the auction shows, and reads a typed
 * price back into a number. Tiles and buttons share shortened(), which cuts digits off, while
 * exact prices keep two decimals. The functions hold no state; a node is passed in to reach the
 * language and the names of items. Writing and reading share one limit for the letters that stand
 * for thousands.
 */
#include "auction/price_texts.h"

#include <fmt/format.h>
#include <algorithm>
#include <cmath>

#include "auction/sums.h"
#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "kit/items.h"

namespace kv {
namespace {

constexpr int MOST_THOUSANDS = 3;

// Zeros go only after a point: "1.50" becomes "1.5" and "2.00" becomes "2", but "100" stays.
std::string without_zeros(std::string number) {
    if (number.find('.') == std::string::npos) return number;
    number.erase(number.find_last_not_of('0') + 1);
    if (number.ends_with('.')) number.pop_back();
    return number;
}

// The tolerance grows with the value: 0.00001 up to 1, about 0.02 at 1 999.5, and 0.5 at 50 000,
// from where on every value counts as whole.
bool is_whole(double value) {
    constexpr double CLOSE = 0.00001;
    return std::abs(value - std::round(value)) <= CLOSE * std::max(1.0, std::abs(value));
}

std::string with_decimals(double value) { return without_zeros(fmt::format("{:.2f}", value)); }

// With so many decimals below 10, and one less for each further digit. Never rounded up.
std::string shortened(const Node& from, std::int64_t value, int decimals) {
    // Negating as unsigned also works for the lowest 64-bit number, which has no positive
    // counterpart.
    const std::uint64_t size =
        value < 0 ? 0 - static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
    std::uint64_t unit = 1000;
    int times = 1;
    // The unit stops at three letters, so 5 000 000 000 000 becomes "5000ккк". It starts at 1 000,
    // so callers write smaller values themselves.
    for (; times < MOST_THOUSANDS && size / unit >= 1000; ++times) unit *= 1000;
    const std::uint64_t whole = size / unit;
    // With decimals at 2, 1 999 gives 1 and 999 / 10 = 99, so "1.99к". 12 345 has one decimal
    // left, 345 / 100 = 3, so "12.3к". 123 456 has none, so "123к".
    for (std::uint64_t digits = whole; digits >= 10; digits /= 10) --decimals;
    std::string number = std::to_string(whole);
    if (decimals > 0)
        number +=
            fmt::format(".{:0{}}", size % unit / (unit / (decimals == 1 ? 10 : 100)), decimals);
    return (value < 0 ? "-" : "") + without_zeros(number) + thousands(from, times);
}

}  // namespace

std::string thousands(const Node& from, int times) {
    const auto language = from.service<I18n>().current();
    const bool cyrillic = language == "ru" || language == "uk";
    std::string letters;
    for (int i = 0; i < times; ++i) letters += cyrillic ? "к" : "k";  // untranslated
    return letters;
}

std::string rough_price(const Node& from, double price) {
    if (std::abs(price) >= 1000) return shortened(from, saturated<std::int64_t>(price), 1);
    return is_whole(price) ? std::to_string(rounded(price)) : with_decimals(price);
}

std::string short_price(const Node& from, std::int64_t price) {
    return std::abs(price) < 1000 ? std::to_string(price) : shortened(from, price, 2);
}

std::string exact_price(double price) {
    if (is_whole(price)) return group_digits(rounded(price));
    // 1 999.5 becomes 199 950 hundredths, then "1 999" and "50"; the last zero stays here, unlike
    // in with_decimals().
    const std::int64_t hundredths = rounded(price * 100);
    return fmt::format("{}.{:02}", group_digits(hundredths / 100), hundredths % 100);
}

std::string exact_unit_price(const AuctionLot& lot) {
    // Must not be 0, as it divides below: read_lot() raises batch to 1 and refuses an amount of 0.
    // A price that divides evenly stays in integers: 1 000 for 4 pieces is 250.
    const std::int64_t pieces = lot.in_batches ? lot.batch : lot.amount;
    return lot.price % pieces == 0 ? group_digits(lot.price / pieces)
                                   : exact_price(unit_price(lot));
}

std::string percent_text(double percent) {
    return is_whole(percent) ? std::to_string(rounded(percent)) : with_decimals(percent);
}

std::int64_t typed_price(std::string_view typed) {
    constexpr std::int64_t INVALID = -1;
    // Lowering comes first, because the replacement below knows only the small Cyrillic letter.
    std::string number = text::replace(text::lower(text::trim(typed)), " ", "");
    number = text::replace(number, ",", ".");
    number = text::replace(number, "к", "k");  // untranslated
    if (number.empty()) return 0;
    // From the first k on there may be nothing but k, so "1k5" is refused. For "1.5кк", end is 3
    // and letters is 2.
    const std::size_t end = std::min(number.find('k'), number.size());
    const std::size_t letters = number.size() - end;
    if (letters > MOST_THOUSANDS || number.find_first_not_of('k', end) != std::string::npos)
        return INVALID;
    number.resize(end);

    // For "1.5кк", point is 1 and decimals is "5"; joined with 6 - 1 = 5 zeros they make 1500000.
    const std::size_t point = std::min(number.find('.'), number.size());
    const std::string decimals = number.substr(std::min(point + 1, number.size()));
    constexpr std::size_t MOST_DIGITS = 15;
    const auto digits = [](std::string_view part) {
        return part.find_first_not_of("0123456789") == std::string_view::npos;
    };
    const bool has_point = point < number.size();
    // A point needs a letter after it, and each letter allows three decimals: "1.234к" is 1 234,
    // but "1.5" and "1.2345к" are refused. ".5к" gives 500; a lone "к" is no price.
    if (number.empty() || point > MOST_DIGITS || !digits(number.substr(0, point)) ||
        !digits(decimals) || (has_point && letters == 0) || decimals.size() > 3 * letters)
        return INVALID;
    // The decimals move before the point as far as the letters reach.
    number = number.substr(0, point) + decimals + std::string(3 * letters - decimals.size(), '0');
    std::int64_t value = 0;
    // Up to 15 digits, and 9 more from the letters, can exceed 64 bits, so each step is checked.
    for (const char digit : number)
        if (__builtin_mul_overflow(value, 10, &value) ||
            __builtin_add_overflow(value, digit - '0', &value))
            return INVALID;
    return value;
}

std::string time_left(const Node& from, std::int64_t until, std::int64_t now) {
    constexpr std::int64_t MINUTE = 60, HOUR = 3600, DAY = 86'400;
    const auto& i18n = from.service<I18n>();
    // Two units at most, rounded down: 90 000 seconds are 1 day and 1 hour. The last minute shows
    // 1 and not 0.
    const std::int64_t left = saturated_sum(until, -now);
    if (left <= 0) return i18n.t("снимается");
    if (left >= DAY) return i18n.t("%dд %dч", left / DAY, left % DAY / HOUR);
    if (left >= HOUR) return i18n.t("%dч %dм", left / HOUR, left % HOUR / MINUTE);
    return i18n.t("%dм", std::max<std::int64_t>(left / MINUTE, 1));
}

std::string currency_word(const Node& from, std::int32_t currency) {
    return currency == MONEY ? from.service<I18n>().t("кест") : item_name(from, currency);
}

std::string currency_title(const Node& from, std::int32_t currency) {
    return currency == MONEY ? from.service<I18n>().t("Кеста") : item_name(from, currency);
}

std::string order_title(const Node& from, const AuctionOrder& order) {
    const std::string name = item_name(from, order.item);
    if (order.least_enchant <= 0) return name;
    return name + " " + from.service<I18n>().t("от +%d", order.least_enchant);
}

std::string package_title(const Node& from, const AuctionPackage& package) {
    constexpr std::size_t NAMED = 3;
    std::string title;
    for (std::size_t i = 0; i < std::min(NAMED, package.items.size()); ++i) {
        const AuctionItem& item = package.items[i];
        title += (i ? ", " : "") + item_name(from, item.item, item.enchant);
        if (item.amount > 1) title += " x" + group_digits(item.amount);
    }
    // Counts entries, not pieces: of five items three are named, and the others become "и ещё 2".
    if (package.items.size() > NAMED)
        return from.service<I18n>().t("%s и ещё %d", title, package.items.size() - NAMED);
    return title;
}

}  // namespace kv
