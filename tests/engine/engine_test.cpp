/*
 * Drives an engine frame by frame and checks what happens in which order. Several tests connect
 * callbacks that each append a word to one text, then compare the text after frame(), run() or the
 * engine's destruction. Others count draws, timers and ticks over a known number of frames. The
 * last tests use a Clock alone, for its starting value and its frame cap.
 */
#include "engine/engine.h"

#include <ctime>

#include "engine/render/counting_gpu.h"
#include "engine/ui/label.h"
#include "support/test_ui.h"

namespace kv {
namespace {

TEST(Engine, hands_out_events_before_anything_else_runs) {
    TestEngine engine;
    std::string text;
    Node& root = engine.tree.root();
    engine.window.event.connect(root, [&](Event& event) {
        if (std::holds_alternative<Notice>(event)) text += "notice ";
        if (std::holds_alternative<PointerEvent>(event)) text += "pointer ";
    });
    root.after(0, [&] { text += "timer "; });
    root.next_frame([&] { text += "next "; });
    // The number of pictures shown is 0 here and 1 in after_draw, which proves that the picture
    // goes to the window between the two signals.
    engine.tree.before_draw.connect(root,
                                    [&] { text += "draw" + std::to_string(engine.window.shown); });
    engine.tree.after_draw.connect(root,
                                   [&] { text += " shown" + std::to_string(engine.window.shown); });

    engine.window.input.push(Notice::resumed);
    engine.window.input.press(EventQueue::LEFT, {});
    engine.frame();
    EXPECT_EQ(text, "notice pointer timer next draw0 shown1");
}

TEST(Engine, draws_nothing_while_minimised_and_goes_on_all_the_same) {
    TestUi engine;
    engine.open<Label>("text");
    int timers = 0, frames = 0;
    engine.tree.root().every(0.01, [&] { ++timers; });
    engine.tree.after_draw.connect(engine.tree.root(), [&] { ++frames; });  // flows wait for it
    // Runs one frame and returns the card's draw count after it, so each call below is one frame.
    const auto draws = [&] {
        engine.frame();
        return engine.gpu->counts().draws;
    };
    const int shown = engine.window.shown;
    EXPECT_GT(draws(), 0);
    engine.window.is_minimised = true;
    EXPECT_EQ(draws(), 0);
    engine.window.is_minimised = false;
    EXPECT_GT(draws(), 0);
    // The middle one of the three frames is minimised, so only two are shown, while the timer and
    // after_draw still run in all three.
    EXPECT_EQ(engine.window.shown, shown + 2);
    EXPECT_EQ(timers, 3);
    EXPECT_EQ(frames, 3);
}

TEST(Engine, ends_after_the_frame_in_which_the_window_is_closed) {
    TestEngine engine;
    std::string text;
    Node& root = engine.tree.root();
    engine.window.event.connect(root, [&](Event& event) {
        // std::get throws on any other kind of event, so this test may only push notices.
        if (std::get<Notice>(event) == Notice::close_asked) text += "told ";
    });
    engine.tree.after_draw.connect(root, [&] { text += "drawn "; });

    engine.frame();
    engine.window.input.push(Notice::close_asked);
    engine.restart_on_exit();
    // run() returns true because a restart was asked for. The notice waits in the queue until
    // run() hands it out, and that frame is still drawn to its end: "told" comes before the second
    // "drawn".
    EXPECT_TRUE(engine.run());
    EXPECT_EQ(text, "drawn told drawn ");
}

TEST(Engine, starts_again_when_the_graphics_card_has_lost_its_pictures) {
    TestEngine engine;
    static_cast<CountingGpu&>(*engine.gpu).facts_.adapter = "A card";  // that remembers nothing
    engine.expected_warnings = 1;
    bool reported = false;
    const log::Catcher catcher(
        [&](const log::Entry& entry) { reported |= entry.kind == log::Kind::error; });
    engine.window.input.push(Notice::resumed);
    EXPECT_TRUE(engine.run());
    EXPECT_TRUE(reported);
}

TEST(Engine, ends_in_the_reverse_order_of_its_start) {
    struct Part : Node {
        Part(std::string title, std::string& text) : text_(text) { set_name(std::move(title)); }
        // Adds a plus if a scene is still current at the moment when this node leaves.
        void exit() override { text_ += name() + (service<Scenes>().current() ? "+ " : " "); }
        std::string& text_;
    };
    // Declared outside the block, because the engine's destructor makes the nodes and the job
    // write to it.
    std::string text;
    {
        TestEngine engine;
        Node& root = engine.tree.root();
        root.make<Part>("net", text);
        engine.scenes.add("world", [&] { return std::make_unique<Part>("world", text); });
        engine.scenes.change("world");
        engine.frame();
        root.make<Part>("power", text);
        engine.tree.leaving.connect(root, [&] { text += "leaving "; });
        // A job that ends late still finds the queue for its result.
        engine.workers.run("late", Priority::normal, [&, owner = root.id()](StopFlag stop) {
            while (!stop.stopped()) std::this_thread::yield();
            engine.schedule.defer(owner, [] {});
            text += "job";
        });
    }
    // The scene goes first and is still current while it leaves. Then the nodes go in reverse
    // order, power before net, and the job is the last to write.
    EXPECT_EQ(text, "leaving world+ power net job");
}

TEST(Engine, saves_settings_before_it_ends_at_once) {
    TestEngine engine;
    bool saved = false;
    // Stays false if the process has already ended when the signal comes, so the order of the two
    // is tested and not just the signal.
    engine.tree.leaving.connect(engine.tree.root(), [&] { saved = !engine.process.ended; });
    engine.end_now();
    EXPECT_TRUE(saved);
    EXPECT_TRUE(engine.process.ended);
}

TEST(Engine, ticks_once_a_frame_while_the_game_stands_still) {
    TestEngine engine;
    int ticks = 0;
    engine.clock.time_scale = 0;
    engine.tree.fixed_tick.connect(engine.tree.root(), [&] { ++ticks; });
    for (int i = 0; i < 3; ++i) engine.frame();
    EXPECT_EQ(ticks, 3);
}

// 600,000 ms are ten minutes. A stored time of 0 therefore reads as more than ten minutes ago,
// even right after the start.
TEST(Clock, starts_long_after_what_a_stored_zero_means) { EXPECT_GT(Clock().ms(), 600'000); }

TEST(Clock, sleeps_to_keep_the_frame_cap) {
    Clock clock;
    // Values of 0 or less give 0, and others are brought into the range from 10 to 120. The last
    // pair leaves the cap at 120, which the timing below relies on.
    for (const auto& [asked, set] : {std::pair{0, 0}, {-1, 0}, {5, 10}, {60, 60}, {500, 120}}) {
        clock.set_frame_cap(asked);
        EXPECT_EQ(clock.frame_cap(), set);
    }
    const auto start = clock.us();
    const auto busy = std::clock();
    for (int frame = 0; frame < 13; ++frame) {
        clock.begin_frame();
        clock.wait_for_next_frame();
    }
    // Thirteen frames have twelve waits of 1/120 s between them, 100 ms in all; the bound leaves 1
    // ms for rounding.
    EXPECT_GE(clock.us() - start, 99'000);  // the first frame waits for nothing
    // std::clock counts processor time. Less than 50 ms of it shows that the waits sleep and do
    // not spin.
    EXPECT_LT(std::clock() - busy, CLOCKS_PER_SEC / 20);
}

}  // namespace
}  // namespace kv
