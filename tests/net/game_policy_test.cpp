/*
 * Feeds hand-made packets through a wire to the network policy and checks what becomes of each:
 * answered at once, kept in the queue, or dropped. The fixture's helper frames a packet, lets the
 * scripted server say it and runs one pass of the wire, so no thread or real waiting is involved.
 * Time moves only when a test advances the held clock. The flags that a running game would set,
 * such as started or in_world, are set by the tests themselves, and they decide how the same
 * packet is treated.
 */
#include "net/game_policy.h"

#include <gtest/gtest.h>

#include "net/game_messages.h"
#include "net/packet.h"
#include "support/scripted_peer.h"

namespace kv {
namespace {

// Round trips of 1 to 25 ms go in and the first falls out, leaving 2 to 25. Their mean of 13.5 is
// reported as 13, and the 95th percentile is the second largest, 24.
TEST(PingMeter, keeps_the_last_24_round_trips) {
    PingMeter pings;
    EXPECT_FALSE(pings.stats());
    pings.answered(5);  // to nothing
    EXPECT_EQ(pings.take(50), -1);
    for (int ms = 1; ms <= 25; ++ms) {
        pings.sent(1000);
        EXPECT_EQ(pings.waiting(), -1);
        pings.answered(1000 + ms);
        EXPECT_EQ(pings.waiting(), ms);
        // The total time is twice the network time, so the client's share equals ms as well. A
        // second take finds nothing, since the first one used the answer up.
        EXPECT_EQ(pings.take(2 * ms), ms);
        EXPECT_EQ(pings.take(500), -1);
    }
    const PingStats stats = pings.stats().value();
    EXPECT_EQ(stats.samples, 24);
    EXPECT_EQ(stats.net_min, 2);
    EXPECT_EQ(stats.net_avg, 13);
    EXPECT_EQ(stats.net_p95, 24);
    EXPECT_EQ(stats.net_max, 25);
    EXPECT_EQ(stats.client_avg, 13);
    EXPECT_EQ(stats.client_max, 25);
}

class GamePolicyTest : public testing::Test {
protected:
    GamePolicyTest() { clock_.hold(); }

    void say(const Packet& packet) {
        // The length in front counts its own two bytes too.
        server_.say(Packet().h(packet.data.size() + 2).b(packet.data).data);
        wire_.pass();
    }

    Clock clock_;
    ScriptedServer server_;
    std::vector<std::string> notes_;
    // Members are built in the order of declaration: the policy needs the clock and the notes, and
    // the wire below needs the policy.
    std::shared_ptr<GamePolicy> policy_ = std::make_shared<GamePolicy>(
        clock_, [this](const std::string& note) { notes_.push_back(note); });
    Wire wire_{{.policy = policy_}, server_.peer(), clock_};
};

TEST_F(GamePolicyTest, answers_pings_while_the_main_thread_stands_still) {
    const Packet ping = Packet(0xD3).d(-77);
    say(ping);
    EXPECT_EQ(wire_.queue.backlog().packets, 1);  // the handshake is not over

    policy_->started = true;
    policy_->in_background = true;
    for (int minute = 0; minute < 60; ++minute) {
        clock_.advance(60000);
        say(ping);
    }
    EXPECT_EQ(wire_.queue.backlog().packets, 1);
    wire_.pass();
    // The length is 2 + 1 + 3 * 4 = 15, and the number from the ping comes back unchanged.
    const Bytes answer = Packet().h(15).c(0xA8).d(-77).d(60).d(2000).data;
    const Bytes heard = server_.heard();
    // The backlog still holds just the first ping, so the 60 later ones were answered without
    // being queued.
    EXPECT_EQ(heard.size(), 60 * answer.size());
    EXPECT_TRUE(std::equal(answer.begin(), answer.end(), heard.begin()));
    EXPECT_EQ(policy_->pings_in_background, 60);
}

TEST_F(GamePolicyTest, measures_pings_where_they_arrive) {
    policy_->started = true;
    policy_->pings.sent(clock_.ms());
    clock_.advance(40);
    say(Packet(0xC1));
    clock_.advance(500);
    // Of 540 ms in total, 40 passed before the answer reached the wire; the other 500 are the
    // client's own.
    EXPECT_EQ(policy_->pings.take(540), 40);
    EXPECT_EQ(policy_->pings.stats()->client_max, 500);
}

TEST_F(GamePolicyTest, remembers_why_the_server_closes) {
    policy_->started = true;
    EXPECT_EQ(policy_->server_close, nullptr);
    say(Packet(0x7E));
    EXPECT_STREQ(policy_->server_close, "сервер отключил персонажа (LeaveWorld)");
    EXPECT_EQ(notes_, std::vector<std::string>{"сеть: от сервера LeaveWorld 0x7E"});
    say(write(CharSelectionInfo{}));
    EXPECT_EQ(policy_->server_close, nullptr) << "it was only the way to the characters";
}

// The same attack by object 7 is queued before the world and dropped in it. The player's own, by
// object 5, is kept, which makes two queued and one dropped.
TEST_F(GamePolicyTest, drops_the_crowd_in_the_world_only) {
    policy_->started = true;
    policy_->player_obj_id = 5;
    wire_.set_background(true);
    const Packet attack = Packet(0x05).d(7);
    say(attack);
    policy_->in_world = true;
    say(attack);
    say(Packet(0x05).d(5));
    EXPECT_EQ(wire_.queue.backlog().packets, 2);
    EXPECT_EQ(wire_.dropped_late, 1);
}

}  // namespace
}  // namespace kv
