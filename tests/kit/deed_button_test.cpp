/*
 * Drives one DeedButton through simulated time and taps to see when it swallows a press: shortly
 * after the last one, just after its text has changed, and while an answer is awaited.
 */
#include "kit/deed_button.h"

#include "support/test_client.h"

namespace kv {
namespace {

struct DeedButtonTest : testing::Test, TestClient {
    DeedButtonTest() {
        button.set_size({200, 60});
        advance(1000);
        hasty = true;
    }
    int presses_after(double ms) {
        advance(ms);
        tap(button);
        return std::exchange(presses, 0);
    }

    int presses = 0;
    DeedButton& button = open<DeedButton>("Pay", [this] { ++presses; });
};

TEST_F(DeedButtonTest, does_once_what_was_meant_once) {
    EXPECT_EQ(presses_after(0), 1);
    EXPECT_EQ(presses_after(400), 0);
    // The refused tap at 400 ms does not start the pause anew, or this one, 800 ms after the
    // accepted press, would fail too.
    EXPECT_EQ(presses_after(400), 1);
}

TEST_F(DeedButtonTest, does_nothing_that_it_has_only_just_come_to_say) {
    button.set_text("Really?");
    EXPECT_EQ(presses_after(400), 0);
    EXPECT_EQ(presses_after(400), 1);
    advance(1000);
    down(button.screen_rect().centre());
    button.set_text("Pay");
    up();
    EXPECT_EQ(presses, 0) << "pressed for what it said before";
}

TEST_F(DeedButtonTest, waits_for_an_answer_that_may_never_come) {
    button.await();
    EXPECT_EQ(presses_after(4000), 0);
    button.answered();
    EXPECT_EQ(presses_after(400), 1);
    button.await();
    // No answer comes, so the wait has to run out by itself between 4000 and 5100 ms.
    EXPECT_EQ(presses_after(5100), 1);
}

}  // namespace
}  // namespace kv
