/*
 * Tests the path of a packet through Wire and ServerConnection: bytes from a scripted server are
 * cut into frames, deciphered, shown to a ReceivePolicy, queued, and handed out by poll(). In most
 * tests pass() stands for a turn of the network thread and is called by hand, so that the order of
 * events is exact; only the last test runs real threads. Events collect as strings, with "up" for
 * the opening and "lost: ..." for the end, while the clock moves only when a test or a handler
 * moves it.
 */
#include "net/server_connection.h"

#include <gtest/gtest.h>

#include "net/crypto/game_cipher.h"
#include "net/lag.h"
#include "net/packet.h"
#include "support/scripted_peer.h"
#include "support/test_engine.h"

namespace kv {
namespace {

// The length counts its own two bytes: "one" becomes 5, 0, 'o', 'n', 'e'.
Bytes frame(std::string_view body) { return Packet().h(body.size() + 2).b(bytes_of(body)).data; }

// Answers "ping", misses no "chat" and lets "me" overtake.
class TestPolicy : public ReceivePolicy {
public:
    // True means that the packet is dealt with and never reaches the queue. The answer goes out
    // from the network side, without waiting for a frame of the game.
    bool filter(ByteView packet, Wire& wire) override {
        const bool ping = text(packet) == "ping";
        if (ping) wire.send(bytes_of("pong"));
        return ping;
    }
    // Asked for only while the game is in the background or too far behind; otherwise chat is
    // delivered like the rest.
    bool drop(ByteView packet) override { return text(packet) == "chat"; }
    Place place(ByteView packet) override {
        return {.lane = text(packet) == "me" ? Lane::fast : Lane::normal};
    }
    static std::string text(ByteView packet) { return {packet.begin(), packet.end()}; }
};

// A connection whose network thread the test plays, so that every order of events can be had.
class ConnectionTest : public testing::Test {
protected:
    ConnectionTest() {
        engine_.tree.provide(lag_);
        const auto listen = [&](auto& signal, auto listener) {
            signal.connect(connection_, std::move(listener));
        };
        listen(connection_.connected, [this] { events_.push_back("up"); });
        listen(connection_.disconnected,
               [this](const EndReason& reason) { events_.push_back("lost: " + reason.log); });
        // Notes the lag as it is during the call, because it is back at zero after the poll, and
        // then lets the handling take handling_ms_ of the test's time.
        listen(connection_.body_received, [this](ByteView body) {
            events_.push_back(TestPolicy::text(body));
            lags_.push_back(lag_);
            engine_.clock.advance(handling_ms_);
        });
        wire_->open("host");
    }

    using Events = std::vector<std::string>;
    Events poll() {
        connection_.poll();
        // Hands the events over and leaves the list empty, so each expectation sees only what is
        // new.
        return std::exchange(events_, {});
    }
    // One turn of the network thread, then one frame.
    Events turn() {
        // Once pass() returns nothing the thread is at its end and must not be run again, but
        // polling goes on, as packets and the loss may still wait.
        if (going_on_) going_on_ = wire_->pass().has_value();
        return poll();
    }

    // The order matters: the wire takes the clock and the peer when it is built, and the
    // connection takes the wire.
    TestEngine engine_;
    Lag lag_;
    ScriptedServer server_;
    std::shared_ptr<Wire> wire_ = std::make_shared<Wire>(
        Wire::Settings{.tag = "game",
                       .policy = std::make_shared<TestPolicy>(),
                       .note = [this](const std::string& note) { notes_.push_back(note); }},
        server_.peer(), engine_.clock);
    ServerConnection& connection_ = engine_.tree.root().make<ServerConnection>(wire_);

