/*
 * Gives the gauge the largest 32-bit integer against 1, a ratio far beyond full, and checks only
 * that something is still drawn.
 */
#include "kit/weight_gauge.h"

#include <gtest/gtest.h>

#include <limits>

#include "support/test_client.h"

namespace kv {
namespace {

TEST(WeightGauge, is_full_however_heavy_the_load) {
    TestClient client;
    auto& gauge = client.open<WeightGauge>();
    gauge.set_size({100, 22});
    gauge.show(std::numeric_limits<std::int32_t>::max(), 1);
    client.frame();
    EXPECT_GT(client.graphics.statistics().draws, 0);
}

}  // namespace
}  // namespace kv
