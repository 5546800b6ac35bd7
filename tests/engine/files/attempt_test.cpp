/*
 * Holds two Attempts on one path at the same time and checks that the file still has the text of
 * the first.
 */
#include "engine/files/attempt.h"

#include <gtest/gtest.h>

#include "engine/files/files.h"
#include "support/test_folder.h"

namespace kv {
namespace {

TEST(Attempt, of_a_second_program_leaves_what_the_first_one_wrote) {
    const TestFolder folder;
    const Files files({.user = folder.path});
    const Attempt first(folder.path / "risk", "the driver");
    const Attempt second(folder.path / "risk", "another");
    EXPECT_EQ(files.read_text("user:/risk", 100), "the driver");
}

}  // namespace
}  // namespace kv
