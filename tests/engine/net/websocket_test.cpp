/*
 * Drives the WebSocket client through its whole life against a TLS server on this machine: lookup,
 * connection, upgrade, messages and closing. The socket advances when it is polled, so the tests
 * poll it in loops until a state or a message appears. The fixture's clock stands still unless a
 * test moves it, which separates the client's own time limits from the real time that the network
 * needs.
 */
#include "engine/net/websocket.h"

#include <gtest/gtest.h>

#include <boost/asio.hpp>
#include <chrono>
#include <thread>

#include "support/loopback_server.h"

namespace kv {
namespace {

using State = WebSocket::State;
using End = WebSocket::End;
using Sent = WebSocket::Sent;

class WebSocketTest : public testing::Test {
protected:
    // Time passes for the sockets only through advance(), so a slow machine cannot trigger a
    // timeout.
    WebSocketTest() { clock.hold(); }

    WebSocket connect(const std::string& host = "gate.test") {
        // Takes the trust anchor as it is at the moment of the call; a test may change the member
        // between two connections.
        return {clock, names, {host, "/game", server.port(), {{"X-Pass", "7"}}, trust_anchor}};
    }

    static bool reaches(WebSocket& socket, State state) {
        return eventually([&] {
            socket.poll();
            return socket.state() == state;
        });
    }

    static std::vector<std::string> take_all(WebSocket& socket) {
        std::vector<std::string> all;
        // Empties the queue of received messages. Text messages are marked with "text:" so that
        // one comparison covers both kind and content.
        while (const auto message = socket.receive())
            all.push_back((message->text ? "text:" : "") + std::string(text_of(message->data)));
        return all;
    }

