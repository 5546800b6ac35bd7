/*
 * Checks that a text left for the next run can be fetched once and is gone afterwards.
 */
#include "engine/platform/handover.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(Handover, reaches_the_next_run_once) {
    EXPECT_EQ(handed_over(), "");
    hand_over("a secret");
    EXPECT_EQ(handed_over(), "a secret");
    EXPECT_EQ(handed_over(), "");
}

}  // namespace
}  // namespace kv
