/*
 * Checks the filling of printf-like patterns whose text comes from translators, so a pattern may
 * not match its arguments. Arguments are converted to what the verb asks for, and a verb that
 * can't be served stays in the text as written.
 */
#include "engine/base/fill.h"

#include <gtest/gtest.h>

#include <limits>

#include "engine/base/value.h"

namespace kv {
namespace {

TEST(Fill, the_verbs_of_translated_patterns) {
    const std::string name = "Имя";
    EXPECT_EQ(fill("%s: %d из %d (100%%)", name, 5, 10'000'000'000),
              "Имя: 5 из 10000000000 (100%)");
    EXPECT_EQ(fill("%+d %+d %02d:%02d %5d|%03d", 3, -3, 7, 123, -42, -4), "+3 -3 07:123   -42|-04");
    // The value -0.25 lies exactly between two candidates and goes to the even digit, -0.2.
    EXPECT_EQ(fill("%.0f %.1f %.2f %+.1f", 2.6, -0.25, 1e3, 0.5), "3 -0.2 1000.00 +0.5");
    EXPECT_EQ(fill("%X %02X %x|%4s", 0xABC, 10, 255, "ёж"), "ABC 0A ff|  ёж");
    EXPECT_EQ(fill("%d", std::numeric_limits<std::int64_t>::min()), "-9223372036854775808");
    // The largest double has 309 digits before the point, and ".0" makes 311.
    EXPECT_EQ(fill("%.1f", std::numeric_limits<double>::max()).size(), 311);
}

TEST(Fill, a_translators_slip_harms_nothing) {
    EXPECT_EQ(fill("%s %d %n %5", "a"), "a %d %n %5");
    EXPECT_EQ(fill("50 % от %s, 7%", "5"), "50 % от 5, 7%");
    EXPECT_EQ(fill("%s, %s", "%d", "%%", 3), "%d, %%");  // what is put in is not read again
    EXPECT_EQ(fill("%"), "%");
    // An excessive width or precision leaves the verb unfilled.
    EXPECT_EQ(fill("%99999d|%.99f", 1, 2), "%99999d|%.99f");
}

TEST(Fill, an_argument_of_another_type_is_converted) {
    EXPECT_EQ(fill("%d %d %d %.1f", 2.9, "12", true, "1.25"), "2 12 1 1.2");
    EXPECT_EQ(fill("%s %s %s", 7, 1.5, false), "7 1.5 false");
    EXPECT_EQ(fill("%s", Value(Value::List{1, "b"})), "[1, \"b\"]");
}

}  // namespace
}  // namespace kv
