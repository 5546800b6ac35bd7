/*
 * Runs the HTTP client against a TLS server on this machine whose answers depend on the path
 * alone. A test builds a request, and answer_to() starts it and steps engine frames until the
 * callback has delivered the answer. Failures are expected as an error text in that answer, next
 * to whatever status had arrived by then.
 */
#include "engine/net/http.h"

#include "support/loopback_server.h"
#include "support/test_engine.h"

namespace kv {
namespace {

std::string ok(const std::string& body) {
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

// "/3" leads on to "/2" and so on to "/0".
std::string serve(const realm::Request& request) {
    if (request.path == "/echo")
        return ok(request.method + request.headers.at("x-a") + request.body);
    if (request.path == "/large") return ok(std::string(100'000, 'x'));
    if (request.path == "/silent") return "";
    if (request.path == "/0") return ok("here");
    // atoi() gives 0 for a path that is no number, so "/missing" falls through to the 404. That is
    // also why "/0" has to be handled before.
    if (const int steps = std::atoi(request.path.c_str() + 1))
        return "HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: /" +
               std::to_string(steps - 1) + "\r\n\r\n";
    return "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\nlost";
}

class HttpTest : public testing::Test {
protected:
    HttpRequest request(const std::string& path) const {
        return {.url = "https://localhost:" + std::to_string(server.port()) + path};
    }

    HttpAnswer answer_to(HttpRequest request) {
        std::optional<HttpAnswer> answer;
        http.start(engine.tree.root(), std::move(request), [&](const auto& a) { answer = a; });
        // The answer comes through the engine's frames, so they have to go on while waiting.
        EXPECT_TRUE(eventually([&] {
            engine.frame();
            return answer.has_value();
        }));
        return answer.value_or(HttpAnswer{});
    }

    TestEngine engine;
    LoopbackServer server{"localhost", serve};
    // Declared last, because it is built from the schedule of the engine and the certificate of
    // the server.
    Http http{engine.schedule, server.trust_anchor()};
};

TEST_F(HttpTest, gets_and_posts) {
    HttpRequest echo = request("/echo");
    echo.headers = {"X-A: 1"};
    // The header goes out as "X-A" and the server looks it up in lower case. Without post data the
    // method is GET, with it POST.
    EXPECT_EQ(text_of(answer_to(echo).body), "GET1");
    echo.post = "data";
    const HttpAnswer answer = answer_to(echo);
    EXPECT_EQ(text_of(answer.body), "POST1data");
    EXPECT_EQ(answer.status, 200);
    EXPECT_EQ(answer.error, "");
}

TEST_F(HttpTest, follows_five_redirects_and_no_more) {
    // "/5" passes through 4, 3, 2, 1 and 0, which makes exactly five redirects; "/6" would need a
    // sixth.
    EXPECT_EQ(text_of(answer_to(request("/5")).body), "here");
    EXPECT_NE(answer_to(request("/6")).error, "");
}

TEST_F(HttpTest, says_what_failed) {
    HttpRequest plain = request("/0"), too_large = request("/large"), silent = request("/silent");
    plain.url.replace(0, 5, "http");
    // One byte less than the 100,000 that "/large" sends. The status line has come by then, so the
    // answer keeps its 200.
    too_large.most_bytes = 99'999;
    silent.limit = 1;
    const std::pair<HttpRequest, int> CASES[] = {
        {plain, 0}, {too_large, 200}, {silent, 0}, {request("/missing"), 404}};
    for (const auto& [asked, status] : CASES) {
        const HttpAnswer answer = answer_to(asked);
        EXPECT_NE(answer.error, "") << asked.url;
        // The error text must not give away the host that was asked.
        EXPECT_EQ(answer.error.find("localhost"), std::string::npos) << answer.error;
        EXPECT_EQ(answer.status, status) << asked.url;
    }
}

TEST_F(HttpTest, believes_only_known_authorities) {
    // Without the server's trust anchor its certificate comes from an unknown authority.
    Http strict(engine.schedule);
    bool refused = false;
    strict.start(engine.tree.root(), request("/0"),
                 [&](const HttpAnswer& answer) { refused = answer.status == 0; });
    EXPECT_TRUE(eventually([&] {
        engine.frame();
        return refused;
    }));
    // The connection has to fail in the handshake, before any of the request is sent.
    EXPECT_TRUE(server.requests().empty());
}

}  // namespace
}  // namespace kv
