/*
 * Checks the picture of arguments and variables that a program takes at its start. Lookups answer
 * from that picture, while dropping variables changes both the picture and the process, and
 * starting again replaces the process with a new run.
 */
#include "engine/platform/environment.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace kv {
namespace {

Environment started_with(std::vector<std::string> arguments) {
    std::vector<char*> argv;
    // These pointers lead into a parameter that is gone after the return, so an Environment has to
    // keep copies.
    for (auto& argument : arguments) argv.push_back(argument.data());
    return {static_cast<int>(argv.size()), argv.data()};
}

TEST(Environment, keeps_the_last_argument_of_a_kind) {
    const auto environment =
        started_with({"korvane", "--shot=a.png", "--shot-frames=5", "--shot=b=c.png"});
    // The value is all that follows the prefix, further equals signs included, and
    // "--shot-frames=5" does not match "--shot=".
    EXPECT_EQ(environment.arg("--shot="), "b=c.png");
    EXPECT_EQ(environment.arg("--shot-frames="), "5");
    EXPECT_EQ(environment.arg("korvane"), std::nullopt);
}

TEST(Environment, drops_a_family_of_variables_from_the_process_too) {
    setenv("KVT_ONE", "1=1", 1);
    setenv("KVT_EMPTY", "", 1);
    setenv("KVU", "stays", 1);
    auto environment = started_with({"korvane"});
    EXPECT_EQ(environment.variable("KVT_ONE"), "1=1");

    setenv("KVU", "changed", 1);  // after the start nobody looks at the process again
    environment.drop_env("KVT_");
    EXPECT_EQ(environment.variable("KVT_ONE"), "");
    EXPECT_EQ(environment.variable("KVU"), "stays");
    EXPECT_EQ(std::getenv("KVT_ONE"), nullptr);
    // Null and not "": the variable itself has to go, even if its value was empty.
    EXPECT_EQ(std::getenv("KVT_EMPTY"), nullptr);
    EXPECT_NE(std::getenv("KVU"), nullptr);
    unsetenv("KVU");
}

TEST(Environment, starts_the_program_again_with_its_arguments) {
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto start_again = [] {
        setenv("GTEST_FILTER", "none", 1);  // whatever goes wrong, this test does not run again
        // No such flag file exists, so the new run fails and names it. The space shows that the
        // argument arrived in one piece.
        started_with({"tests", "--gtest_flagfile=missing file"}).start_again();
    };
    EXPECT_DEATH(start_again(), "missing file");  // the new run complains of its argument
}

}  // namespace
}  // namespace kv
