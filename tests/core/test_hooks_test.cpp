/*
 * Searches the sources of the program for the quoted name of each test hook, so that a hook that
 * nothing mentions any more fails the test.
 */
#include "core/test_hooks.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "support/test_folder.h"

namespace kv {
namespace {

std::string program() {
    std::stringstream code;
    // test_hooks.h is left out, since the names listed there would be found even if no other file
    // used them.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(source_folder() / "src"))
        if (entry.is_regular_file() && entry.path().filename() != "test_hooks.h")
            code << std::ifstream(entry.path()).rdbuf();
    return code.str();
}

TEST(TestHooks, are_all_read) {
    const std::string code = program();
    const auto is_read = [&code](std::string_view name) {
        return code.find(fmt::format("\"{}\"", name)) != std::string::npos;
    };
    for (const std::string_view name : HOOKS) EXPECT_TRUE(is_read(name)) << name;
}

}  // namespace
}  // namespace kv