    Clock clock;
    Resolver names{clock, loopback_address};
    LoopbackServer server;
    // Has to follow the server, from which it is initialized.
    std::string trust_anchor = server.trust_anchor();
};

TEST_F(WebSocketTest, asks_for_the_upgrade_with_its_headers) {
    WebSocket socket = connect();
    ASSERT_TRUE(reaches(socket, State::open)) << socket.error();
    const auto request = server.requests().at(0);
    EXPECT_EQ(request.path, "/game");
    EXPECT_EQ(request.headers.at("x-pass"), "7");
    EXPECT_EQ(request.headers.at("host"), "gate.test:" + std::to_string(server.port()));
}

TEST_F(WebSocketTest, does_not_wait_for_a_silent_address) {
    namespace asio = boost::asio;
    asio::io_context io;
    // Both addresses need the same port, since the socket's options hold only one.
    const asio::ip::tcp::endpoint silent(asio::ip::make_address("127.0.0.2"),
                                         static_cast<std::uint16_t>(server.port()));
    asio::ip::tcp::acceptor acceptor(io, silent);
    acceptor.listen(0);
    asio::ip::tcp::socket first_in_the_queue(io);
    first_in_the_queue.connect(silent);  // which is full now, so the system answers nobody

    Resolver two(clock, [](const std::string&) {
        return std::vector<std::string>{"127.0.0.2", "127.0.0.1"};
    });
    WebSocket socket(clock, two, {"gate.test", "/game", server.port(), {}, trust_anchor});
    // About 100 real milliseconds pass, but none on the held clock. The second address must
    // therefore not have been tried yet, or the socket would be open.
    for (int i = 0; i < 100; ++i) {
        socket.poll();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(socket.state(), State::connecting);
    // After this delay the client tries the next address beside the silent one.
    clock.advance(300);
    EXPECT_TRUE(reaches(socket, State::open)) << socket.error();
}

TEST_F(WebSocketTest, goes_on_at_once_when_an_address_refuses) {
    Resolver two(clock, [](const std::string&) {
        return std::vector<std::string>{"127.0.0.3", "127.0.0.1"};
    });
    WebSocket socket(clock, two, {"gate.test", "/game", server.port(), {}, trust_anchor});
    EXPECT_TRUE(reaches(socket, State::open)) << socket.error();
}

TEST_F(WebSocketTest, trusts_only_the_right_name_from_a_known_authority) {
    WebSocket wrong_name = connect("other.test");
    EXPECT_TRUE(reaches(wrong_name, State::closed));
    // Only the second socket is affected; the first has already failed because of its name.
    trust_anchor = "";
    WebSocket unknown_authority = connect();
    EXPECT_TRUE(reaches(unknown_authority, State::closed));

    for (const auto* refused : {&wrong_name, &unknown_authority}) {
        EXPECT_EQ(refused->end(), End::not_opened);
        EXPECT_NE(refused->error(), "");
        // The error may say what went wrong, but must not contain the host.
        EXPECT_EQ(refused->error().find(".test"), std::string::npos) << refused->error();
    }
    // Both failed in the handshake, so neither path nor headers such as X-Pass reached the server.
    EXPECT_TRUE(server.requests().empty());
}

TEST_F(WebSocketTest, knows_a_clock_that_is_years_off_by_the_certificate) {
    // Three years in milliseconds. The certificate is judged by this clock and not by that of the
    // system, and the failure has an end of its own, so that a wrong clock can be told from a
    // wrong server.
    clock.advance(3 * 365.0 * 24 * 3600 * 1000);
    WebSocket socket = connect();
    EXPECT_TRUE(reaches(socket, State::closed));
    EXPECT_EQ(socket.end(), End::wrong_time);
}

TEST_F(WebSocketTest, ends_when_it_is_refused) {
    server.refusing = true;
    WebSocket socket = connect();
    EXPECT_TRUE(reaches(socket, State::closed));
    EXPECT_EQ(socket.end(), End::not_opened);
}

TEST_F(WebSocketTest, carries_messages_both_ways_with_their_kind) {
    WebSocket socket = connect();
    ASSERT_TRUE(reaches(socket, State::open));
    // The zero byte in the middle would cut the message short if anything treated it as a C
    // string.
    const Bytes data{'a', 0, 'b'};
    EXPECT_EQ(socket.send(data), Sent::ok);
    // Only one message can be under way. The caller has to poll and try again, and a busy message
    // is not queued.
    EXPECT_EQ(socket.send(data, true), Sent::busy);
    EXPECT_TRUE(eventually([&] {
        socket.poll();
        // The wait ends with the first ok, so the text is sent exactly once.
        return socket.send(data, true) == Sent::ok;
    }));
    const std::string text("a\0b", 3);
    EXPECT_TRUE(eventually([&] {
        return server.received() == std::vector<std::string>{text, "text:" + text};
    }));

    server.send("c");
    server.send("d", true);
    // Gathers over several polls, because the two messages need not arrive together.
    std::vector<std::string> got;
    EXPECT_TRUE(eventually([&] {
        socket.poll();
        for (auto& message : take_all(socket)) got.push_back(message);
        return got == std::vector<std::string>{"c", "text:d"};
    }));
}

TEST_F(WebSocketTest, sends_at_most_a_mebibyte_at_once) {
    WebSocket socket = connect();
    ASSERT_TRUE(reaches(socket, State::open));
    Bytes data(WebSocket::MOST_SENT + 1, 'x');
    // A message one byte over the limit is turned down without harm to the connection, which
    // carries the next one.
    EXPECT_EQ(socket.send(data), Sent::too_big);
    data.pop_back();
    EXPECT_EQ(socket.send(data), Sent::ok);
    EXPECT_TRUE(eventually([&] {
        socket.poll();
        return !server.received().empty();
    }));
    EXPECT_EQ(server.received().at(0).size(), data.size());
}

// The last messages carry the reason of a refusal, and the client may be talking meanwhile.
TEST_F(WebSocketTest, keeps_what_came_before_the_peer_closed) {
    WebSocket socket = connect();
    ASSERT_TRUE(reaches(socket, State::open));
    server.send("one");
    server.send("two");
    server.close(4001);
    EXPECT_TRUE(eventually([&] {
        socket.poll();
        // The result does not matter here: it may be ok, busy or closed, depending on how far the
        // closing has come.
        socket.send(bytes_of("more"));
        return socket.state() == State::closed;
    }));
    EXPECT_EQ(socket.end(), End::closed);
    EXPECT_EQ(socket.close_code(), 4001);
    EXPECT_EQ(socket.send(bytes_of("more")), Sent::closed);
    // Messages that came before the close can still be taken from a closed socket, in their order.
    EXPECT_EQ(take_all(socket), (std::vector<std::string>{"one", "two"}));
}

TEST_F(WebSocketTest, notices_a_broken_line) {
    WebSocket socket = connect();
    ASSERT_TRUE(reaches(socket, State::open));
    server.drop();
    EXPECT_TRUE(reaches(socket, State::closed));
    EXPECT_EQ(socket.end(), End::closed);
    // The code that the WebSocket standard reserves for a connection lost without a close message.
    // It is never sent, only reported.
    EXPECT_EQ(socket.close_code(), 1006);
}

TEST_F(WebSocketTest, says_good_bye) {
    WebSocket socket = connect();
    ASSERT_TRUE(reaches(socket, State::open));
    socket.close(1001);
    // The socket waits for the peer's reply before it counts as closed.
    EXPECT_EQ(socket.state(), State::closing);
    EXPECT_TRUE(reaches(socket, State::closed));
    EXPECT_EQ(socket.close_code(), 1001);
}

TEST_F(WebSocketTest, stops_reading_while_too_much_waits) {
    WebSocket socket = connect();
    ASSERT_TRUE(reaches(socket, State::open));
    const std::string mebibyte(1 << 20, 'x');
    constexpr std::size_t COUNT = 12;
    for (std::size_t i = 0; i < COUNT; ++i) server.send(mebibyte);
    // Polls without taking anything, long enough for far more than four messages to arrive.
    for (int i = 0; i < 300; ++i) {
        socket.poll();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    std::size_t got = take_all(socket).size();
    // With four messages of one mebibyte waiting, the socket stops reading. The other eight stay
    // behind until receive() makes room, and none may be lost.
    EXPECT_EQ(got, 4u);
    EXPECT_TRUE(eventually([&] {
        socket.poll();
        got += take_all(socket).size();
        return got == COUNT;
    }));
}

TEST_F(WebSocketTest, gives_up_after_its_limit) {
    HangingResolver hanging(clock);
    WebSocket socket(clock, hanging.resolver, {"gate.test"});
    // Exactly at the limit the socket is still connecting; one millisecond more ends it.
    clock.advance(WebSocket::LIMIT_MS);
    socket.poll();
    EXPECT_EQ(socket.state(), State::connecting);
    clock.advance(1);
    socket.poll();
    EXPECT_EQ(socket.end(), End::timed_out);
}

TEST_F(WebSocketTest, ends_at_once_whatever_hangs) {
    HangingResolver hanging(clock);
    auto socket =
        std::make_unique<WebSocket>(clock, hanging.resolver, WebSocket::Options{"gate.test"});
    const auto start = std::chrono::steady_clock::now();
    socket->poll();
    // Destroying the socket must not wait for the lookup, which is still hanging. The resolver is
    // declared first and so outlives the socket.
    socket.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(10));
}

}  // namespace
}  // namespace kv
