#pragma once

#include <glm/vec2.hpp>
#include <variant>

#include "engine/base/bytes.h"
#include "engine/files/image.h"

// Pictures in blocks of 4 x 4 pixels, which many graphics cards read as they are. Any thread.
namespace kv {

// How the 16 pixels of a block are written: two colours and steps between them, perhaps alphas.
enum class BlockCoding : std::uint8_t {
    dxt1,         // 8 bytes
    dxt1_padded,  // and 8 more that mean nothing
    dxt3,         // 16 bytes; all alphas
    dxt5,         // 16 bytes; two alphas and steps between them
};

// Empty when there are too few blocks.
Image decode_blocks(ByteView blocks, int width, int height, BlockCoding coding);
Bytes encode_blocks(const Image& image);  // dxt1, opaque; takes its time

// A picture in dxt1, an eighth of the size of its pixels.
class BlockImage {
public:
    BlockImage(int width, int height, Bytes blocks)
        : width_(width), height_(height), blocks_(std::move(blocks)) {}

    int width() const { return width_; }
    int height() const { return height_; }
    ByteView row(int y) const;  // of blocks, the one that holds this row of pixels
    Image pixels() const { return decode_blocks(blocks_, width_, height_, BlockCoding::dxt1); }

private:
    int width_, height_;
    Bytes blocks_;
};

// What a texture is made of: a picture, and its mipmaps where they are known.
using TextureImage = std::vector<std::variant<Image, BlockImage>>;
glm::ivec2 size_of(const TextureImage::value_type& level);
void unpack(TextureImage& image);                  // all blocks to pixels
void limit(TextureImage& image, int longer_edge);  // leaves out mipmaps, or shrinks the picture

// Files that end in ".zrt": "ZrT1", width and height in 16 bits each, the blocks of the picture,
// then those of its mipmaps, each half the size, down to one pixel.
Bytes encode_block_file(const Image& image);
TextureImage decode_block_file(ByteView file);  // empty when it is none, or damaged

}  // namespace kv
