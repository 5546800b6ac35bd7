/*
 * Checks how a crowd is thinned out: who is shown in full, simplified, as a chest or not at all.
 * Each test describes members by distance and state, calls judge with some limits and reads the
 * levels it returns; whoever is missing there is shown in full. What a member was before is passed
 * in as last, so the caller carries it from one call to the next.
 */
#include "world/crowd_rules.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

using Member = CrowdRules::Member;

// Players one after the other, one scene unit apart.
std::vector<Member> row(int count) {
    // Distances are squares: the third member stands 3 units away and has 9.
    std::vector<Member> members;
    for (int i = 1; i <= count; ++i)
        members.push_back({.obj = i, .distance = static_cast<float>(i * i)});
    return members;
}

TEST(CrowdRules, whoever_left_the_radius_returns_a_little_nearer) {
    CrowdRules rules(Tier::NORMAL);
    // Hidden at 31 units, he is still hidden at 26, though within the radius of 30, and is back at
    // 24. The gap keeps him from flickering at the edge.
    const CrowdRules::Limits limits{.radius = 30};
    std::vector<Member> one{{.obj = 1, .distance = 31 * 31}};
    EXPECT_EQ(rules.judge(one, limits)[1], CrowdLevel::hidden);
    one[0].last = CrowdLevel::hidden;
    one[0].distance = 26 * 26;
    EXPECT_EQ(rules.judge(one, limits)[1], CrowdLevel::hidden);
    one[0].distance = 24 * 24;
    EXPECT_TRUE(rules.judge(one, limits).empty());
}

TEST(CrowdRules, the_farthest_lose_their_limbs) {
    CrowdRules rules(Tier::NORMAL);
    auto members = row(15);
    for (auto& member : members) member.dressed = false;
    // Ten may stay live, so 11 to 15 become lite. This holds for those who are not dressed yet.
    const auto levels = rules.judge(members, {.live = 10});
    EXPECT_EQ(levels.size(), 5);
    EXPECT_EQ(levels.at(11), CrowdLevel::lite);
    EXPECT_FALSE(levels.contains(10));

    EXPECT_TRUE(rules.judge(row(15), {.live = 10}).empty()) << "who has his figure keeps it";
}

TEST(CrowdRules, only_a_few_get_their_limbs_back_at_once) {
    CrowdRules rules(Tier::NORMAL);
    auto members = row(12);
    for (auto& member : members) member.last = CrowdLevel::lite;
    const auto levels = rules.judge(members, {.live = 10});
    // All twelve were lite and ten may be live, yet one call restores just the two nearest; the
    // other ten stay lite.
    EXPECT_FALSE(levels.contains(1));
    EXPECT_FALSE(levels.contains(2));
    EXPECT_EQ(levels.size(), 10);
}

TEST(CrowdRules, sellers_become_chests_and_the_farthest_vanish) {
    CrowdRules rules(Tier::NORMAL);
    auto members = row(12);
    for (auto& member : members) member.sells = true;
    // The ten nearest sellers become chests, the other two are hidden, and none of them counts as
    // a player.
    const auto levels = rules.judge(members, {.sellers = 10, .chests = true});
    EXPECT_EQ(levels.at(10), CrowdLevel::chest);
    EXPECT_EQ(levels.at(11), CrowdLevel::hidden);
    EXPECT_EQ(rules.players(), 0);
}

TEST(CrowdRules, newcomers_appear_a_few_at_a_time_the_nearest_first) {
    CrowdRules rules(Tier::NORMAL);
    auto members = row(5);
    for (auto& member : members) {
        member.last = CrowdLevel::hidden;
        member.dressed = false;
    }
    const auto levels = rules.judge(members, {.newcomers = 3});
    // The three nearest appear; 4 and 5 stay hidden, and waits tells that their turn is still to
    // come.
    EXPECT_EQ(levels.size(), 2);
    EXPECT_TRUE(rules.waits(4));
    EXPECT_FALSE(rules.waits(3));
}

TEST(CrowdRules, companions_vanish_among_many_players) {
    CrowdRules rules(Tier::NORMAL);
    // With 31 players about, the line for companions lies between the squares 12.9 and 13.1, some
    // 3.6 units away.
    auto members = row(31);
    members.push_back({.obj = 100, .distance = 13.1f, .floats = true});
    EXPECT_EQ(rules.judge(members, {.hide_floating = true})[100], CrowdLevel::hidden);
    members.back().distance = 12.9f;
    EXPECT_FALSE(rules.judge(members, {.hide_floating = true}).contains(100));
}

TEST(CrowdRules, how_many_move_follows_the_frame_rate) {
    CrowdRules rules(Tier::NORMAL);
    const int least = rules.live_limit();
    // Eight calls raise the limit by one step of 4; many more take it to 80 and no further.
    for (int i = 0; i < 8; ++i) rules.adapt(100, 0, false, false, true);
    EXPECT_EQ(rules.live_limit(), least + 4) << "a step in four seconds";
    for (int i = 0; i < 200; ++i) rules.adapt(100, 0, false, false, true);
    EXPECT_EQ(rules.live_limit(), 80);
    // Four calls with a second argument of 1 cut it to two thirds, 80 * 2 / 3 = 53 rounded down. A
    // true third argument drops it to the least in a single call.
    for (int i = 0; i < 4; ++i) rules.adapt(100, 1, false, false, true);
    EXPECT_EQ(rules.live_limit(), 53) << "two thirds";
    rules.adapt(100, 0, true, false, true);
    EXPECT_EQ(rules.live_limit(), least);
}

}  // namespace
}  // namespace kv
