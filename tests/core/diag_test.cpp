#include "core/diag.h"

#include <gmock/gmock.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "support/test_client.h"

namespace kv {
namespace {

using testing::AllOf;
using testing::HasSubstr;

// Takes a plain request, as its sender wrote it.
class Listener {
public:
    Listener() {
        const timeval patience{.tv_sec = 10};
        setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        listen(socket_, 1);
    }
    ~Listener() { close(socket_); }

    int port() const {
        sockaddr_in address{};
        socklen_t size = sizeof address;
        getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
        return ntohs(address.sin_port);
    }

    std::string receive_until(std::string_view end) const {
        const int client = accept(socket_, nullptr, nullptr);
        std::string text;
        char piece[4096];
        while (text.find(end) == text.npos) {
            const auto size = recv(client, piece, sizeof piece, 0);
            if (size <= 0) break;
            text.append(piece, static_cast<std::size_t>(size));
        }
        close(client);
        return text;
    }

private:
    const int socket_ = socket(AF_INET, SOCK_STREAM, 0);
};

TEST(Diag, posts_the_log_of_development_builds) {
    const Listener server;
    TestClient client;
    client.environment.variables["TYV_DIAG"] = "1";
    client.core.config.build.development = true;
    client.core.config.update_url = fmt::format("http://127.0.0.1:{}/{{platform}}", server.port());
    client.core.diag.start();
    log::print(" a message ");
    log::warn("a warning");
    log::print("the end");
    client.expected_warnings = 1;
    client.advance(2100);
    EXPECT_THAT(server.receive_until("the end"),
                AllOf(HasSubstr("POST /android/log HTTP"), HasSubstr("text/plain; charset=utf-8"),
                      HasSubstr(" --- старт: "), HasSubstr(" a message\n"),
                      HasSubstr(" WARNING: a warning (diag_test.cpp:")));
}

}  // namespace
}  // namespace kv
