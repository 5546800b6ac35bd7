/*
 * Checks the pixel arithmetic of pictures: rounding, blending, clipping and resizing. Pictures are
 * built in memory and compared as exact 8-bit pixels or as whole images, so a rounding error of
 * one step fails a test. Where areas or offsets reach beyond a picture, the tests expect the part
 * outside to be left out without an error.
 */
#include "engine/files/image.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

constexpr Colour RED{1, 0, 0, 1};

TEST(Images, round_every_colour_to_eight_bits) {
    Image image(2, 1);
    image.set(0, 0, {0.5f, 2, -1, 1});
    // Channels are clamped to 0..1 first: 0.5 * 255 = 127.5 rounds up to 128, 2 becomes 255 and -1
    // becomes 0.
    EXPECT_EQ(image.pixels()[0], (Pixel{128, 255, 0, 255}));
    EXPECT_EQ(image.at(0, 0).r, 128 / 255.0f);
}

TEST(Images, blend_what_is_laid_over_them) {
    Image image(1, 1);
    image.blend(0, 0, RED.with_alpha(0.5f));
    EXPECT_EQ(image.pixels()[0], (Pixel{255, 0, 0, 128}))
        << "nothing below that could shine through";
    image.blend(0, 0, CLEAR);
    EXPECT_EQ(image.pixels()[0], (Pixel{255, 0, 0, 128}));
    image.blend(0, 0, Colour{0, 0, 1, 0.5f});
    // Colours are weighted by alpha: 127.5 + 128 * 0.5 = 191.5 gives alpha 192, blue has about two
    // thirds of it (170) and red one third (85).
    EXPECT_EQ(image.pixels()[0], (Pixel{85, 0, 170, 192}));
    image.blend(0, 0, WHITE);
    EXPECT_EQ(image.at(0, 0), WHITE);
}

TEST(Images, fill_copy_and_cut_only_what_both_pictures_have) {
    Image source(4, 4, WHITE);
    source.fill({2, 2, 100, 100}, RED);
    Image target(3, 3, BLACK);
    // Source pixel (sx, sy) lands at (sx, sy - 2), so only columns 1 and 2 of rows 0 and 1 are
    // written.
    target.copy(source, {1, 1, 4, 4}, 1, -1);
    for (int y = 0; y < 3; ++y)
        for (int x = 0; x < 3; ++x) {
            const Colour expected = x == 0 || y == 2 ? BLACK : x == 2 ? RED : WHITE;
            EXPECT_EQ(target.at(x, y), expected) << x << " " << y;
        }
    EXPECT_EQ(source.cut({2, 2, 2, 2}), Image(2, 2, RED));
    EXPECT_EQ(source.cut({2, 2, 99, 99}), Image(2, 2, RED));
    EXPECT_TRUE(source.cut({0, 0, -3, 4}).empty());
    target.copy(source, {-50, -50, 10, 10}, 0, 0);
    target.blend(source, {0, 0, 4, 4}, 7, 7);
    EXPECT_EQ(target.at(0, 0), BLACK);
}

TEST(Images, keep_an_even_colour_in_every_new_size) {
    const Image image(13, 7, {0.2f, 0.4f, 0.6f, 0.8f});
    for (const Filter filter :
         {Filter::nearest, Filter::average, Filter::bilinear, Filter::lanczos})
        for (const auto& [w, h] : {std::pair{1, 1}, {5, 3}, {13, 20}, {40, 2}})
            EXPECT_EQ(image.resized(w, h, filter), Image(w, h, image.at(0, 0)))
                << static_cast<int>(filter) << ": " << w << " x " << h;
}

TEST(Images, are_sampled_where_the_new_pixels_lie) {
    Image image(4, 1);
    for (int x = 0; x < 4; ++x) image.row(0)[x] = {static_cast<std::uint8_t>(x * 40), 0, 0, 255};
    const auto reds = [&](int width, Filter filter) {
        const Image sampled = image.resized(width, 1, filter);
        std::vector<int> all;
        for (const Pixel p : sampled.pixels()) all.push_back(p.r);
        return all;
    };
    // The centre of new pixel 0 lies at 0.5 * 2 = 1 in the old row, so nearest takes pixel 1,
    // which is 40.
    EXPECT_EQ(reds(2, Filter::nearest), (std::vector{40, 120}));
    EXPECT_EQ(reds(2, Filter::average), (std::vector{20, 100}));
    EXPECT_EQ(reds(8, Filter::nearest), (std::vector{0, 0, 40, 40, 80, 80, 120, 120}));
    // New pixel 1 has its centre at 0.75, a quarter of the way from old centre 0.5 to 1.5, hence
    // 10. The outermost ones lie beyond the last centres and keep the edge colour.
    EXPECT_EQ(reds(8, Filter::bilinear), (std::vector{0, 10, 30, 50, 70, 90, 110, 120}));
}

TEST(Images, become_smaller_by_their_longer_edge_and_have_mipmaps_down_to_one_pixel) {
    const Image image(300, 200, RED);
    EXPECT_EQ(image.limited(30), Image(30, 20, RED));
    EXPECT_EQ(image.limited(300), image);
    // The height would shrink to 0.01, but an edge never falls below one pixel.
    EXPECT_EQ(Image(1000, 1).limited(10).height(), 1);
    const auto levels = Image(5, 2, RED).mipmaps();
    // The full size is not among the levels; 5 x 2 halves to 2 x 1, rounded down.
    ASSERT_EQ(levels.size(), 2u);
    EXPECT_EQ(levels[0], Image(2, 1, RED));
    EXPECT_EQ(levels[1], Image(1, 1, RED));
    EXPECT_TRUE(Image().mipmaps().empty());
}

}  // namespace
}  // namespace kv
