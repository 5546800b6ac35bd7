/*
 * Checks how colours are read from text, written back, taken to hue and changed in lightness. The
 * channels are floats that may leave 0 to 1, and only writing cuts them.
 */
#include "engine/base/colour.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(Colours, are_read_from_and_written_as_hexadecimal_text) {
    EXPECT_EQ(Colour::parse("#f8E0a0"), Colour::hex(0xf8e0a0));
    EXPECT_EQ(Colour::parse("fff"), WHITE);
    EXPECT_EQ(Colour::parse("f000"), (Colour{1, 0, 0, 0}));
    EXPECT_EQ(Colour::parse("000000ff"), BLACK);
    // Wrong lengths, but also signs and spaces, which a lenient number reader would let through.
    for (const char* bad : {"", "#", "ff", "fffff", "ggg", "+1+1+1", "-1ffff", " ff ff"})
        EXPECT_FALSE(Colour::parse(bad)) << bad;
    EXPECT_EQ(Colour::hex(0xf8e0a0).hex_text(), "f8e0a0");
    // 2 is cut to ff and -1 to 00, while 0.5 * 255 = 127.5 is rounded up to 80.
    EXPECT_EQ((Colour{2, 0.5f, -1, 0}).hex_text(true), "ff800000") << "cut to what a byte holds";
}

TEST(Colours, go_to_hue_and_back) {
    const Hsv gold = Colour::hex(0xff8000).hsv();
    EXPECT_NEAR(gold.hue * 360, 30, 0.2);
    EXPECT_FLOAT_EQ(gold.saturation, 1);
    for (const std::uint32_t rgb : {0x000000, 0x777777, 0xff0000, 0x12fe34, 0x3412fe, 0xfe1277})
        EXPECT_TRUE(Colour::of(Colour::hex(rgb).hsv()).near(Colour::hex(rgb))) << rgb;
}

TEST(Colours, become_lighter_and_darker_with_the_same_alpha) {
    const Colour grey{0.5f, 0.5f, 0.5f, 0.3f};
    EXPECT_TRUE(grey.lightened(0.5f).near({0.75f, 0.75f, 0.75f, 0.3f}));
    EXPECT_TRUE(grey.darkened(0.5f).near({0.25f, 0.25f, 0.25f, 0.3f}));
    // Shows that near() looks at alpha too and is finer than 0.005.
    EXPECT_FALSE(grey.near(grey.with_alpha(0.305f)));
}

}  // namespace
}  // namespace kv
