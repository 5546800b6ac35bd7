#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

namespace kv {

// The nearest value that the integer type can hold; 0 for "not a number". Cuts fractions.
template <std::integral To>
constexpr To saturated(double value) {
    using Limits = std::numeric_limits<To>;
    if (value != value) return 0;
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
    return static_cast<To>(value);
}
template <std::integral To>
constexpr To saturated(std::integral auto value) {
    using Limits = std::numeric_limits<To>;
    if (std::cmp_less(value, Limits::min())) return Limits::min();
    if (std::cmp_greater(value, Limits::max())) return Limits::max();
    return static_cast<To>(value);
}

// Amounts and times go through these: the nearest possible result instead of an overflow.
constexpr std::int64_t saturated_sum(std::int64_t a, std::int64_t b) {
    std::int64_t sum = 0;
    if (!__builtin_add_overflow(a, b, &sum)) return sum;
    return a < 0 ? std::numeric_limits<std::int64_t>::min()
                 : std::numeric_limits<std::int64_t>::max();
}
constexpr std::int64_t saturated_product(std::int64_t a, std::int64_t b) {
    std::int64_t product = 0;
    if (!__builtin_mul_overflow(a, b, &product)) return product;
    return (a < 0) != (b < 0) ? std::numeric_limits<std::int64_t>::min()
                              : std::numeric_limits<std::int64_t>::max();
}

// Halves go away from zero.
inline std::int64_t rounded(double value) { return saturated<std::int64_t>(std::round(value)); }

// Readers of numbers in text. None looks at the locale, none gives an infinite number, and whole
// numbers beyond 64 bits become the nearest possible one.

// The whole text is one decimal number with an optional sign; a real may have an exponent.
std::optional<std::int64_t> strict_int(std::string_view text);
std::optional<double> strict_real(std::string_view text);

// The number that the text starts with, after any blanks; 0 when there is none.
std::int64_t leading_int(std::string_view text);
double leading_real(std::string_view text);
std::vector<float> leading_reals(std::string_view list);  // between commas

// What a player typed or a page's author wrote: the digits before the first point, all other signs
// skipped. A minus before the first digit counts.
std::int64_t typed_amount(std::string_view text);

}  // namespace kv
