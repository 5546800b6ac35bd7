/*
 * Runs a client against an HTTPS server on localhost and checks the log that a development build
 * posts there: its path, content type and lines.
 */
#include "core/diag.h"

#include <gmock/gmock.h>

#include "support/loopback_server.h"
#include "support/test_client.h"

namespace kv {
namespace {

using testing::AllOf;
using testing::HasSubstr;

TEST(Diag, posts_the_log_of_development_builds) {
    LoopbackServer server("localhost", [](const realm::Request&) {
        return std::string("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
    });
    TestClient client;
    client.environment.variables["TYV_DIAG"] = "1";
    client.core.config.build.development = true;
    client.core.config.deployment.gateway.trust_anchor = server.trust_anchor();
    // The doubled braces leave fmt as {platform}, which the client fills in itself; that is why
    // the posted path starts with /android.
    client.core.config.update_url = fmt::format("https://localhost:{}/{{platform}}", server.port());
    client.core.diag.start();
    log::print(" a message ");
    log::warn("a warning");
    log::print("the end");
    client.expected_warnings = 1;
    client.advance(2100);
    // The post may still be under way when the advance ends, so the test waits for it before
    // reading the first request.
    ASSERT_TRUE(eventually([&] { return !server.requests().empty(); }));
    const realm::Request request = server.requests().front();
    EXPECT_EQ(request.path, "/android/log");
    EXPECT_THAT(request.headers.at("content-type"), HasSubstr("text/plain; charset=utf-8"));
    EXPECT_THAT(request.body, AllOf(HasSubstr(" --- старт: "), HasSubstr(" a message\n"),
                                    HasSubstr(" WARNING: a warning (diag_test.cpp:")));
}

}  // namespace
}  // namespace kv