    bool going_on_ = true;
    double handling_ms_ = 0;
    std::vector<Lag> lags_;
    Events notes_;

private:
    Events events_;
};

TEST_F(ConnectionTest, puts_packets_together_however_they_are_cut) {
    const Bytes one = frame("one"), two = frame("two"), three = frame("three");
    server_.say(one);
    server_.say(two);
    // The first cut falls inside the length itself, the second after "thr". A frame of length 2 is
    // valid and delivers an empty body.
    server_.say(ByteView(three).first(1));
    EXPECT_EQ(turn(), (Events{"up", "one", "two"}));
    server_.say(ByteView(three).subspan(1, 4));
    EXPECT_EQ(turn(), Events{});
    server_.say(ByteView(three).subspan(5));
    server_.say(frame(""));
    EXPECT_EQ(turn(), (Events{"three", ""}));
    EXPECT_TRUE(going_on_);
}

TEST_F(ConnectionTest, ends_on_a_frame_that_cannot_be) {
    server_.say(frame("last"));
    // A length of 1 is less than the two bytes it is written in. What came before it is still
    // delivered.
    server_.say(Bytes{1, 0, 0, 0});
    EXPECT_EQ(turn(), (Events{"up", "last", "lost: неверный кадр от сервера"}));
    EXPECT_FALSE(going_on_);
}

TEST_F(ConnectionTest, speaks_through_its_link) {
    const GameCipher cipher(GameCipher::Key{1, 2, 3});
    // The server's copy has to start from the same state as the wire's. It encrypts two packets
    // before it decrypts any, so the two directions must not disturb each other.
    GameCipher server(cipher);
    const auto enciphered = [&](std::string_view body) {
        Bytes out;
        server.encrypt(bytes_of(body), out);
        return frame({reinterpret_cast<const char*>(out.data()), out.size()});
    };
    wire_->set_link(std::make_unique<GameCipher>(cipher));
    wire_->send(bytes_of("hello"));
    wire_->send(bytes_of("again"));
    server_.say(enciphered("one"));
    server_.say(enciphered("two"));
    EXPECT_EQ(turn(), (Events{"up", "one", "two"}));
    // Two frames of 2 + 5 bytes, whose bodies begin at 2 and at 9.
    Bytes heard = server_.heard();
    ASSERT_EQ(heard.size(), 14u);
    EXPECT_EQ(TestPolicy::text(server.decrypt(std::span(heard).subspan(2, 5))), "hello");
    EXPECT_EQ(TestPolicy::text(server.decrypt(std::span(heard).subspan(9, 5))), "again");

    // Without a cipher an empty body is fine; with one it fails the check and ends the connection.
    server_.say(frame(""));
    EXPECT_EQ(turn(), (Events{"lost: пакет сервера не прошёл проверку"}));
}

TEST_F(ConnectionTest, sends_all_in_order_to_a_slow_server) {
    server_.take_at_most(3);
    wire_->send(bytes_of("one"));
    turn();
    // Two bytes of the first frame are still waiting when this one is queued behind them. Ten
    // bytes at three a turn need four turns.
    wire_->send(bytes_of("two"));
    for (int i = 0; i < 4; ++i) turn();
    EXPECT_EQ(server_.heard(), Packet().b(frame("one")).b(frame("two")).data);
}

TEST_F(ConnectionTest, refuses_a_packet_too_long_for_a_frame_and_goes_on) {
    engine_.expected_warnings = 1;
    // The length has 16 bits and includes itself, so 65533 is the longest body. One byte more is
    // refused with a warning and leaves no trace in the stream.
    wire_->send(Bytes(65534));
    wire_->send(Bytes(65533));
    turn();
    EXPECT_EQ(server_.heard().size(), 65535u);
}

TEST_F(ConnectionTest, delivers_all_it_has_before_it_tells_of_a_loss) {
    // A poll may take 8 ms while the queue is young, so one packet of 9 ms uses it up and each
    // frame delivers a single one.
    handling_ms_ = 9;
    for (int i = 0; i < 5; ++i) server_.say(frame("x"));
    server_.become(Peer::Status::none);
    EXPECT_EQ(turn(), (Events{"up", "x"}));
    for (int i = 0; i < 3; ++i) EXPECT_EQ(turn(), Events{"x"});
    // The line is already gone by now, though the game has not been told: the packet is accepted
    // without complaint and goes nowhere.
    wire_->send(bytes_of("unheard"));
    EXPECT_EQ(turn(), (Events{"x"}));
    EXPECT_EQ(turn(), (Events{"lost: сервер закрыл соединение"}));
    EXPECT_EQ(turn(), Events{});
    EXPECT_TRUE(server_.heard().empty());
    // 15 bytes are five frames of three. After 9 ms only one packet had been handled, so the wire
    // knew of the end while four still waited.
    EXPECT_EQ(notes_, Events{"сеть game: разрыв: статус TCP 0, 9 мс, получено 15 байт"});
}

TEST_F(ConnectionTest, closes_at_once_and_still_sends_what_waits) {
    server_.take_at_most(4);
    server_.say(frame("unheard"));
    wire_->pass();
    wire_->send(bytes_of("logout"));
    // Closing drops what has been received, so "unheard" is not delivered, but keeps what was to
    // be sent. The first reason stands, and packets sent later are refused.
    connection_.close("logout");
    connection_.close("again");
    wire_->send(bytes_of("too late"));
    EXPECT_EQ(turn(), Events{"lost: logout"});
    // The frame has eight bytes and the server takes four at a time, so the wire must outlive the
    // turn in which the game hears of the end.
    EXPECT_TRUE(going_on_);
    turn();
    turn();
    EXPECT_FALSE(going_on_);
    EXPECT_EQ(server_.heard(), frame("logout"));
}

TEST_F(ConnectionTest, gives_a_dead_server_one_second_for_the_last_packets) {
    turn();
    server_.take_at_most(0);
    wire_->send(bytes_of("logout"));
    connection_.close("logout");
    // Adds up the pauses that pass() asks for until it gives up.
    int waited_ms = 0;
    while (const auto pause_ms = wire_->pass()) waited_ms += *pause_ms;
    EXPECT_EQ(waited_ms, 1000);
}

TEST_F(ConnectionTest, waits_for_the_first_deadline_and_any_sign_of_life) {
    turn();
    const auto after = [&](int ms) {
        // Steps of one second, as a single long leap would count as a suspension and not as
        // waiting.
        for (; ms > 0; ms -= 1000) {
            engine_.clock.advance(1000);
            turn();
        }
        return going_on_;
    };
    wire_->expect_reply(30000);
    // The later, shorter deadline does not replace the one that is running: 29 seconds still pass
    // without an end. Any packet then lifts it.
    wire_->expect_reply(8000);
    EXPECT_TRUE(after(29000));
    server_.say(frame("alive"));
    EXPECT_TRUE(after(60000));

    wire_->expect_reply(8000);
    // A leap past the deadline between two passes proves nothing about the server, so the deadline
    // is dropped, and the minute after it passes quietly.
    engine_.clock.advance(10000);  // the process was suspended
    EXPECT_TRUE(after(60000));

    wire_->expect_reply(8000);
    EXPECT_TRUE(after(8000));
    EXPECT_FALSE(after(1000));
    EXPECT_EQ(wire_->state().reason.log, "сервер не отвечает");
}

TEST_F(ConnectionTest, gives_up_a_server_that_does_not_open) {
    server_.become(Peer::Status::connecting);
    EXPECT_EQ(turn(), Events{});
    engine_.clock.advance(22000);
    // Exactly 22 seconds are still allowed; the next millisecond ends it.
    EXPECT_EQ(turn(), Events{});
    engine_.clock.advance(1);
    EXPECT_EQ(turn(), Events{"lost: El túnel de Korvane no respondió a tiempo."});
}

TEST_F(ConnectionTest, gives_the_reason_that_the_stream_has) {
    server_.become(Peer::Status::error, "sin red");
    // An opening that fails at once reports the text of the stream itself, with no "up" before it.
    EXPECT_FALSE(wire_->open("host"));
    EXPECT_EQ(poll(), Events{"lost: sin red"});
}

TEST_F(ConnectionTest, breaks_for_a_test_with_the_reason_given) {
    turn();
    wire_->stop(0, "обрыв (тест)");
    turn();
    // The line has already ended, so this second reason is ignored.
    wire_->fail("закрыто клиентом");
    EXPECT_EQ(poll(), Events{"lost: обрыв (тест)"});
}

TEST_F(ConnectionTest, asks_its_owner_what_to_do_with_packets) {
    for (const char* body : {"chat", "ping", "me"}) server_.say(frame(body));
    EXPECT_EQ(turn(), (Events{"up", "me", "chat"}));
    // The pong was queued while the first pass was reading; another pass is needed to send it.
    wire_->pass();
    EXPECT_EQ(server_.heard(), frame("pong"));

    wire_->set_background(true);
    server_.say(frame("chat"));
    EXPECT_EQ(turn(), Events{});
    wire_->set_background(false);

    server_.say(frame("other"));
    wire_->pass();
    // Nothing is polled here, so "other" grows old in the queue. At 2000 ms chat is still taken,
    // at 2001 it is dropped; with the one from the background that makes two.
    for (const int ms : {2000, 1}) {  // the second time the game is too far behind
        engine_.clock.advance(ms);
        server_.say(frame("chat"));
        wire_->pass();
    }
    EXPECT_EQ(poll(), (Events{"other", "chat"}));
    EXPECT_EQ(wire_->dropped_late, 2);
}

TEST_F(ConnectionTest, tells_how_late_a_packet_comes) {
    server_.say(frame("a"));
    wire_->pass();
    engine_.clock.advance(701);
    poll();
    EXPECT_EQ(lags_.back().queue_delay_ms, 701);
    EXPECT_TRUE(lags_.back().stale());
    // The argument is added to the limit of 700: 701 is late by default, in time for 701 and late
    // again for 699.
    EXPECT_FALSE(lags_.back().stale(1));
    EXPECT_TRUE(lags_.back().stale(-1));
    EXPECT_EQ(lag_.packet_age_ms + lag_.queue_delay_ms, 0);
}

TEST_F(ConnectionTest, ends_before_the_backlog_eats_the_memory) {
    turn();
    const Bytes packet = frame(std::string(65000, 'x'));
    // 2000 packets of 65000 bytes are 130 million, well over the limit of 100,663,296, so the end
    // must come within the loop. The game then gets the reason alone and none of the backlog.
    for (int i = 0; going_on_ && i < 2000; ++i) {
        server_.say(packet);
        if (going_on_) going_on_ = wire_->pass().has_value();
        EXPECT_LE(wire_->queue.backlog().bytes, 96 << 20);
    }
    EXPECT_EQ(poll(), Events{"lost: игра слишком долго была свёрнута (накоплено 96 МБ)"});
}

TEST(DeliveryBudget, grows_with_the_delay_up_to_a_limit) {
    const struct {
        int age_ms, frame_us, budget_us;
    } cases[]{
        {100, 500000, 8000},  {101, 16000, 30000},   {101, 100000, 50000},   {1000, 900000, 150000},
        {1001, 16000, 60000}, {1001, 100000, 75000}, {9999, 900000, 150000},
    };
    for (const auto& [age_ms, frame_us, budget_us] : cases)
        EXPECT_EQ(delivery_budget_us(age_ms, frame_us), budget_us) << age_ms << ", " << frame_us;
}

TEST(NetworkThreads, run_connections_and_end_after_them) {
    TestEngine engine;
    Lag lag;
    engine.tree.provide(lag);
    ScriptedServer server;
    std::string received;
    {
        // The inner scope makes the threads end before the checks: their destructor has to let the
        // wire send its last packets, or "logout" would be missing from what the server heard.
        NetworkThreads threads;
        const auto wire = std::make_shared<Wire>(
            Wire::Settings{.policy = std::make_shared<TestPolicy>()}, server.peer(), engine.clock);
        auto& connection = engine.tree.root().make<ServerConnection>(wire);
        connection.body_received.connect(
            connection, [&](ByteView body) { received += TestPolicy::text(body); });
        threads.run(wire, "host");
        for (int i = 0; i < 200; ++i) {
            server.say(frame("ping"));
            server.say(frame("a"));
            wire->send(bytes_of("b"));
            connection.poll();
        }
        while (received.size() < 200) connection.poll();
        // All 200 packets are awaited first, since closing throws away what has not been
        // delivered.
        wire->send(bytes_of("logout"));
        connection.close("logout");
    }
    EXPECT_EQ(received, std::string(200, 'a'));
    const Bytes heard = server.heard();
    // Each round leaves a pong of 6 bytes and a "b" of 3, and the logout adds 8: 1808 in all. How
    // pongs and "b" mix is up to the threads, so only the sum and the end are compared.
    EXPECT_EQ(heard.size(), 200 * (frame("pong").size() + frame("b").size()) + 8);
    EXPECT_TRUE(std::ranges::equal(std::span(heard).last(8), frame("logout")));
}

}  // namespace
}  // namespace kv
