/*
 * Writes texts of changing length over the same file and reads each back, so that a shorter or
 * empty text must not keep the tail of its predecessor.
 */
#include "engine/files/quick_write.h"

#include <gtest/gtest.h>

#include "engine/files/files.h"
#include "support/test_folder.h"

namespace kv {
namespace {

TEST(QuickWrite, leaves_nothing_of_a_longer_text) {
    const TestFolder folder;
    const Files files({.user = folder.path});
    for (const char* text : {"world=false\n", "world=true\n", "world=false\nt=1\n", ""}) {
        EXPECT_TRUE(write_quickly(files, "user:/device.cfg", text));
        EXPECT_EQ(files.read_text("user:/device.cfg", 100), text);
    }
}

}  // namespace
}  // namespace kv
