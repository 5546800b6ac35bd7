#include "engine/platform/environment.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace kv {
namespace {

Environment started_with(std::vector<std::string> arguments) {
    std::vector<char*> argv;
    for (auto& argument : arguments) argv.push_back(argument.data());
    return {static_cast<int>(argv.size()), argv.data()};
}

TEST(Environment, keeps_the_last_argument_of_a_kind) {
    const auto environment =
        started_with({"korvane", "--shot=a.png", "--shot-frames=5", "--shot=b=c.png"});
    EXPECT_EQ(environment.arg("--shot="), "b=c.png");
    EXPECT_EQ(environment.arg("--shot-frames="), "5");
    EXPECT_EQ(environment.arg("korvane"), std::nullopt);
}

TEST(Environment, holds_the_variables_of_the_start) {
    setenv("KVT_ONE", "1=1", 1);
    const auto environment = started_with({"korvane"});
    setenv("KVT_ONE", "changed", 1);
    EXPECT_EQ(environment.variable("KVT_ONE"), "1=1");
    EXPECT_EQ(environment.variable("KVT_TWO"), "");
    unsetenv("KVT_ONE");
}

TEST(Environment, starts_the_program_again_with_its_arguments) {
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto start_again = [] {
        setenv("GTEST_FILTER", "none", 1);  // whatever goes wrong, this test does not run again
        started_with({"tests", "--gtest_flagfile=missing file"}).start_again();
    };
    EXPECT_DEATH(start_again(), "missing file");  // the new run complains of its argument
}

}  // namespace
}  // namespace kv
