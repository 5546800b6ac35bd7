/*
 * Encodes a small picture in two colours, decodes it again and checks its levels, its exact pixels
 * and the refusal of damaged bytes.
 */
#include "engine/files/block_image.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

Image two_colours() {
    Image image(10, 6, Colour{1, 0, 0, 1});
    image.fill({3, 1, 6, 4}, Colour{0, 0, 1, 1});
    return image;
}

TEST(BlockImages, a_file_holds_the_picture_and_its_mipmaps) {
    TextureImage levels = decode_block_file(encode_block_file(two_colours()));
    std::vector<glm::ivec2> sizes;
    for (const auto& level : levels) sizes.push_back(size_of(level));
    // Each side is halved and rounded down but never falls below 1: 10x6, 5x3, 2x1, 1x1.
    EXPECT_EQ(sizes, (std::vector<glm::ivec2>{{10, 6}, {5, 3}, {2, 1}, {1, 1}}));

    TextureImage small = levels;
    unpack(levels);
    EXPECT_EQ(std::get<Image>(levels[0]), two_colours());
    // Drops the 10x6 level, as 5x3 is the first whose longer side fits into 5.
    limit(small, 5);
    EXPECT_EQ(size_of(small[0]), glm::ivec2(5, 3));
}

TEST(BlockImages, a_damaged_file_holds_nothing) {
    const Bytes file = encode_block_file(two_colours());
    // Tries each length short of the whole, the empty file included.
    for (std::size_t length = 0; length < file.size(); ++length)
        EXPECT_TRUE(decode_block_file(ByteView(file).first(length)).empty()) << length;
    for (const auto& [at, value] : {std::pair{3, '2'}, {4, '\0'}, {5, '\x7f'}}) {
        Bytes changed = file;
        changed[at] = static_cast<std::uint8_t>(value);
        EXPECT_TRUE(decode_block_file(changed).empty()) << at;
    }
}

}  // namespace
}  // namespace kv
