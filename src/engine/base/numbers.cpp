/*
 * Reads numbers from text in two steps. The take functions cut a sign and a number off the front
 * of a view, so what is left shows how far they got. The strict readers then demand that nothing
 * is left; the leading ones skip blanks first, ignore the rest and turn a missing number into 0.
 */
#include "engine/base/numbers.h"

#include <charconv>
#include <string>

#include "engine/base/text.h"

namespace kv {
namespace {

bool is_digit(char c) { return c >= '0' && c <= '9'; }

// Takes a sign off the text; true for a minus.
bool take_sign(std::string_view& text) {
    const bool signed_text = text.starts_with('-') || text.starts_with('+');
    const bool negative = text.starts_with('-');
    if (signed_text) text.remove_prefix(1);
    return negative;
}

// Take the number that the text starts with off it; empty when it starts with none.
std::optional<std::int64_t> take_int(std::string_view& text) {
    const std::int64_t sign = take_sign(text) ? -1 : 1;
    if (text.empty() || !is_digit(text.front())) return std::nullopt;
    std::int64_t value = 0;
    // The sign goes into each digit, not onto the finished number, so the lowest 64-bit value is
    // reached without saturating on the way: "-12" goes 0, -1, -12.
    for (; !text.empty() && is_digit(text.front()); text.remove_prefix(1))
        value = saturated_sum(saturated_product(value, 10), sign * (text.front() - '0'));
    return value;
}

std::optional<double> take_real(std::string_view& text) {
    const double sign = take_sign(text) ? -1 : 1;
    // Keeps out what from_chars would accept by itself: a second minus, as in "--5", and the words
    // inf and nan.
    if (text.empty() || (!is_digit(text.front()) && text.front() != '.')) return std::nullopt;
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc{} || !std::isfinite(value)) return std::nullopt;
    text.remove_prefix(end - text.data());
    return sign * value;
}

void skip_blanks(std::string_view& text) {
    while (!text.empty() && static_cast<unsigned char>(text.front()) <= ' ') text.remove_prefix(1);
}

}  // namespace

std::optional<std::int64_t> strict_int(std::string_view text) {
    const auto value = take_int(text);
    return text.empty() ? value : std::nullopt;
}

std::optional<double> strict_real(std::string_view text) {
    const auto value = take_real(text);
    return text.empty() ? value : std::nullopt;
}

std::int64_t leading_int(std::string_view text) {
    skip_blanks(text);
    return take_int(text).value_or(0);
}

double leading_real(std::string_view text) {
    skip_blanks(text);
    return take_real(text).value_or(0);
}

std::vector<float> leading_reals(std::string_view list) {
    std::vector<float> numbers;
    for (const std::string& part : text::split(list, ",", text::Empty::drop))
        numbers.push_back(static_cast<float>(leading_real(part)));
    return numbers;
}

std::int64_t typed_amount(std::string_view text) {
    std::string digits;
    // Stops before the point, so "1,234.50" gives 1234. A minus counts only while nothing has been
    // kept, so "5-3" gives 53.
    for (const char c : text.substr(0, text.find('.')))
        if (is_digit(c) || (c == '-' && digits.empty())) digits += c;
    return leading_int(digits);
}

}  // namespace kv
