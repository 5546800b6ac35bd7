/*
 * Runs KvTunnel against a WSS server on this machine, from signing in to the ways a connection
 * ends. open starts the attempt; repeated poll calls carry it on and report the status, while send
 * and receive move bytes and detail tells why it failed. Waiting for the server takes real time,
 * but heartbeats and the time limit follow a held clock that the tests advance.
 */
#include "net/tunnel/kv_tunnel.h"

#include <gtest/gtest.h>

#include <thread>

#include "net/tunnel/auth.h"
#include "support/loopback_server.h"

namespace kv {
namespace {

using Status = Peer::Status;
using Texts = std::vector<std::string>;

class KvTunnelTest : public testing::Test {
protected:
    KvTunnelTest() { clock.hold(); }

    bool reaches(Status status) {
        return eventually([&] { return tunnel.poll() == status; });
    }
    void connect() {
        ASSERT_TRUE(tunnel.open("", "game")) << tunnel.detail().log;
        ASSERT_TRUE(reaches(Status::connected)) << tunnel.detail().log;
    }
    std::string take() {
        Bytes taken;
        tunnel.receive(taken);
        return std::string(text_of(taken));
    }

    // The order of these members matters: settings takes its port and trust anchor from the
    // server, and the tunnel is built last from clock, names and settings and destroyed before
    // them.
    Clock clock;
    Resolver names{clock, loopback_address};
    LoopbackServer server{"*.gate.test"};
    GatewaySettings settings{.primary = "main.gate.test",
                             .backups = {"b1.gate.test", "b2.gate.test"},
                             .hmac_key = std::string(64, 'A'),
                             .access_token = "0123456789abcdef",
                             .port = server.port(),
                             .trust_anchor = server.trust_anchor()};
    KvTunnel tunnel{clock, names, settings};
};

TEST_F(KvTunnelTest, signs_in_at_the_primary_gateway_or_the_backup_asked_for) {
    // An empty or unlisted address leads to the primary gateway; a listed backup is taken as
    // asked.
    const std::pair<std::string, std::string> CASES[] = {
        {"", "main.gate.test"}, {"192.0.2.1", "main.gate.test"}, {"b2.gate.test", "b2.gate.test"}};
    for (const auto& [asked, gateway] : CASES) {
        ASSERT_TRUE(tunnel.open(asked, "login"));
        ASSERT_TRUE(reaches(Status::connected)) << tunnel.detail().log;
        const auto request = server.requests().back();
        EXPECT_EQ(request.path, "/login");
        EXPECT_EQ(request.headers.at("host"), gateway + ":" + std::to_string(settings.port));
        EXPECT_EQ(request.headers.at("x-kv-token"), settings.access_token);
        EXPECT_EQ(request.headers.at("x-kv-hmac"), "1");
        // The signature covers the host without its port, although the host header carries it.
        EXPECT_EQ(request.headers.at("x-kv-sign"),
                  auth::sign_request(gateway, "/login", std::stoll(request.headers.at("x-kv-time")),
                                     request.headers.at("x-kv-nonce"), settings.hmac_key));
        tunnel.close();
        EXPECT_EQ(tunnel.poll(), Status::none);
    }
}

TEST_F(KvTunnelTest, sends_large_data_in_slices) {
    connect();
    const Bytes data(100'000, 'x');
    EXPECT_EQ(tunnel.send(data), KvTunnel::FRAME_CHUNK);
    // 0 means try again later, in contrast to std::nullopt once the connection has ended.
    EXPECT_EQ(tunnel.send(data), 0u) << "the first slice is still leaving";
    ASSERT_TRUE(eventually([&] {
        tunnel.poll();
        return !server.received().empty();
    }));
    EXPECT_EQ(server.received().at(0).size(), KvTunnel::FRAME_CHUNK);
}

TEST_F(KvTunnelTest, stays_connected_until_everything_received_is_taken) {
    connect();
    for (const char* message : {"01234", "", "56789"}) server.send(message);
    server.close(4001);
    // The polls give the server's close time to arrive. With data still waiting it must not show
    // as an error yet, or a reader that stops at errors would lose the rest.
    for (int i = 0; i < 100; ++i) {
        ASSERT_EQ(tunnel.poll(), Status::connected);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(tunnel.send(Bytes{1}), 0u);
    // The three messages join into one run of bytes; the empty one adds nothing.
    EXPECT_EQ(take(), "0123456789");
    EXPECT_EQ(tunnel.poll(), Status::error);
    EXPECT_EQ(tunnel.detail().log, "La conexión del túnel de Korvane terminó (código 4001).");
    EXPECT_EQ(tunnel.send(Bytes{1}), std::nullopt);
}

TEST_F(KvTunnelTest, keeps_an_idle_line_alive) {
    connect();
    clock.advance(KvTunnel::HEARTBEAT_MS - 1);
    tunnel.poll();
    EXPECT_EQ(tunnel.send(bytes_of("data")), 4u);
    // Sending data starts the interval again, so at HEARTBEAT_MS - 1 after it nothing is due. One
    // millisecond more brings a single heartbeat, which the second poll does not repeat.
    clock.advance(KvTunnel::HEARTBEAT_MS - 1);
    tunnel.poll();
    clock.advance(1);
    tunnel.poll();
    tunnel.poll();
    tunnel.send(bytes_of("end"));
    EXPECT_TRUE(eventually([&] { return server.received().size() == 3; }));
    EXPECT_EQ(server.received(), (Texts{"data", "text:KVHB", "end"}));
}

TEST_F(KvTunnelTest, ends_at_a_text_message) {
    connect();
    server.send("hello", true);
    EXPECT_TRUE(reaches(Status::error));
    EXPECT_EQ(tunnel.detail().log, "El túnel de Korvane devolvió un mensaje de datos no binario.");
}

TEST_F(KvTunnelTest, ends_when_too_much_waits) {
    connect();
    const std::string mebibyte(1 << 20, 'x');
    // 17 MiB is over the limit. Unlike a close by the server, this end drops what was waiting, so
    // the last take finds nothing.
    for (int i = 0; i < 17; ++i) server.send(mebibyte);
    EXPECT_TRUE(reaches(Status::error));
    EXPECT_EQ(tunnel.detail().log,
              "La cola de recepción del túnel de Korvane superó el límite de memoria.");
    EXPECT_EQ(take(), "");
}

TEST_F(KvTunnelTest, says_why_it_does_not_open) {
    EXPECT_FALSE(tunnel.open("", "Game"));
    EXPECT_EQ(tunnel.detail().log, "Ruta KV inválida: se requiere login o game.");

    // A refusal by the server comes after open has returned true, so it shows in poll; a bad route
    // or token makes open itself fail.
    server.refusing = true;
    EXPECT_TRUE(tunnel.open("", "game"));
    EXPECT_TRUE(reaches(Status::error));
    EXPECT_EQ(tunnel.detail().log.find("No se completó WSS"), 0u) << tunnel.detail().log;

    // The tunnel reads the fixture's settings when it opens, so this change reaches it.
    settings.access_token = "";
    EXPECT_FALSE(tunnel.open("", "game"));
    EXPECT_EQ(tunnel.detail().log, "в файле подключения нет годного ключа access_token");
}

TEST_F(KvTunnelTest, gives_up_a_gateway_that_does_not_answer) {
    HangingResolver hanging(clock);
    KvTunnel silent(clock, hanging.resolver, settings);
    ASSERT_TRUE(silent.open("", "game"));
    EXPECT_EQ(silent.poll(), Status::connecting);
    clock.advance(20'001);
    EXPECT_EQ(silent.poll(), Status::error);
    EXPECT_EQ(
        silent.detail().log,
        "El túnel de Korvane no respondió en 20 segundos. Revisá conexión, DNS y fecha/hora.");
}

}  // namespace
}  // namespace kv
