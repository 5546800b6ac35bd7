/*
 * Checks that a crowd of fake players is set up in rows around the open direction beside a wall,
 * replaces the one before it and can be cleared. The expected places are worked out from the
 * player's own position.
 */
#include "selftest/fake_players.h"

#include <gtest/gtest.h>

#include "support/test_world.h"

namespace kv {
namespace {

TEST(FakePlayers, stand_in_rows_on_the_open_side_until_they_are_sent_away) {
    TestWorld play;
    play.add_wall({5, 1, 0}, {0.2f, 4, 1});
    auto& entities = play.world.entities;
    demo_crowd(play.world, 25);
    EXPECT_EQ(entities.objects().size(), 25);

    const float angle = glm::radians(22.5f);  // the next direction beside the wall
    const Vec3 ahead{std::cos(angle), 0, std::sin(angle)}, aside{-ahead.z, 0, ahead.x};
    const auto expect_at = [&](int i, float row, float column) {
        const Actor* player = entities.actor(-5000 - i);
        ASSERT_TRUE(player);
        EXPECT_EQ(player->info.name, fmt::format("Player{}", i));
        // A row holds twenty: number 24 is the fifth of the second row, so its column is -10 + 4 =
        // -6 and its distance 3 + 1.6 = 4.6.
        const Vec3 place = ahead * (3 + 1.6f * row) + aside * 1.3f * column;
        EXPECT_LT(glm::distance(player->at(), play.me.at() + place), 0.02f) << i;
    };
    expect_at(0, 0, -10);
    expect_at(10, 0, 0);
    expect_at(24, 1, -6);

    demo_crowd(play.world, 3);
    EXPECT_EQ(entities.objects().size(), 3) << "in place of the first";
    demo_crowd_clear(play.world);
    EXPECT_EQ(entities.objects().size(), 0);
}

}  // namespace
}  // namespace kv
