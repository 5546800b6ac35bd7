/*
 * Steps tweens with frames of known length and checks the values they write, their curves and when
 * their end is told. A tween belongs to a node and goes on after its handle is gone, as the
 * unnamed ones here do; it ends with its node.
 */
#include "engine/ui/tween.h"

#include "support/test_ui.h"

namespace kv {
namespace {

TEST(Tween, runs_its_tracks_together_each_with_its_delay) {
    TestUi ui;
    auto& control = ui.open<Control>();
    int ended = 0;
    Tween(control)
        .to(control.tint.a, 0, {0.2, Curve::linear})
        .to(control.shift, {100, 0}, {0.1, Curve::linear, 0.1})
        .then([&] { ++ended; });
    // After 50 of 200 ms the tint has gone a quarter of the way from 1 to 0.
    ui.frame(50);
    EXPECT_FLOAT_EQ(control.tint.a, 0.75f);
    EXPECT_EQ(control.shift.x, 0);
    // Where the value has got to meanwhile, the delayed track begins.
    control.shift.x = 50;
    // At 150 ms the delayed track is 50 of its 100 ms along, and halfway from 50 to 100 is 75. A
    // start value taken at creation would give 50.
    ui.frame(100);
    EXPECT_FLOAT_EQ(control.shift.x, 75);
    EXPECT_EQ(ended, 0);
    ui.frame(60);
    EXPECT_EQ(control.shift.x, 100);
    EXPECT_EQ(control.tint.a, 0);
    EXPECT_EQ(ended, 1);
}

TEST(Tween, all_curves_lead_from_start_to_end) {
    const std::pair<Curve, float> HALFWAY[]{{Curve::linear, 0.5f},
                                            {Curve::quad_in, 0.25f},
                                            {Curve::quad_out, 0.75f},
                                            {Curve::cubic_out, 0.875f},
                                            {Curve::sine, 0.5f}};
    for (const auto& [curve, half] : HALFWAY) {
        TestUi ui;
        std::vector<float> shares;
        Tween(ui.tree.root()).run({0.2, curve}, [&](float share) { shares.push_back(share); });
        // The frames reach 0, 0.5 and 1; the fourth finds the tween ended and adds no share.
        for (const double ms : {0, 100, 100, 100}) ui.frame(ms);
        ASSERT_EQ(shares.size(), 3u);
        EXPECT_EQ(shares[0], 0);
        EXPECT_NEAR(shares[1], half, 1e-6);
        EXPECT_EQ(shares[2], 1);
    }
}

TEST(Tween, a_stopped_one_and_one_without_its_node_end_silently) {
    TestUi ui;
    int ended = 0, steps = 0;
    const auto start = [&](Node& node) {
        return Tween(node).run({0.1}, [&](float) { ++steps; }).then([&] { ++ended; });
    };
    auto& node = ui.open<Control>();
    Tween stopped = start(node);
    Tween orphan = start(node);
    stopped.stop();
    ui.frame();
    // Both were started, but only the one not stopped has made a step.
    EXPECT_EQ(steps, 1);
    node.free_now();
    ui.advance(200);
    EXPECT_EQ(steps, 1);
    EXPECT_EQ(ended, 0);
    EXPECT_FALSE(orphan.running());
}

}  // namespace
}  // namespace kv
