/*
 * Probes a port while a server listens on it and again after the server has gone, waiting each
 * time until the probe has left its connecting state.
 */
#include "engine/net/tcp_probe.h"

#include <gtest/gtest.h>

#include "support/loopback_server.h"

namespace kv {
namespace {

TEST(TcpProbe, finds_out_whether_anybody_listens) {
    const auto outcome = [](const std::string& address, int port) {
        TcpProbe probe(address, port);
        EXPECT_TRUE(eventually([&] { return probe.state() != TcpProbe::State::connecting; }));
        return probe.state();
    };
    int port;
    {
        const LoopbackServer server;
        port = server.port();
        EXPECT_EQ(outcome("127.0.0.1", port), TcpProbe::State::connected);
    }
    // The server ended with the block above, so nobody listens on its port now.
    EXPECT_EQ(outcome("127.0.0.1", port), TcpProbe::State::failed);
    EXPECT_EQ(outcome("gate.test", port), TcpProbe::State::failed);
}

}  // namespace
}  // namespace kv
