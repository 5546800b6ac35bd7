/*
 * Checks two accounts of how packets are coped with: TrafficReport as lines of text, BudgetReport
 * as packets sent back to the server. Both read a Wire joined to a scripted server, under a clock
 * that the tests move, so times come out exact.
 */
#include "net/traffic_report.h"

#include <gtest/gtest.h>

#include "net/budget_report.h"
#include "net/packet.h"
#include "support/scripted_peer.h"

namespace kv {
namespace {

class Reports : public testing::Test {
protected:
    Reports() { clock_.hold(); }
    void queue(int count, std::uint8_t op) {
        for (; count > 0; --count) wire_.queue.add(Bytes{op}, {}, clock_.ms());
    }
    // What the server has heard, without the length in front.
    Bytes sent() {
        wire_.pass();
        const Bytes heard = server_.heard();
        // Nothing heard must stay empty, since begin() + 2 would run past its end.
        return heard.empty() ? heard : Bytes(heard.begin() + 2, heard.end());
    }

    Clock clock_;
    ScriptedServer server_;
    Wire wire_{{}, server_.peer(), clock_};
};

TEST_F(Reports, tell_what_packets_cost_and_start_over) {
    TrafficReport report;
    using Lines = std::vector<std::string>;
    EXPECT_EQ(report.take(wire_, clock_.ms()), Lines{});
    report.handled(0x04, 1500);
    report.handled(0x0E, 2000);
    report.handled(0x0E, 3500);
    // Times are in microseconds: 1500 + 2000 + 3500 + 1 = 7001 gives 7 ms, and 5500 for 0x0E is
    // cut to 5. The limit of 2 keeps 0xFE out of the list.
    report.handled(0xFE, 1);
    report.skipped();
    wire_.dropped_late = 3;
    queue(40, 0x01);
    queue(10, 0x2F);
    clock_.advance(70);
    const std::string waiting = "очередь: 50 пакетов, 70 мс; состав: 0x01 x40, 0x2F x10";
    EXPECT_EQ(report.take(wire_, clock_.ms(), 2),
              (Lines{"пакеты: 4 за 7 мс; дороже всех: 0x0E 5 мс x2, 0x04 1 мс x1",
                     "события: устарело до разбора 1, не принято в догонке 3", waiting}));
    // The counts were cleared by the take before, but the 50 packets still wait.
    EXPECT_EQ(report.take(wire_, clock_.ms()), Lines{waiting});
}

TEST_F(Reports, go_to_the_server_when_it_asks_for_them) {
    BudgetReport report(clock_);
    report.poll(wire_);
    report.paused(wire_);
    EXPECT_EQ(sent(), Bytes{});

    const auto wish = [](int ms) { return Packet(0xFE).h(0x7F01).h(0).h(ms); };
    EXPECT_FALSE(report.take(Packet(0xFE).h(0x7F02).h(0).h(500).data));
    // One byte stands where the interval needs two.
    EXPECT_FALSE(report.take(Packet(0xFE).h(0x7F01).h(0).c(1).data));
    EXPECT_TRUE(report.take(wish(500).data));
    queue(2, 1);
    clock_.advance(499);
    report.poll(wire_);
    EXPECT_EQ(sent(), Bytes{});
    wire_.queue.clear();
    clock_.advance(1);
    report.poll(wire_);
    // 499 was seen by the earlier poll and is kept until the interval of 500 is up.
    EXPECT_EQ(sent(), Packet(0xD0).h(0x6F).h(499).c(0).h(0).data);
    report.paused(wire_);
    // A pause is reported at once as 65535, and the first poll after resumed reports 0 without
    // waiting for the interval.
    EXPECT_EQ(sent(), Packet(0xD0).h(0x6F).h(65535).c(0).h(0).data);
    report.resumed();
    report.poll(wire_);
    EXPECT_EQ(sent(), Packet(0xD0).h(0x6F).h(0).c(0).h(0).data);
    report.stop();
    clock_.advance(60000);
    report.poll(wire_);
    EXPECT_EQ(sent(), Bytes{});
}

}  // namespace
}  // namespace kv
