/*
 * Checks arithmetic that stops at the limits of a type instead of wrapping around, and the readers
 * that turn text into numbers. The readers differ in patience: the strict ones want the whole text
 * to be a number, the leading ones take what stands at the start, and the one for typed amounts
 * picks digits out of the clutter. The tables run the same texts through the readers side by side.
 */
#include "engine/base/numbers.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

constexpr std::int64_t MOST = std::numeric_limits<std::int64_t>::max();
constexpr std::int64_t LEAST = std::numeric_limits<std::int64_t>::min();

TEST(Numbers, amounts_stop_at_the_limits) {
    // The true product is 10 to the 19th, above the limit of about 9.22 times 10 to the 18th.
    EXPECT_EQ(saturated_product(2'000'000, 5'000'000'000'000), MOST);
    EXPECT_EQ(saturated_product(-2'000'000, 5'000'000'000'000), LEAST);
    EXPECT_EQ(saturated_product(3, -4), -12);
    EXPECT_EQ(saturated_sum(MOST, 1), MOST);
    EXPECT_EQ(saturated_sum(-2, LEAST), LEAST);
    // The limits are not symmetric: their sum is -1 and needs no clamping.
    EXPECT_EQ(saturated_sum(MOST, LEAST), -1);

    EXPECT_EQ(saturated<int>(3'000'000'000), 2147483647);
    EXPECT_EQ(saturated<std::uint8_t>(-1), 0);
    // Conversion from a real number drops the fraction towards zero, and NaN becomes 0. Halves in
    // rounded go away from zero instead.
    EXPECT_EQ(saturated<int>(-2.9), -2);
    EXPECT_EQ(saturated<std::int64_t>(1e300), MOST);
    EXPECT_EQ(saturated<std::int64_t>(std::nan("")), 0);
    EXPECT_EQ(rounded(2.5), 3);
    EXPECT_EQ(rounded(-2.5), -3);
}

TEST(Numbers, readers_of_whole_numbers) {
    struct Case {
        std::string_view text;
        // None means "not a number as a whole". A number too large is still a number and gives the
        // nearest limit.
        std::optional<std::int64_t> strict;
        // With no number to be found both give 0. They part on "1 000 000", where leading stops at
        // the first blank and typed reads on, and on "5-3", where typed skips the inner minus and
        // gives 53. A point ends both.
        std::int64_t leading, typed;
    };
    constexpr auto NONE = std::nullopt;
    const Case cases[] = {
        {"42", 42, 42, 42},
        {"-7", -7, -7, -7},
        {"+7", 7, 7, 7},
        {"", NONE, 0, 0},
        {"-", NONE, 0, 0},
        {" 5", NONE, 5, 5},
        {"12px", NONE, 12, 12},
        {"1 000 000", NONE, 1, 1'000'000},
        {"x12", NONE, 0, 12},
        {"12.9", NONE, 12, 12},
        {"5-3", NONE, 5, 53},
        {"9223372036854775807", MOST, MOST, MOST},
        {"99999999999999999999", MOST, MOST, MOST},
        {"-99999999999999999999", LEAST, LEAST, LEAST},
    };
    for (const auto& [text, strict, leading, typed] : cases) {
        EXPECT_EQ(strict_int(text), strict) << text;
        EXPECT_EQ(leading_int(text), leading) << text;
        EXPECT_EQ(typed_amount(text), typed) << text;
    }
}

TEST(Numbers, readers_of_reals_give_finite_numbers_only) {
    struct Case {
        std::string_view text;
        // Unlike whole numbers, a real one that is too large, such as 1e999, is refused and not
        // clamped, and its leading value is 0.
        std::optional<double> strict;
        double leading;
    };
    constexpr auto NONE = std::nullopt;
    const Case cases[] = {
        {"2.5", 2.5, 2.5},
        {"-.5", -0.5, -0.5},
        {"+1e3", 1000, 1000},
        {"7", 7, 7},
        {"1e", NONE, 1},
        {"1,5", NONE, 1},
        {"50%", NONE, 50},
        {" 1", NONE, 1},
        {"inf", NONE, 0},
        {"nan", NONE, 0},
        {"1e999", NONE, 0},
        {"0x10", NONE, 0},
        {"5e-324", 5e-324, 5e-324},
        {"", NONE, 0},
        {".", NONE, 0},
        {"--1", NONE, 0},
    };
    for (const auto& [text, strict, leading] : cases) {
        EXPECT_EQ(strict_real(text), strict) << text;
        EXPECT_EQ(leading_real(text), leading) << text;
    }
}

TEST(Numbers, between_commas) {
    // Each part between commas is read by its start, so " 12 m" gives 12 and "x" gives 0. Empty
    // text gives an empty list, not a single 0.
    EXPECT_EQ(leading_reals("-3.5, 12 m,x"), (std::vector<float>{-3.5f, 12, 0}));
    EXPECT_TRUE(leading_reals("").empty());
}

}  // namespace
}  // namespace kv
