/*
 * Builds zone tables by hand and asks MusicZones which zone holds a point, at the edges of boxes
 * and planes, between overlapping zones and among damaged records.
 */
#include "sound/music_zones.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

// All zones share one box, from -100 to 100 across and 0 to 50 in height, so only size, planes and
// order decide.
Value zone(const char* name, double size, Value planes = nullptr) {
    return Value::Map{{"name", name},
                      {"vol", size},
                      {"aabb", Value::List{Value::List{-100, -100, 0}, Value::List{100, 100, 50}}},
                      {"planes", std::move(planes)},
                      {"tracks", Value::List{"calm"}}};
}

TEST(MusicZones, the_smallest_zone_around_a_point_counts) {
    const Value data = Value::Map{{"19_17", Value::List{zone("large", 10), zone("first", 5)}},
                                  {"20_18", Value::List{zone("second", 5), zone("third", 7)}}};
    MusicZones zones(data);
    ASSERT_TRUE(zones.at({10, 10, 0}));
    // "first" and "second" are equally small, and the earlier one wins. The point lies on the
    // floor of the box, which belongs to it.
    EXPECT_EQ(zones.at({10, 10, 0})->name, "first");
    EXPECT_EQ(zones.at({10, 10, 51}), nullptr);
    EXPECT_EQ(zones.at({70'000, 0, 0}), nullptr);
}

TEST(MusicZones, planes_cut_a_zone_with_a_margin_of_one_unit) {
    // The plane ends the zone at x = 50, and the margin moves that to 51.
    const Value data =
        Value::Map{{"20_18", Value::List{zone("cut", 1, Value::List{Value::List{1, 0, 0, 50}})}}};
    MusicZones zones(data);
    EXPECT_TRUE(zones.at({51, 0, 0}));
    EXPECT_FALSE(zones.at({51.5, 0, 0}));
}

TEST(MusicZones, damaged_records_count_as_absent) {
    // Both broken maps have a smaller size than "good" and would win if they counted.
    const Value data = Value::Map{
        {"20_18", Value::List{5, Value::Map{{"name", "no box"}, {"vol", 0}},
                              zone("bad plane", 1, Value::List{Value::List{1, 0, "x", 50}}),
                              zone("good", 2)}}};
    EXPECT_EQ(MusicZones(data).at({0, 0, 0})->name, "good");
}

}  // namespace
}  // namespace kv
