/*
 * Builds small DDS and BMP files by hand and checks how they become crests and back. Decoding is
 * checked for each kind of block and for files that promise more than they hold; fitting is
 * checked for what it cuts off and how it treats clear pixels. The last test sends a crest through
 * the encoder and the decoder and expects the same pixels.
 */
#include "kit/crest_image.h"

#include <gtest/gtest.h>

#include "net/packet.h"

namespace kv {
namespace {

constexpr Pixel RED{255, 0, 0, 255}, BLUE{0, 0, 255, 255}, BLACK_PIXEL{0, 0, 0, 255};
constexpr std::uint16_t RED_565 = 0xF800, BLUE_565 = 0x001F;
constexpr PixelSize ANY{256, 256};

// The header is 128 bytes long: height at 12, width at 16, the coding at 84 and the blocks from
// 128 on. Height comes before width, so the order of the writes matters.
Bytes dds(std::uint32_t width, std::uint32_t height, std::string_view coding, const Packet& data) {
    Packet file;
    file.b(bytes_of("DDS ")).b(Bytes(8)).d(height).d(width).b(Bytes(64)).b(bytes_of(coding));
    return file.b(Bytes(40)).b(data.data).data;
}

// The first four pixels of the block are the four of its palette.
Packet colours(std::uint16_t c0, std::uint16_t c1) { return Packet().h(c0).h(c1).d(0b11100100); }

// An empty picture has no row 0, so a failed decode gives an empty list and the comparison fails
// cleanly.
std::vector<Pixel> first_row(const Image& image) {
    if (image.empty()) return {};
    return {image.row(0).begin(), image.row(0).end()};
}

// 14 and 40 bytes of header, then black rows at 24 bits, each padded to a multiple of four: a
// width of 5 takes 15 bytes and is stored as 16.
Bytes bmp(int width, int height) {
    Packet file;
    file.b(bytes_of("BM")).d(0).d(0).d(54).d(40).d(width).d(height).h(1).h(24).b(Bytes(24));
    return file.b(Bytes(static_cast<std::size_t>((width * 3 + 3) / 4 * 4 * height))).data;
}

TEST(CrestImage, blocks_decode_by_their_kind) {
    const Packet clear_to_opaque = Packet().q(0x840F);  // DXT3: 15, 0, 4, 8 of 15
    // Three bits per pixel pick 0, 1, 2 and 7. As 70 > 0 there are six steps between the ends: 2
    // gives 70 * 6 / 7 = 60 and 7 gives 70 / 7 = 10.
    const Packet steps = Packet().c(70).c(0).h(0b010'001'000 | 7 << 9).d(0);
    // With the smaller end first there are four steps, so 2 gives 50 / 5 = 10, and 7 stands for
    // 255.
    const Packet few_steps = Packet().c(0).c(50).h(0b010'001'000 | 7 << 9).d(0);
    const auto both = [](Packet alphas, const Packet& block) { return alphas.b(block.data); };
    const auto mix = [](int r, int b, int a = 255) {
        return Pixel{static_cast<std::uint8_t>(r), 0, static_cast<std::uint8_t>(b),
                     static_cast<std::uint8_t>(a)};
    };
    // DXT1 alone heeds the order of its colours: with the smaller first, the third is their half,
    // 127, and the fourth is clear. The others mix in thirds either way. An unknown coding is read
    // with the colours in front and is opaque.
    const struct {
        const char* coding;
        Packet block;
        std::vector<Pixel> row;
    } CASES[]{
        {"DXT1", colours(RED_565, BLUE_565), {RED, BLUE, mix(170, 85), mix(85, 170)}},
        {"DXT1", colours(BLUE_565, RED_565), {BLUE, RED, mix(127, 127), {}}},
        {"DXT3",
         both(clear_to_opaque, colours(BLUE_565, RED_565)),
         {mix(0, 255, 255), mix(255, 0, 0), mix(85, 170, 68), mix(170, 85, 136)}},
        {"DXT5",
         both(steps, colours(RED_565, BLUE_565)),
         {mix(255, 0, 70), mix(0, 255, 0), mix(170, 85, 60), mix(85, 170, 10)}},
        {"DXT5",
         both(few_steps, colours(RED_565, BLUE_565)),
         {mix(255, 0, 0), mix(0, 255, 50), mix(170, 85, 10), mix(85, 170, 255)}},
        {"what",
         both(colours(BLUE_565, RED_565), Packet().q(0)),
         {BLUE, RED, mix(85, 170), mix(170, 85)}},
    };
    for (const auto& [coding, block, row] : CASES)
        EXPECT_EQ(first_row(decode_crest(dds(4, 1, coding, block), ANY)), row) << coding;
}

TEST(CrestImage, what_lies_about_its_size_is_no_picture) {
    const Packet block = colours(RED_565, BLUE_565);
    Bytes cut = dds(4, 4, "DXT1", block);
    cut.resize(127);
    const Bytes old_bmp = Packet().b(bytes_of("BM")).b(Bytes(12)).d(12).h(16).h(12).q(0).data;
    // In turn: nothing, a header one byte short, no width, a height above 256, a width that needs
    // two blocks, a DXT5 block of 8 bytes instead of 16, a BMP too wide, one with a 12-byte
    // header, and a bare PNG signature.
    for (const Bytes& file : {Bytes{}, cut, dds(0, 4, "DXT1", block), dds(4, 300, "DXT1", block),
                              dds(5, 4, "DXT1", block), dds(4, 4, "DXT5", block), bmp(300, 10),
                              old_bmp, Bytes{0x89, 'P', 'N', 'G'}})
        EXPECT_TRUE(decode_crest(file, ANY).empty());
    // The limit of 256 belongs to decode_crest; load_image takes the same file.
    EXPECT_EQ(load_image(bmp(300, 10)).width(), 300);
    EXPECT_EQ(first_row(load_image(dds(2, 1, "DXT1", block))), (std::vector{RED, BLUE}));
}

// 16 x 16, as on the wire: the place of each pixel is its colour.
Image places() {
    Image image(16, 16);
    for (int y = 0; y < 16; ++y)
        for (int x = 0; x < 16; ++x)
            image.row(y)[x] = {static_cast<std::uint8_t>(x), static_cast<std::uint8_t>(y), 0, 255};
    return image;
}

TEST(CrestImage, a_picture_becomes_as_large_as_a_crest) {
    // A 16 x 16 picture is taken as the wire form, so the lower twelve rows are kept and not the
    // middle ones.
    EXPECT_EQ(fit_crest_image(places(), CrestOf::clan), places().cut({0, 4, 16, 12}));

    // Only what has the right proportions is left: the outer parts are blue.
    Image wide(100, 30, Colour::of(BLUE));
    wide.fill({30, 0, 40, 30}, Colour::of(RED));
    EXPECT_EQ(fit_crest_image(wide, CrestOf::clan), Image(16, 12, Colour::of(RED)));
    Image high(256, 1000, Colour::of(BLUE));
    // 256 wide at 8 : 12 makes 384 high, and (1000 - 384) / 2 = 308 is left off above and below.
    high.fill({0, 308, 256, 384}, Colour::of(RED));
    EXPECT_EQ(fit_crest_image(high, CrestOf::alliance), Image(8, 12, Colour::of(RED)));

    Image clear(16, 12);
    // Half-clear red is laid on black, giving 128 and full opacity; the untouched pixel beside it
    // turns black.
    clear.row(0)[0] = {255, 0, 0, 128};
    const Image laid = fit_crest_image(clear, CrestOf::clan);
    EXPECT_EQ(laid.row(0)[0], (Pixel{128, 0, 0, 255}));
    EXPECT_EQ(laid.row(0)[1], BLACK_PIXEL);
}

TEST(CrestImage, an_uploaded_crest_comes_back) {
    // After the 128 bytes of header, 128 hold 16 x 16 pixels and 64 hold 8 x 16 at half a byte
    // each, so four rows are added to the twelve and cut off again on reading.
    for (const auto& [whose, size] : {std::pair{CrestOf::clan, 256u}, {CrestOf::alliance, 192u}}) {
        const auto [width, height] = crest_size(whose);
        Image crest(width, height, Colour::of(RED));
        // At most two colours meet in a block, and both are exact in 565, so nothing is lost.
        crest.fill({2, 2, 3, 5}, Colour::of(BLUE));
        const Bytes file = encode_crest_dds(crest, whose);
        EXPECT_EQ(file.size(), size);
        EXPECT_EQ(decode_crest(file, crest_size(whose)), crest);
    }
    const Bytes plain = encode_crest_dds(Image(16, 12, Colour::of(RED)), CrestOf::clan);
    EXPECT_EQ(Bytes(plain.end() - 8, plain.end()), Packet().h(RED_565).h(RED_565).d(0).data);
}

}  // namespace
}  // namespace kv
