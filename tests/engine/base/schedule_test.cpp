/*
 * Checks timers and calls for the next frame against the test engine's clock. Game timers follow
 * the time scale, real ones don't, and time spent away hardly counts for either. The order within
 * a frame matters as well: what a callback asks for later must not run in the same frame, while
 * deferred calls do, up to a limit.
 */
#include "engine/base/schedule.h"

#include <cmath>

#include "support/test_engine.h"

namespace kv {
namespace {

TEST(Schedule, game_timers_stand_while_the_game_does) {
    TestEngine engine;
    Node& root = engine.tree.root();
    std::string text;
    root.after(0.1, [&] { text += "game"; });
    root.after_real(0.1, [&] { text += "real"; });
    engine.clock.time_scale = 0;
    engine.advance(10'000);
    EXPECT_EQ(text, "real");
    engine.clock.time_scale = 1;
    engine.advance(200);
    EXPECT_EQ(text, "realgame");
}

TEST(Schedule, repeated_timers_drop_missed_beats_and_can_be_stopped) {
    TestEngine engine;
    int beats = 0;
    // The callback holds timer by reference and stops it from within its own beat, so the variable
    // must outlive the callback.
    Timer timer = engine.tree.root().every(0.1, [&] {
        if (++beats == 3) timer.stop();
    });
    // One frame of 1000 ms covers ten periods of 0.1 s, but the callback runs once, since missed
    // beats are dropped and not made up.
    engine.frame(1000);
    EXPECT_EQ(beats, 1);
    engine.advance(1000);
    EXPECT_EQ(beats, 3);
    EXPECT_FALSE(timer.running());
}

TEST(Schedule, time_in_which_the_game_could_do_nothing_does_not_count) {
    TestEngine engine;
    Node& root = engine.tree.root();
    const Timer game = root.after(5, [] {}), real = root.after_real(5, [] {});
    const std::int64_t since = engine.clock.awake_ms();
    // A minute away counts as 1000 ms. The 4000 ms below bring the total to 5000, just enough for
    // both timers of 5 s.
    engine.away(60'000);
    EXPECT_TRUE(game.running() && real.running());
    EXPECT_EQ(engine.clock.awake_ms() - since, 1000);
    engine.advance(4000);
    EXPECT_FALSE(game.running() || real.running());
}

TEST(Schedule, a_period_that_is_none_means_every_frame) {
    TestEngine engine;
    int beats = 0;
    // Zero, negative and NaN periods each beat once a frame: three timers in three frames make 9.
    for (const double period : {0.0, -1.0, std::nan("")})
        engine.tree.root().every(period, [&] { ++beats; });
    for (int i = 0; i < 3; ++i) engine.frame();
    EXPECT_EQ(beats, 9);
}

TEST(Schedule, what_an_event_asks_for_later_comes_after_its_own_frame) {
    TestEngine engine;
    Node& root = engine.tree.root();
    std::string text;
    // Even a delay of 0 waits: the event comes in the first frame, which only draws, and both
    // calls run in the second one before its drawing.
    engine.window.event.connect(root, [&](Event&) {
        root.after(0, [&] { text += "timer "; });
        root.next_frame([&] { text += "next "; });
    });
    engine.tree.after_draw.connect(root, [&] { text += "drawn "; });
    engine.window.input.push(Notice::resumed);
    engine.frame();
    engine.frame();
    EXPECT_EQ(text, "drawn timer next drawn ");
}

TEST(Schedule, try_again_loops_run_once_a_frame) {
    TestEngine engine;
    Node& root = engine.tree.root();
    int tries = 0;
    // Passes itself on by reference, so it must stay alive as long as frames may call it.
    std::function<void()> again = [&] {
        ++tries;
        root.next_frame(again);
    };
    root.next_frame(again);
    for (int i = 0; i < 3; ++i) engine.frame();
    EXPECT_EQ(tries, 3);

    engine.expected_warnings = 1;  // the same loop with `defer` never ends: eight rounds and a word
    int rounds = 0;
    std::function<void()> endless = [&] {
        // Each deferred call starts another round in the same frame. The engine gives up after
        // eight with a warning, and the bound of 10 only keeps the test from hanging if it didn't.
        if (++rounds < 10) root.defer(endless);
    };
    root.defer(endless);
    engine.frame();
    EXPECT_EQ(rounds, 8);
}

}  // namespace
}  // namespace kv
