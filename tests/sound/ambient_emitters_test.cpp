/*
 * Follows ambient records from a square's file to the few that are chosen to sound. A square turns
 * its records into emitters, the score rates an emitter for an ear and its circumstances, the
 * candidates of several squares are gathered, and the best of them are picked. The tests work on
 * plain values, without a world or an output.
 */
#include "sound/ambient_emitters.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

using When = AmbientEmitter::When;

TEST(Ambients, are_scored_by_volume_distance_and_height) {
    const AmbientEmitter emitter{.sound = "wind", .radius = 1000, .volume = 0.8f};
    // Distance takes its share evenly: 500 of 1000 leaves half of 0.8. Height counts once more
    // when it is great: at 350 there is just the distance, 0.8 * 0.65 = 0.52, at 625 the 0.3 is
    // halved, and at 900 nothing is left of 0.08.
    const struct {
        Vec3 ear;
        float score;
    } cases[] = {{{0, 0, 0}, 0.8f},     {{0, 500, 0}, 0.4f},  {{0, 1000, 0}, 0},
                 {{0, 0, 350}, 0.52f},  {{0, 0, 625}, 0.15f},  // half of 0.3
                 {{0, 0, -625}, 0.15f}, {{0, 0, 900}, 0}};
    for (const auto& [ear, score] : cases)
        EXPECT_NEAR(ambient_score(emitter, {.at = ear}), score, 1e-6) << ear.y << " " << ear.z;
}

TEST(Ambients, sound_by_day_at_night_or_under_water) {
    const struct {
        When when;
        bool day, night, swimming;
    } cases[] = {{When::always, true, true, false},
                 {When::by_day, true, false, false},
                 {When::by_night, false, true, false},
                 {When::under_water, false, false, true}};
    // Swimming silences the emitters of the dry land, even those for day and night alike, and it
    // is the one state in which an underwater emitter scores.
    for (const auto& [when, day, night, swimming] : cases) {
        const AmbientEmitter emitter{.radius = 100, .volume = 1, .when = when};
        const auto heard = [&](bool dark, bool wet) {
            return ambient_score(emitter, {.night = dark, .swimming = wet}) > 0;
        };
        EXPECT_EQ(heard(false, false), day) << static_cast<int>(when);
        EXPECT_EQ(heard(true, false), night) << static_cast<int>(when);
        EXPECT_EQ(heard(false, true), swimming) << static_cast<int>(when);
    }
}

// The sound is a position in the file's list of names, so 0 is the brook and 1 the birds in the
// files built below.
Value record(double x, double y, int sound, double radius, int volume = 255) {
    return Value::List{x, y, 0, sound, radius, volume, 64, 0, 0};
}
Value file(Value::List records) {
    return Value::Map{{"sounds", Value::List{"brook", "birds"}}, {"o", std::move(records)}};
}

TEST(Ambients, the_best_are_chosen_but_no_sound_more_than_twice) {
    std::map<Square, AmbientSquare> squares;
    const Square east{20, 18}, west{19, 18};  // they meet at x = 0
    squares[east] = {
        file({record(10, 0, 0, 1000), record(20, 0, 0, 1000), record(9000, 0, 0, 100)}), east};
    squares[west] = {file({record(-30, 0, 0, 1000), record(-30, 0, 1, 1000, 100)}), west};
    // Five records give four candidates, because the ear is far outside the radius of 100 around x
    // = 9000.
    const auto candidates = ambient_candidates(squares, {.at = {1, 1, 0}});
    ASSERT_EQ(candidates.size(), 4);
    const auto chosen = choose_ambients(candidates, 6);
    // Six are asked for and three come: the brooks at 10 and 20 are nearer to the ear at x = 1
    // than the one at -30, which as the third of its sound must yield to the much quieter birds.
    ASSERT_EQ(chosen.size(), 3);
    EXPECT_EQ(chosen[0].key, (AmbientCandidate::Key{east, 0}));
    EXPECT_EQ(chosen[1].key, (AmbientCandidate::Key{east, 1}));
    EXPECT_EQ(chosen[2].emitter->sound, "birds");
    EXPECT_EQ(choose_ambients(candidates, 1).size(), 1);
}

TEST(Ambients, damaged_records_count_as_absent) {
    // Out of six records the last one survives. The others name a sound beyond the two in the list
    // or before it, have no radius, are too short, or are no list at all.
    const AmbientSquare square(
        file({record(0, 0, 2, 100), record(0, 0, -1, 100), record(0, 0, 0, 0), Value::List{1, 2},
              "text", record(5, 5, 0, 1e300)}),
        {20, 18});
    EXPECT_EQ(square.emitters().size(), 1);  // an endless radius ends at the neighbouring squares
    EXPECT_EQ(square.near({-30'000, 60'000, 0}).size(), 1);
    EXPECT_TRUE(square.near({-40'000, 0, 0}).empty());
    EXPECT_TRUE(AmbientSquare(nullptr, {20, 18}).near({0, 0, 0}).empty());
}

}  // namespace
}  // namespace kv
