/*
 * Packs a nested record into bytes and expects an equal one back, with whole numbers up to both
 * ends of 64 bits.
 */
#include "engine/base/binary.h"

#include <gtest/gtest.h>

#include <limits>

namespace kv {
namespace {

TEST(Binary, every_value_comes_back_as_it_was) {
    using Limits = std::numeric_limits<std::int64_t>;
    const Value record = Value::Map{
        {"имя", std::string(300, 'x')},
        {"wholes", Value::List{0, -1, 63, 64, -65, 1 << 20, Limits::min(), Limits::max()}},
        {"others", Value::List{nullptr, true, false, 1.0, -0.1, Vec2{1.5f, -2}, ""}},
        {"", Value::Map{{"deeper", Value::List{Value::Map{}, Value::List{}}}}},
    };
    const Bytes packed = to_binary(record);
    EXPECT_EQ(from_binary(packed), record);
    // Small wholes have to stay short: -64 takes two bytes in all.
    EXPECT_EQ(to_binary(-64).size(), 2);
}

}  // namespace
}  // namespace kv
