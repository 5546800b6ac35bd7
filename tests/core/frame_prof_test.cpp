/*
 * Feeds frames of chosen length to the frame profiler and reads back its counts of freezes, their
 * likely cause, the lines it prints and which minutes are accepted for a report. Time comes from
 * the test's clock, so the lengths are exact. minute_of() runs its frames and then calls
 * minute_summary(), which closes the minute that minute() returns.
 */
#include "core/frame_prof.h"

#include <gmock/gmock.h>

#include <optional>

#include "core/core.h"
#include "engine/base/json.h"
#include "support/test_ui.h"

namespace kv {
namespace {

using testing::EndsWith;
using testing::HasSubstr;

class FrameProfTest : public testing::Test {
protected:
    // Runs before the members are destroyed, so the engine leaves while core still exists.
    ~FrameProfTest() override { engine.leave(); }

    void start(const char* hook = "") {
        // The system and the hook are set before Core is built, so that its profiler starts with
        // them.
        engine.process.answers.machine.system = "Android";
        engine.environment.variables["TYV_FRAME_PROF"] = hook;
        core.emplace(engine);
        prof = &core->frames;
        engine.frame();
    }
    FrameProf::Minute minute_of(std::initializer_list<double> frames_ms) {
        for (const double ms : frames_ms) engine.away(ms);
        prof->minute_summary();
        return prof->minute();
    }

    TestUi engine;
    std::optional<Core> core;
    FrameProf* prof = nullptr;
    std::vector<std::string> printed;
    // Declared after printed, which it fills, and so destroyed before it.
    log::Catcher catcher{[this](const log::Entry& entry) {
        if (entry.text.starts_with("[prof]")) printed.push_back(entry.text);
    }};
};

TEST_F(FrameProfTest, phones_count_their_freezes_by_the_minute) {
    start();
    EXPECT_EQ(minute_of({}).frames, 0);
    const auto minute = minute_of({16, 100, 310, 99});
    EXPECT_EQ(minute.frames, 4);
    // The bounds are inclusive: 100 and 310 count for n100, 99 does not. ms is the longest frame,
    // not the sum.
    EXPECT_EQ(minute.n100, 2);
    EXPECT_EQ(minute.n300, 1);
    EXPECT_EQ(minute.ms, 310);
    engine.frame(150);
    EXPECT_THAT(prof->minute_summary(),
                HasSubstr("от 100 мс 1, от 300 мс 0 из 1, худший 150 мс ("));
    EXPECT_EQ(prof->minute_summary(), "");
}

TEST_F(FrameProfTest, a_pause_is_no_freeze) {
    start();
    engine.window.input.push(Notice::paused);
    engine.away(5000);
    engine.window.input.push(Notice::resumed);
    EXPECT_EQ(minute_of({3000, 16}).n100, 0);
}

TEST_F(FrameProfTest, what_happened_shortly_before_may_explain_a_freeze) {
    start();
    prof->mark_event("окно 40_inventory");
    engine.advance(3000);
    // The age runs to the start of the freeze: 3.0 s, not 3.4. At the next freeze the event is
    // 12.4 s old and no longer named.
    EXPECT_THAT(minute_of({400}).cause, EndsWith(", после: окно 40_inventory (3.0 с до)"));
    engine.advance(9000);
    EXPECT_THAT(minute_of({400}).cause, testing::Not(HasSubstr("после")));
}

TEST_F(FrameProfTest, profiling_names_the_heaviest_parts_of_a_slow_frame) {
    start("2");
    const auto spend = [&](double ms) {
        engine.clock.set_frame_cap(30);  // slow is what takes more than 83.3 ms
        // The two sections of 5 ms become "actors 10.0x2", and the frame below is 10 ms shorter to
        // make up for them. add() takes microseconds: 20'000 is 20.0 ms, while the 299 of dust are
        // too little to be named.
        for (int i = 0; i < 2; ++i) {
            const FrameProf::Section timing(*prof, "actors");
            engine.clock.advance(5);
        }
        prof->add("sound", 20'000);
        prof->add("dust", 299);
        engine.frame(ms - 10);
    };
    spend(83);
    EXPECT_THAT(printed, testing::ElementsAre(HasSubstr("включено")));
    spend(90);
    EXPECT_THAT(printed.back(), EndsWith("кадр 90.0 мс: sound 20.0, actors 10.0x2"));
    prof->minute_summary();
    EXPECT_EQ(prof->minute().cause, "sound 20.0, actors 10.0x2");

    engine.advance(10'000);
    const auto summary = printed.end() - 2;
    EXPECT_THAT(summary[0], HasSubstr("макс 90.0, >25 мс: 2, >50 мс: 2"));
    // Both calls of spend() count, 40 ms of sound and 20 ms of actors, shared out over the frames
    // of the whole ten seconds.
    EXPECT_THAT(summary[1], HasSubstr("метки, мс на кадр: sound 0.06, actors 0.03"));
}

TEST_F(FrameProfTest, only_bad_minutes_of_phones_are_reported_and_not_too_often) {
    start();
    FrameReport& report = core->frame_report;
    const FrameProf::Minute bad{
        .frames = 900, .n300 = 1, .ms = 310, .cause = "12:03:44, шейдеры +2"};
    EXPECT_FALSE(report.offer(bad)) << "nobody to tell";
    core->config.deployment.frame_report_url = "https://127.0.0.1:1/frames";
    EXPECT_FALSE(report.offer({.frames = 900, .n100 = 2, .ms = 150}));
    EXPECT_TRUE(report.offer({.frames = 900, .n100 = 3, .ms = 150}));
    engine.clock.advance(240'000);
    EXPECT_FALSE(report.offer(bad));
    // The offer accepted above was the first of MOST, so the loop starts at 1.
    for (int i = 1; i < FrameReport::MOST; ++i) {
        engine.clock.advance(FrameReport::INTERVAL_MS);
        EXPECT_TRUE(report.offer(bad));
    }
    engine.clock.advance(FrameReport::INTERVAL_MS);
    EXPECT_FALSE(report.offer(bad));
    const Value record = parse_json(report.record(bad), "test");
    // The report leaves out the time of day that the cause began with.
    EXPECT_EQ(record["cause"].text(), "шейдеры +2");
    EXPECT_EQ(record["n300"].as_int(), 1);
}

}  // namespace
}  // namespace kv
