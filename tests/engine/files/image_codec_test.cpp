/*
 * Checks that pictures of several formats decode to the same pixels, that sizes are read from
 * headers alone, and that encoded pictures can be read back. Small embedded samples cover the
 * formats, while forged headers without picture data cover sizes too large and kinds unknown.
 * Noise serves as the hardest content for the encoders. Further tests save files, draw an SVG icon
 * and repeat the work on several threads at once.
 */
#include "engine/files/image_codec.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/base/compress.h"
#include "engine/base/crypto.h"
#include "support/test_folder.h"

namespace kv {
namespace {

// Each shows two columns of one colour beside two of another, three pixels high.
struct Sample {
    const char* name;
    const char* file;  // base64
    Pixel left, right;
    // Largest difference allowed in each channel; the lossy samples need it, the others have to
    // match exactly.
    int tolerance = 0;
};

constexpr Pixel RED{255, 0, 0, 255}, BLUE{0, 0, 255, 255};
constexpr Pixel LIGHT{192, 192, 192, 255}, DARK{64, 64, 64, 255}, HALF_BLUE{0, 0, 255, 128};

// The order matters: works_on_many_threads_at_once takes entry 6, the lossless webp, by its index.
const Sample SAMPLES[] = {
    {"png with a palette",
     "iVBORw0KGgoAAAANSUhEUgAAAAQAAAADCAMAAACDKl70AAAABlBMVEX/AAAAAP9sof2OAAAAAnRSTlP/"
     "gAgPs2oAAAAPSU"
     "RBVHjaY2BgYGRkgBMAADYAB33UfRgAAAAASUVORK5CYII=",
     RED, HALF_BLUE},
    {"png with 16 bits",
     "iVBORw0KGgoAAAANSUhEUgAAAAQAAAADEAIAAABrBuXSAAAAFUlEQVR42mP4/58BCCAkggUkSZYAAID0F+lIp/I/"
     "AAAAAE"
     "lFTkSuQmCC",
     RED, BLUE},
    {"grey png",
     "iVBORw0KGgoAAAANSUhEUgAAAAQAAAADCAAAAACRn/"
     "EaAAAAEElEQVR42mNwcDhwgAFOAAAqDwYBUPKGagAAAABJRU5Erk"
     "Jggg==",
     DARK, LIGHT},
    {"bmp",
     "Qk1aAAAAAAAAADYAAAAoAAAABAAAAAMAAAABABgAAAAAACQAAAAAAAAAAAAAAAAAAAAAAAAAAAD/AAD//wAA/wAAAAD/"
     "AA"
     "D//wAA/wAAAAD/AAD//wAA/wAA",
     RED, BLUE},
    {"bmp with an unused fourth byte",
     "Qk1mAAAAAAAAADYAAAAoAAAABAAAAAMAAAABACAAAAAAADAAAAAAAAAAAAAAAAAAAAAAAAAAAAD/AAAA/wD/AAAA/"
     "wAAAA"
     "AA/wAAAP8A/wAAAP8AAAAAAP8AAAD/AP8AAAD/AAAA",
     RED, BLUE},
    {"bmp from the top",
     "Qk1aAAAAAAAAADYAAAAoAAAABAAAAP3///8BABgAAAAAACQAAAAAAAAAAAAAAAAAAAAAAAAAAAD/AAD//wAA/wAAAAD/"
     "AA"
     "D//wAA/wAAAAD/AAD//wAA/wAA",
     RED, BLUE},
    {"lossless webp",
     "UklGRiwAAABXRUJQVlA4TCAAAAAvA4AAEB8QAoIi/0cTEBT8H52AoOi65YKfCrxAP6L/EQ==", RED, BLUE},
    {"lossy webp",
     "UklGRmAAAABXRUJQVlA4IFQAAACwAwCdASoEAAMAAMASJagCdLoB+AFGA/ACtAP4BlAH6AAt2svCwAD+/zI+cXP+J5H//"
     "d"
     "GhhM9t3+uif3RoYTPbd/+tHP/iW1VtSZXPY6fn/O9TgAA=",
     RED, BLUE, 10},
    {"lossy webp with alpha",
     "UklGRogAAABXRUJQVlA4WAoAAAAQAAAAAwAAAgAAQUxQSA0AAAABD/DA/4iIMA8R/"
     "Y8AAFZQOCBUAAAAsAMAnQEqBAADAA"
     "DAEiWoAnS6AfgBRgPwArQD+AZQB+gALdrLwsAA/v8yPnFz/ieR//3RoYTPbd/ron90aGEz23f/rRz/4ltVbUmVz2On5/"
     "zv"
     "U4AA",
     RED, BLUE, 10},
};

void expect_near(Pixel found, Pixel expected, int tolerance) {
    EXPECT_NEAR(found.r, expected.r, tolerance);
    EXPECT_NEAR(found.g, expected.g, tolerance);
    EXPECT_NEAR(found.b, expected.b, tolerance);
    EXPECT_NEAR(found.a, expected.a, tolerance);
}

TEST(ImageCodec, decodes_every_kind_to_the_same_form) {
    for (const Sample& sample : SAMPLES) {
        SCOPED_TRACE(sample.name);
        const Bytes file = crypto::from_base64(sample.file).value();
        // Asked before decoding, so the size has to come from the bytes of the header.
        EXPECT_EQ(image_size(file), (PixelSize{4, 3}));
        const auto image = decode_image(file);
        ASSERT_TRUE(image) << image.error();
        ASSERT_EQ(image->area(), (PixelArea{0, 0, 4, 3}));
        // Columns 0 and 3 lie at the outer edges, away from the change of colour in the middle,
        // which lossy formats blur.
        expect_near(image->row(2)[0], sample.left, sample.tolerance);
        expect_near(image->row(2)[3], sample.right, sample.tolerance);
    }
}

// Builds 1000 zero bytes with the given start and puts each field, written as hex, at its offset.
// Nothing checks the bounds, so offset and field must fit into the 1000 bytes.
Bytes forged(std::string_view start, std::initializer_list<std::pair<int, const char*>> fields) {
    Bytes file(1000);
    std::ranges::copy(start, file.begin());
    for (const auto& [at, hex] : fields)
        std::ranges::copy(crypto::from_hex(hex).value(), file.begin() + at);
    return file;
}

TEST(ImageCodec, refuses_huge_pictures_by_their_headers) {
    // Hex 7530 is 30000. The bmp stores it with the low byte first and gives its height as -30000,
    // which has to be reported as 30000. The fourth header has 14 bits for each side less one, so
    // its largest side is 16383 + 1 = 16384.
    const Bytes huge[] = {
        forged("\x89PNG\r\n\x1a\n", {{12, "49484452"}, {16, "00007530"}, {20, "00007530"}}),
        forged("\xff\xd8", {{2, "ffe0000401ff"}, {8, "ffffc2001108"}, {14, "75307530"}}),
        forged("RIFF", {{8, "57454250"}, {12, "56503858"}, {24, "2f75002f7500"}}),
        forged("RIFF", {{8, "57454250"}, {12, "5650384c"}, {21, "ffffff0f"}}),
        forged("BM", {{14, "28000000"}, {18, "30750000d08affff"}}),
    };
    for (const Bytes& file : huge) {
        const auto [width, height] = image_size(file);
        EXPECT_EQ(width, height);
        EXPECT_TRUE(width == 30000 || width == 16384) << width;
        // The exact message matters: a decoder that ran into the missing picture data would fail
        // as well, but for another reason and perhaps after reserving the memory.
        EXPECT_EQ(decode_image(file).error(), "too many pixels");
    }
    const Bytes endless = forged("\x89PNG", {{12, "49484452"}, {16, "ffffffff"}, {20, "00000001"}});
    // A width of ffffffff would turn into -1 in a signed 32-bit number. It is cut to 1 << 24
    // instead, so that it still counts as huge.
    EXPECT_EQ(image_size(endless), (PixelSize{1 << 24, 1}));
}

TEST(ImageCodec, refuses_headers_that_it_does_not_know) {
    // The empty input is among them, so the header must not be read before the length is known.
    const Bytes unknown[] = {
        {},
        forged("GIF89a", {}),
        forged("BM", {{14, "0c000000"}, {18, "04000300"}}),
        forged("\xff\xd8", {{2, "ffda000c"}}),
        forged("RIFF", {{8, "57415645"}}),
    };
    for (const Bytes& file : unknown) {
        EXPECT_EQ(image_size(file), PixelSize{});
        EXPECT_FALSE(decode_image(file));
    }
}

// Fills a picture with random bytes, alpha included, so that pixels have no pattern an encoder
// could rely on.
Image coloured_noise(int width, int height) {
    Image image(width, height);
    const Bytes noise = crypto::random_bytes(static_cast<std::size_t>(width * height) * 4);
    // Copies row by row through row(), which makes no assumption about how the rows of an Image
    // lie in memory.
    for (int y = 0; y < height; ++y)
        std::memcpy(image.row(y).data(), &noise[static_cast<std::size_t>(y * width) * 4],
                    image.row(y).size_bytes());
    return image;
}

TEST(ImageCodec, a_png_gives_back_every_pixel) {
    // A single pixel, a narrow tall picture, and one just wider than 256.
    for (const auto& [width, height] : {std::pair{1, 1}, {3, 50}, {257, 2}}) {
        const Image image = coloured_noise(width, height);
        for (const int level : {1, 6}) {
            const auto read = decode_image(encode_png(image, level));
            ASSERT_TRUE(read) << read.error();
            EXPECT_EQ(*read, image);
        }
    }
}

TEST(ImageCodec, a_jpeg_keeps_the_picture_and_grows_with_quality) {
    Image image(64, 32, Colour::hex(0x204060));
    // The noise fills only the lower right quarter. It gives the quality something to act on,
    // while the rest keeps one colour that can be checked.
    image.copy(coloured_noise(32, 16), {0, 0, 32, 16}, 32, 16);
    const Bytes good = encode_jpeg(image, 0.95f), poor = encode_jpeg(image, 0.3f);
    EXPECT_GT(good.size(), poor.size());
    const auto read = decode_image(good);
    ASSERT_TRUE(read) << read.error();
    ASSERT_EQ(read->area(), image.area());
    // Pixel 4, 4 is far from the noise, so only small rounding errors are allowed.
    expect_near(read->row(4)[4], {0x20, 0x40, 0x60, 255}, 4);
}

TEST(ImageCodec, saving_answers_whether_the_file_is_there) {
    const TestFolder folder;
    Files files({.user = folder.path, .app = {}});
    EXPECT_TRUE(save_png(files, "user:/a.png", Image(2, 2)));
    EXPECT_TRUE(save_jpeg(files, "user:/a.jpg", Image(2, 2), 0.9f));
    EXPECT_EQ(decode_image(*files.read("user:/a.png", 1000)).value_or({}), Image(2, 2));
    // Saving does not create a missing folder; it answers false.
    EXPECT_FALSE(save_png(files, "user:/missing/a.png", Image(2, 2)));
    EXPECT_FALSE(save_png(files, "user:/b.png", Image()));
    EXPECT_FALSE(save_jpeg(files, "user:/b.jpg", Image(), 0.9f));
    // Only the two good files are there: the refused pictures have left nothing behind.
    EXPECT_EQ(files.list("user:/").size(), 2u);
}

TEST(ImageCodec, draws_icons_with_gradient_strokes_round_ends_and_moved_groups) {
    const auto icon = draw_svg(
        R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64" viewBox="0 0 64 64">
        <linearGradient id="g" x1="0%" y1="0%" x2="100%" y2="100%">
        <stop offset="0" stop-color="#ff0000"/><stop offset="1" stop-color="#0000ff"/>
        </linearGradient><g transform="translate(2 2) scale(1.25)">
        <path d="M8 8H40V40" fill="none" stroke="url(#g)" stroke-width="8" stroke-linecap="round"
        stroke-linejoin="round"/></g></svg>)svg",
        2);
    ASSERT_TRUE(icon) << icon.error();
    // The 64 units of the icon are drawn at scale 2, which gives 128 pixels.
    ASSERT_EQ(icon->area(), (PixelArea{0, 0, 128, 128}));
    // Repeats the scale and shift of the group and then the drawing scale: 8 becomes (8 * 1.25 +
    // 2) * 2 = 24.
    const auto at = [&](float x, float y) {  // in the units of the group
        return icon->at(static_cast<int>((x * 1.25f + 2) * 2),
                        static_cast<int>((y * 1.25f + 2) * 2));
    };
    EXPECT_GT(at(8, 8).r, 0.9f);
    EXPECT_GT(at(40, 40).b, 0.9f);
    // This corner lies halfway along the diagonal gradient, so it is half red and half blue.
    EXPECT_NEAR(at(40, 8).r, 0.5f, 0.1f);
    // The stroke is 8 wide, so its round end has a radius of 4 about the point 8, 8. This pixel is
    // 3 away and covered. The next one is 3.4 away in both directions, about 4.8 in all, and only
    // a square end would reach it.
    EXPECT_EQ(at(5, 8).a, 1) << "the round end";
    EXPECT_EQ(at(4.6f, 4.6f).a, 0) << "its corner";
    EXPECT_EQ(at(8, 40).a, 0) << "not filled";
    EXPECT_GT(at(8, 40).r + at(8, 40).b, 0.9f) << "clear pixels have the icon's colour";

    EXPECT_FALSE(draw_svg("", 1));
}

TEST(ImageCodec, works_on_many_threads_at_once) {
    const Image image = coloured_noise(60, 60);
    const Bytes png = encode_png(image, 1), webp = *crypto::from_base64(SAMPLES[6].file);
    // Declared after the picture and the files, so its threads are joined before the data they
    // read by reference is destroyed.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([&] {
            for (int round = 0; round < 50; ++round) {
                EXPECT_EQ(decode_image(png).value_or({}), image);
                EXPECT_TRUE(decode_image(webp));
                EXPECT_FALSE(encode_jpeg(image, 0.5f).empty());
            }
        });
}

}  // namespace
}  // namespace kv
