/*
 * Draws single shapes on tiny canvases and compares the pixels that result. The expected numbers
 * fix how edges are smoothed and how units turn into pixels.
 */
#include "kit/ui_draw.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

constexpr Colour RED{1, 0, 0, 1};

TEST(UiDraw, a_pixel_is_covered_as_far_as_the_shape_reaches) {
    struct {
        const char* shape;
        std::function<void(UiDraw&)> draw;
        std::vector<int> alphas;  // of the middle row
    } const CASES[] = {
        {"half a unit aside",
         [](UiDraw& on) {
             // The box spans x from 0.5 to 1.5 and covers half of two pixels: 255 / 2 rounds to
             // 128.
             on.fill_rect_aa({{0.5f, 0}, {1, 3}}, RED);
         },
         {128, 128, 0, 0}},
        {"line",
         [](UiDraw& on) {
             on.make_line({1.5f, 1.5f}, {2.5f, 1.5f}, 1, RED);
         },
         {0, 255, 255, 0}},
        {"triangle",
         [](UiDraw& on) {
             // The slanted edge cuts the third pixel from corner to corner; 159 is 10/16 of 255.
             on.fill_polygon({{0, 0}, {4, 0}, {0, 4}}, RED);
         },
         {255, 255, 159, 0}},
        {"glow",
         [](UiDraw& on) {
             // Pixel centres lie 0.5 and 1.5 from the edge. With a reach of 2 that leaves 0.75 and
             // 0.25, squared 0.5625 and 0.0625, which is 143 and 16 of 255.
             on.glow({{0, 0}, {1, 3}}, 0, 2, RED);
         },
         {0, 143, 16, 0}},
    };
    for (const auto& [shape, draw, alphas] : CASES) {
        UiDraw on({4, 3});
        draw(on);
        std::vector<int> found;
        for (const Pixel& pixel : on.image.row(1)) found.push_back(pixel.a);
        EXPECT_EQ(found, alphas) << shape;
    }
}

TEST(UiDraw, a_finer_picture_has_the_same_shapes) {
    UiDraw on({4, 4}, 2);
    // At two pixels per unit, units 1 to 3 become pixels 2 to 5, so 6 is the first one outside.
    on.fill_rect_aa({{1, 1}, {2, 2}}, RED);
    EXPECT_EQ(on.image.width(), 8);
    EXPECT_EQ(on.image.at(1, 2), CLEAR);
    EXPECT_EQ(on.image.at(2, 2), RED);
    EXPECT_EQ(on.image.at(5, 5), RED);
    EXPECT_EQ(on.image.at(6, 5), CLEAR);
}

}  // namespace
}  // namespace kv
