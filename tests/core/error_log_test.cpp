/*
 * Logs more errors than the error log has room for and checks what it keeps as text, what it hands
 * out once as new, and where it cuts a long line.
 */
#include "core/error_log.h"

#include <gmock/gmock.h>

#include "engine/base/text.h"
#include "support/test_client.h"

namespace kv {
namespace {

using testing::StartsWith;

TEST(ErrorLog, keeps_the_last_errors_and_hands_on_the_first_new_ones) {
    TestClient client;
    ErrorLog& errors = client.core.errors;
    log::print("nothing");
    log::warn("no error either");
    for (int repeat = 0; repeat < 2; ++repeat)
        for (int i = 1; i <= 13; ++i) log::error("No. {} at 10.0.0.{}", i, i);
    // The two rounds log 26 errors, which count as warnings here, and log::warn adds one: 27.
    client.expected_warnings = 1 + 2 * 13;

    const auto fresh = errors.take_new_errors();
    ASSERT_EQ(fresh.size(), ErrorLog::NEW_MAX);
    EXPECT_THAT(fresh[0], StartsWith("ERROR: No. 1 at IP скрыт (error_log_test.cpp:"));
    // Taking empties the list: what did not fit into NEW_MAX is not handed out later either.
    EXPECT_TRUE(errors.take_new_errors().empty());

    EXPECT_EQ(text::split(errors.text(), "\n").size(), ErrorLog::MAX);
    EXPECT_THAT(errors.text(1), StartsWith("ERROR: No. 13 "));
}

TEST(ErrorLog, cuts_long_texts) {
    TestClient client;
    log::error("{}", std::string(400, 'x'));
    client.expected_warnings = 1;
    EXPECT_EQ(client.core.errors.text().size(), ErrorLog::LINE_MAX_LENGTH);
}

}  // namespace
}  // namespace kv
