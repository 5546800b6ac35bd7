/*
 * Checks how PingProbe splits the wait for an answer into the network's part and the client's,
 * with a server and a clock that the test moves by hand. run_to_probe() lets frames pass until a
 * probe has gone out, answer() replies to it, and the slow ones are gathered in spikes from the
 * device's notes.
 */
#include "hud/status_strip.h"

#include <gmock/gmock.h>

#include "hud/ping_probe.h"
#include "support/test_session.h"

namespace kv {
namespace {

class PingProbeTest : public testing::Test {
protected:
    PingProbeTest() {
        test.core.device.noted.connect(probe, [this](const std::string& text) {
            if (text.starts_with("скачок пинга")) spikes.push_back(text);
        });
        test.enter_world();
    }

    // heard() hands each packet over once, so this counts the probes since the last call, and a
    // sum over frames counts none twice.
    int sent() { return static_cast<int>(std::ranges::count(ops(), 0x9D)); }
    std::vector<int> ops() {
        std::vector<int> found;
        for (const Bytes& packet : test.lines.back().heard()) found.push_back(packet[0]);
        return found;
    }
    void run_to_probe() {
        for (int i = 0; i < 60 && sent() == 0; ++i) test.frame(100);
    }
    // The answer to the next probe comes after this, and waits for the game as long again.
    void answer(double network_ms, double client_ms) {
        run_to_probe();
        test.frame(network_ms);
        test.lines.back().say(Packet(0xC1));
        // The packet arrives here. The clock then moves on without a frame, and that gap is the
        // client's delay.
        test.lines.back().turn();
        test.clock.advance(client_ms);
        test.frame(0);
    }

    TestSession test;
    PingProbe& probe = test.tree.root().make<PingProbe>();
    std::vector<std::string> spikes;
};

TEST_F(PingProbeTest, tells_the_delay_of_the_client_from_that_of_the_network) {
    EXPECT_FALSE(probe.delay_ms);
    answer(50, 20);
    EXPECT_FLOAT_EQ(probe.delay_ms.value(), 20);
    // The step from 20 towards 120 is taken by 0.4: 20 + 0.4 × 100 = 60.
    answer(50, 120);
    EXPECT_FLOAT_EQ(probe.delay_ms.value(), 60);  // smoothed
    EXPECT_TRUE(spikes.empty());
}

TEST_F(PingProbeTest, notes_one_slow_answer_in_a_while) {
    for (int i = 0; i < 2; ++i) answer(400, 10);
    EXPECT_EQ(spikes.size(), 1u);
    for (int i = 0; i < 2; ++i) answer(400, 10);
    EXPECT_EQ(spikes.size(), 2u);
}

TEST_F(PingProbeTest, asks_again_when_an_answer_is_lost) {
    run_to_probe();
    int again = 0;
    // 110 frames of 100 ms make 11 seconds without an answer.
    for (int i = 0; i < 110; ++i) {
        test.frame(100);
        again += sent();
    }
    EXPECT_EQ(again, 2);
}

}  // namespace
}  // namespace kv
