#include "engine/files/block_image.h"
#include "engine/files/image_codec.h"

// Pictures come from content, from players and from other players' clans. The decoder has to agree
// with the header that was checked, or the limit on pixels would mean nothing.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace kv;
    constexpr int QUICK = 1 << 18;  // pixels
    const ByteView file(data, size);
    TextureImage texture = decode_block_file(file);
    unpack(texture);
    const auto [width, height] = image_size(file);
    if (std::int64_t{width} * height > QUICK) return 0;
    const auto image = decode_image(file);
    if (image && (image->width() != width || image->height() != height)) __builtin_trap();
    return 0;
}
