/*
 * Checks the conversions between the server's whole numbers and the scene, the numbering of
 * squares, and headings against yaws.
 */
#include "faces/coordinates.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(Coordinates, the_scene_has_hundredths_with_y_upwards) {
    EXPECT_EQ(server_to_scene({100, 200, 300}), Vec3(1, 3, 2));
    // 12.5 is rounded away from zero on both sides.
    EXPECT_EQ(scene_to_server({0.125f, 0, -0.125f}), Vec3i(13, -13, 0));
}

TEST(Coordinates, every_point_lies_in_one_square) {
    EXPECT_EQ(Square::at({-1, 0, 0}).x, 19);
    EXPECT_EQ(Square::at({32'767, 0, 0}).x, 20);
    EXPECT_EQ(Square::at({32'768, 0, 0}).x, 21);
    // Squares are 32768 wide and rounded down: -71338 lies in the third below zero, and 20 - 3 =
    // 17.
    EXPECT_EQ(Square::at({-71'338, 258'271, 0}).name(), "17_25");
    EXPECT_EQ(square_under({-713.38f, 5, 2582.71f}), (Square{17, 25}));
    EXPECT_EQ(start_of({21, 17}), Vec3(SQUARE_EDGE, 0, -SQUARE_EDGE));
}

TEST(Coordinates, headings_turn_the_other_way_than_yaws) {
    constexpr float QUARTER = std::numbers::pi_v<float> / 2;
    EXPECT_EQ(heading_to_yaw(16'384), -QUARTER);
    EXPECT_EQ(yaw_to_heading(QUARTER), 49'152);
    EXPECT_EQ(yaw_to_heading(0), 0);
    // A full turn must wrap to 0, not give 65536.
    EXPECT_EQ(yaw_to_heading(-4 * QUARTER), 0);
    for (int heading = 0; heading < 65'536; ++heading)
        ASSERT_EQ(yaw_to_heading(heading_to_yaw(heading)), heading);
}

}  // namespace
}  // namespace kv
