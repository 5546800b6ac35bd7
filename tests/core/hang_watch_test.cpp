/*
 * Moves the clock by hand and calls look() to check when the hang watch writes to the report file:
 * 5, 30 and 120 s after frames stopped, and once more when they return. One test lets the watch's
 * own thread do the looking.
 */
#include "core/hang_watch.h"

#include <gmock/gmock.h>

#include "support/test_client.h"
#include "support/wait_until.h"

namespace kv {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class HangWatchTest : public testing::Test, protected TestClient {
protected:
    void look_after(double ms) {
        clock.advance(ms);
        core.hang_watch.look();
    }
    std::vector<std::string> told() { return core.report_file.lines(); }
};

TEST_F(HangWatchTest, tells_what_the_main_thread_did_when_frames_stopped) {
    core.hang_watch.at(HangWatch::PHASE_MAP);
    // The stop is counted from this first look. The phase began at 0, hence 1.5 s before it; 4900
    // ms later the 5 s are not yet full.
    look_after(1500);
    look_after(4900);
    EXPECT_THAT(told(), ElementsAre());
    look_after(100);
    // This comes after the stop, so its lead is given as 0.0 s and not as a negative number. The
    // last packet is named by its low byte, 0x1B.
    core.hang_watch.packet(0xFE1B);
    look_after(24'900);
    look_after(100);
    look_after(90'000);
    // At 420 s there is no further message.
    look_after(300'000);
    clock.begin_frame();
    look_after(0);
    look_after(1000);
    EXPECT_THAT(
        told(),
        ElementsAre(HasSubstr(" device: ЗАВИСАНИЕ: нет кадров 5 с, кадр 0, этап «карта» начат за "
                              "1.5 с до остановки, последний пакет 0xFF"),
                    HasSubstr("30 с, кадр 0, этап «пакет 0xFE1B» начат за 0.0 с"),
                    HasSubstr("120 с, кадр 0, этап «пакет 0xFE1B» начат за 0.0 с до остановки, "
                              "последний пакет 0x1B"),
                    HasSubstr("ЗАВИСАНИЕ кончилось: кадры пошли через 420.0 с")));
}

TEST_F(HangWatchTest, expects_no_frames_in_the_background) {
    window.input.push(Notice::paused);
    frame();
    look_after(0);
    look_after(60'000);
    EXPECT_THAT(told(), ElementsAre());
}

TEST_F(HangWatchTest, watches_from_a_thread_of_its_own) {
    core.hang_watch.start();
    wait_until([&] {
        clock.advance(1000);
        return !told().empty();
    });
}

}  // namespace
}  // namespace kv
