/*
 * Pins the limits that the quality and the fight level put on effects, and the answers judge()
 * gives to a newcomer. The first test reads the budgets right after both inputs are set. The
 * second sets the same inputs but passes its counts in by hand, so no effect has to exist and the
 * cases can't touch each other.
 */
#include "effects/fx_budget.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

using Newcomer = FxBudget::Newcomer;
using Verdict = FxBudget::Verdict;

TEST(FxBudget, follows_quality_and_fight) {
    struct Case {
        int quality, level, effects, particles;
        float cull;
    };
    // Particles fall to 60% and 35% as the fight grows, the cull distance to 80% and 60%: at
    // quality 1 that is 1000, 600, 350 and 35, 28, 21. Effects have a floor, for 35% of 12 would
    // be 4 and not 6.
    for (const Case& c : {Case{0, 0, 12, 500, 25},
                          {0, 1, 7, 300, 20},
                          {0, 2, 6, 175, 15},
                          {1, 0, 20, 1000, 35},
                          Case{1, 1, 12, 600, 28},
                          {1, 2, 7, 350, 21},
                          {2, 1, 16, 900, 36},
                          {2, 2, 9, 525, 27}}) {
        FxBudget budget;
        budget.set_quality(c.quality);
        budget.fight_level = c.level;
        EXPECT_EQ(budget.effect_budget(), c.effects) << c.quality << c.level;
        EXPECT_EQ(budget.particle_budget(), c.particles) << c.quality << c.level;
        EXPECT_FLOAT_EQ(budget.cull_distance(false), c.cull);
    }
}

TEST(FxBudget, who_matters_gets_room_and_others_stand_back) {
    struct Case {
        const char* what;
        int quality, level;
        FxBudget::Counts counts;
        Newcomer newcomer;
        Verdict verdict;
    };
    constexpr Newcomer PLAIN{}, CAST{Newcomer::cast}, STATE{Newcomer::state};
    constexpr Newcomer OWN{Newcomer::plain, true, true}, OWN_CAST{Newcomer::cast, true, true};
    // The counts are effects with and without the lasting ones, then particles. At quality 0 and
    // level 2 the particle budget is 175, of which three quarters is 131: there another's cast
    // needs room while the player's own is admitted.
    const Case cases[]{
        {"room for all", 2, 0, {20, 20}, PLAIN, Verdict::admitted},
        {"a quarter is kept for who matters", 2, 0, {21, 21}, PLAIN, Verdict::refused},
        {"which they get", 2, 0, {21, 21}, OWN, Verdict::admitted},
        {"others' casts push others out", 2, 0, {21, 21}, CAST, Verdict::needs_room},
        {"lasting effects take no share", 2, 0, {60, 5}, PLAIN, Verdict::admitted},
        {"half of it in a fight", 2, 1, {8, 8}, PLAIN, Verdict::refused},
        {"but casts go on", 2, 1, {8, 8}, CAST, Verdict::admitted},
        {"nothing plain in a heavy one", 2, 2, {}, PLAIN, Verdict::refused},
        {"too many particles", 0, 2, {2, 2, 131, 131}, CAST, Verdict::needs_room},
        {"not too many for the player", 0, 2, {2, 2, 131, 131}, OWN_CAST, Verdict::admitted},
        {"whatever it is", 2, 0, {176, 0}, STATE, Verdict::needs_room},
        {"states only mind the last limit", 0, 0, {100, 28, 1500, 1500}, STATE, Verdict::admitted},
    };
    for (const Case& c : cases) {
        FxBudget budget;
        budget.set_quality(c.quality);
        budget.fight_level = c.level;
        EXPECT_EQ(budget.judge(c.newcomer, c.counts), c.verdict) << c.what;
    }
}

}  // namespace
}  // namespace kv
