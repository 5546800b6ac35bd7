/*
 * Checks what a Value gives when it is read as another type, compared, copied and written as text.
 * A table runs the four conversions on each input with recognisable defaults, so a refusal shows
 * as -1 or "none". The other tests fix strict comparison, copies that share nothing, lookups that
 * find nothing, and the three notations.
 */
#include "engine/base/value.h"

#include <gtest/gtest.h>

#include <limits>

namespace kv {
namespace {

TEST(Value, conversions_give_the_default_for_what_cannot_be_converted) {
    struct Case {
        Value value;
        std::int64_t whole;
        double real;
        std::string text;
        bool flag;
    };
    const double infinite = std::numeric_limits<double>::infinity();
    const Case cases[] = {
        {nullptr, -1, -1, "none", true},
        {false, 0, 0, "false", false},
        {7, 7, 7, "7", true},
        {-2.9, -2, -2.9, "-2.9", true},
        {1.0, 1, 1, "1.0", true},
        {infinite, std::numeric_limits<std::int64_t>::max(), infinite, "inf", true},
        {"12", 12, 12, "12", true},
        {"12 шт.", -1, -1, "12 шт.", true},
        {Value::List{1}, -1, -1, "none", true},
    };
    for (const auto& [value, whole, real, text, flag] : cases) {
        EXPECT_EQ(value.as_int(-1), whole) << text;
        EXPECT_EQ(value.as_real(-1), real) << text;
        EXPECT_EQ(value.as_text("none"), text);
        EXPECT_EQ(value.as_bool(true), flag) << text;
    }
    // NaN stands outside the table because it equals nothing, not even itself, so EXPECT_EQ on the
    // real column would fail.
    EXPECT_EQ(Value(std::nan("")).as_int(-1), -1);
}

TEST(Value, comparing_is_exact_and_copies_are_deep) {
    // The type counts as well as the number: 1 and 1.0 differ although both convert to the same
    // whole number.
    EXPECT_NE(Value(1), Value(1.0));
    EXPECT_NE(Value(0), Value(false));
    EXPECT_NE(Value(), Value(0));

    Value::Map spots{{"big", Value::List{Vec2{1, 2}, "x"}}};
    const Value kept = spots;
    spots["big"] = 5;
    EXPECT_EQ(kept["big"][0], Value(Vec2{1, 2}));
    // The list has two elements, so index 2 is one past its end. Both this and a missing key read
    // as null, which lets lookups be chained without a check at each step.
    EXPECT_TRUE(kept["big"][2].is_null());
    EXPECT_TRUE(kept["small"]["deeper"].is_null());
}

TEST(Value, text_for_the_log_and_for_files) {
    const Value value = Value::Map{
        {"список", Value::List{1, 1.0, 1e22, "a \"b\"\n\x01", true, nullptr}},
        {"точка", Vec2{0.1f, 40}},
        {"none", std::numeric_limits<double>::infinity()},
        {"", Value::List{}},
    };
    const std::string list =
        R"({"список": [1, 1.0, 1e+22, "a \"b\"\n\u0001", true, null], "точка": )";
    // From here on the notations part: infinity stays inf here but becomes 0.0 in the other two.
    EXPECT_EQ(to_text(value), list + R"((0.1, 40.0), "none": inf, "": []})");
    EXPECT_EQ(to_text(value, Notation::json), list + R"([0.1, 40.0], "none": 0.0, "": []})");
    EXPECT_EQ(to_text(value, Notation::config), list + R"(point(0.1, 40.0), "none": 0.0, "": []})");
    EXPECT_EQ(to_text("a \"b\""), "a \"b\"");
}

}  // namespace
}  // namespace kv
