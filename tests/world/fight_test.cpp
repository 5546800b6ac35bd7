/*
 * Feeds Fight with ticks of chosen lengths and checks the level it comes to. A test sets the load,
 * as players or fx, and then plays stretches at given frame rates. The stretches build on each
 * other, since the same Fight goes on measuring through them.
 */
#include "world/fight.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

// Lets so many seconds pass at a frame rate; answers the level.
int play(Fight& fight, double seconds, float fps, int cap = 0) {
    for (double passed = 0; passed < seconds; passed += 1 / fps) fight.tick(1 / fps, cap);
    return fight.level();
}

TEST(Fight, the_level_rises_under_load_and_falls_when_frames_are_fast_again) {
    Fight fight;
    fight.players = 8;
    EXPECT_EQ(play(fight, 9.5, 10), 0) << "nothing is judged at first";
    EXPECT_EQ(play(fight, 4, 20), 1);
    EXPECT_EQ(play(fight, 20, 20), 1) << "20 is not below 16 and not above 30";
    EXPECT_EQ(play(fight, 4, 12), 2);
    // Falling takes longer than rising: 4 slow seconds were enough to go up, but after 7 fast ones
    // the level still holds, and it drops within the next 4.
    EXPECT_EQ(play(fight, 7, 50), 2);
    EXPECT_EQ(play(fight, 4, 50), 1);
}

TEST(Fight, without_load_it_falls_whatever_the_rate) {
    Fight fight;
    fight.fx = 6;
    EXPECT_EQ(play(fight, 16, 10), 2);
    // 6 count as load and 5 do not. The level then goes down one step at a time, although the rate
    // stays at 10.
    fight.fx = 5;
    EXPECT_EQ(play(fight, 3.2, 10), 1);
    EXPECT_EQ(play(fight, 3.2, 10), 0);
}

TEST(Fight, a_level_that_comes_back_soon_stays_longer) {
    Fight fight;
    fight.players = 8;
    play(fight, 12.5, 20);
    ASSERT_EQ(play(fight, 10, 50), 0);
    ASSERT_EQ(play(fight, 5, 20), 1);
    // The first fall came within 10 seconds; this one has to take more than 14.
    EXPECT_EQ(play(fight, 14, 50), 1);
    EXPECT_EQ(play(fight, 5, 50), 0);
}

TEST(Fight, hitches_count_for_nothing) {
    Fight fight;
    fight.players = 8;
    play(fight, 11, 60);
    // These are 12 seconds at less than 2 frames a second, yet the measured rate has to stay at
    // 60.
    for (int i = 0; i < 20; ++i) fight.tick(0.6f, 0);
    EXPECT_EQ(fight.level(), 0);
    EXPECT_NEAR(fight.fps(), 60, 1);
}

TEST(Fight, limits_follow_the_cap_of_the_frame_rate) {
    EXPECT_EQ(Fight::fps_thresholds(0), (std::array{24.0f, 16.0f, 30.0f}));
    // 93% of 30. A rate held at 30 could not get above the usual limit of 30, and the level would
    // not fall again.
    EXPECT_FLOAT_EQ(Fight::fps_thresholds(30)[2], 27.9f);
    EXPECT_EQ(Fight::fps_thresholds(5), Fight::fps_thresholds(10));
}

TEST(Fight, a_forced_level_holds) {
    Fight fight(5);
    EXPECT_TRUE(fight.tick(0.1f, 0));
    EXPECT_EQ(fight.level(), 2);
    EXPECT_FALSE(fight.tick(0.1f, 0));
}

}  // namespace
}  // namespace kv
