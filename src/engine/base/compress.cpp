#include "engine/base/compress.h"

#include <zlib.h>
#include <zstd.h>

#include <algorithm>
#include <cassert>
#include <limits>

namespace kv {
namespace {

constexpr int WINDOW_BITS = 15;
constexpr int GZIP_HEADER = 16, EITHER_HEADER = 32;  // added to the window bits

z_stream stream(ByteView in, Bytes& out) {
    assert(std::max(in.size(), out.size()) <= std::numeric_limits<uInt>::max());
    z_stream s{};
    s.next_in = const_cast<Bytef*>(in.data());
    s.avail_in = static_cast<uInt>(in.size());
    s.next_out = out.data();
    s.avail_out = static_cast<uInt>(out.size());
    return s;
}

Bytes compress_deflate(ByteView data, int window_bits, int level) {
    constexpr int MEMORY_LEVEL = 8;
    constexpr std::size_t LONGER_HEADER = 12;  // of gzip, against the bound for zlib
    Bytes packed(compressBound(data.size()) + LONGER_HEADER);
    z_stream s = stream(data, packed);
    deflateInit2(&s, level, Z_DEFLATED, window_bits, MEMORY_LEVEL, Z_DEFAULT_STRATEGY);
    [[maybe_unused]] const int result = deflate(&s, Z_FINISH);
    assert(result == Z_STREAM_END);
    packed.resize(s.total_out);
    deflateEnd(&s);
    return packed;
}

Bytes compress_zstd(ByteView data, int level) {
    Bytes packed(ZSTD_compressBound(data.size()));
    packed.resize(ZSTD_compress(packed.data(), packed.size(), data.data(), data.size(), level));
    return packed;
}

std::optional<Bytes> decompress_deflate(ByteView packed, std::size_t limit) {
    constexpr std::size_t BEST_RATIO = 1032;  // that the format can reach
    Bytes data(std::min(limit, (packed.size() + 1) * BEST_RATIO));
    z_stream s = stream(packed, data);
    inflateInit2(&s, WINDOW_BITS + EITHER_HEADER);
    const int result = inflate(&s, Z_FINISH);
    data.resize(s.total_out);
    inflateEnd(&s);
    if (result != Z_STREAM_END) return {};
    return data;
}

std::optional<Bytes> decompress_zstd(ByteView packed, std::size_t limit) {
    // An unknown size is given as the largest number.
    const auto stated = ZSTD_getFrameContentSize(packed.data(), packed.size());
    if (stated == ZSTD_CONTENTSIZE_ERROR) return {};
    Bytes data(std::min<unsigned long long>(stated, limit));
    const std::size_t size =
        ZSTD_decompress(data.data(), data.size(), packed.data(), packed.size());
    if (ZSTD_isError(size)) return {};
    data.resize(size);
    return data;
}

}  // namespace

Bytes compress(ByteView data, Packing packing, int level) {
    switch (packing) {
        case Packing::zlib:
            return compress_deflate(data, WINDOW_BITS, level);
        case Packing::gzip:
            return compress_deflate(data, WINDOW_BITS + GZIP_HEADER, level);
        case Packing::zstd:
            break;
    }
    return compress_zstd(data, level);
}

std::optional<Bytes> decompress(ByteView packed, std::size_t limit) {
    constexpr std::uint8_t ZSTD_START[] = {0x28, 0xb5, 0x2f, 0xfd};
    const bool is_zstd = packed.size() >= 4 &&
                         std::equal(std::begin(ZSTD_START), std::end(ZSTD_START), packed.begin());
    return is_zstd ? decompress_zstd(packed, limit) : decompress_deflate(packed, limit);
}

}  // namespace kv
