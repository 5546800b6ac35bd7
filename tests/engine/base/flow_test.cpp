/*
 * Drives coroutines that belong to a node through waits for time, signals, frames and conditions.
 * A flow runs at once up to its first wait, and afterwards the frames of the test engine or an
 * emitted signal carry it on. The node's life bounds the flow: when the node is freed or taken out
 * of the tree, the flow goes no further than its current or next wait.
 */
#include "engine/base/flow.h"

#include "support/test_engine.h"

namespace kv {
namespace {

struct Storyteller : Node {
    std::string text;
    Signal<int> spoken;

    Flow tell() {
        text += "a";
        co_await seconds(0.5);
        text += "b";
        co_await emitted(spoken);
        text += "c";
        co_await frames(2);
        // The condition never holds, so the wait ends at its limit and yields false, which adds
        // "no".
        text += co_await until([] { return false; }, 100) ? "yes" : "no";
    }

    Flow stand_still(Clock& clock) {
        // Lives in the coroutine's frame across the wait. Destroying the frame runs the
        // destructor, so the time scale comes back even though the flow never reaches its end.
        struct Scale {
            Clock& clock;
            ~Scale() { clock.time_scale = 1; }
        } guard{clock};
        clock.time_scale = 0;
        // With a scale of 0 game time stands still, so this wait can end only by being destroyed.
        co_await seconds(1);
        ADD_FAILURE() << "game time went on";
    }

    Flow ask(int& asked) {
        co_await until(
            [&] {
                ++asked;
                return false;
            },
            10'000);
    }

    Flow vanish(int& steps) {
        // The node is gone after this call while the body runs on to its next wait. From here on
        // it may touch only steps, which lives outside the node.
        free_now();
        ++steps;
        co_await frames(1);
        ++steps;
    }
};

TEST(Flow, tells_its_story_with_waits) {
    TestEngine engine;
    auto& teller = engine.tree.root().make<Storyteller>();
    const Flow flow = teller.tell();
    EXPECT_EQ(teller.text, "a");
    engine.advance(520);
    EXPECT_EQ(teller.text, "ab");
    // No frame is needed: the emission itself resumes the flow, before emit returns.
    teller.spoken.emit(1);
    EXPECT_EQ(teller.text, "abc");
    engine.advance(64);
    EXPECT_FALSE(flow.done());
    engine.advance(200);
    EXPECT_EQ(teller.text, "abcno");
    EXPECT_TRUE(flow.done());
}

TEST(Flow, gives_back_what_it_changed_when_its_owner_leaves) {
    TestEngine engine;
    auto& teller = engine.tree.root().make<Storyteller>();
    teller.stand_still(engine.clock);
    engine.advance(2000);
    EXPECT_EQ(engine.clock.time_scale, 0);
    teller.free_now();
    EXPECT_EQ(engine.clock.time_scale, 1);
}

TEST(Flow, runs_nothing_more_of_a_wait_that_was_cancelled) {
    TestEngine engine;
    auto& teller = engine.tree.root().make<Storyteller>();
    int asked = 0;
    // The condition is asked once as soon as the wait begins, which makes 1. The cancelled wait
    // isn't asked again in the frame.
    teller.ask(asked).cancel();
    engine.frame();
    EXPECT_EQ(asked, 1);

    teller.ask(asked);
    const auto parked = teller.take();
    engine.frame();
    EXPECT_EQ(asked, 2);
}

TEST(Flow, ends_at_its_first_wait_when_its_owner_is_parked_outside_the_tree) {
    TestEngine engine;
    auto& teller = engine.tree.root().make<Storyteller>();
    const auto parked = teller.take();
    EXPECT_TRUE(teller.tell().done());
    EXPECT_EQ(teller.text, "a");
}

TEST(Flow, that_destroys_its_owner_ends_at_its_next_wait) {
    TestEngine engine;
    int steps = 0;
    // The first step is counted after the node's death, the second never, as the flow ends at the
    // wait between them.
    engine.tree.root().make<Storyteller>().vanish(steps);
    engine.advance(100);
    EXPECT_EQ(steps, 1);
}

}  // namespace
}  // namespace kv
