/*
 * Checks a table of levels and total experience against the share of the level that is done.
 */
#include "kit/experience.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(Experience, counts_from_the_start_of_the_level) {
    // Level 1 runs from 0 to 68, so 34 is half; totals outside of a level are clamped to 0 or 1.
    constexpr struct {
        int level;
        std::int64_t experience;
        float share;
    } CASES[]{{1, 0, 0},
              {1, 34, 0.5f},
              {2, 68, 0},
              {2, 363, 1},
              {2, 0, 0},
              {2, 1'000, 1},
              {0, 50, 0},
              {80, 5'250'000'000, 0.5f},
              {81, 6'400'000'000, 0},
              {-5, 0, 0}};
    for (const auto& [level, experience, share] : CASES)
        EXPECT_FLOAT_EQ(level_progress(level, experience), share) << level << ' ' << experience;
}

}  // namespace
}  // namespace kv
