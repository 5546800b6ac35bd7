/*
 * Packs bytes as zlib, gzip or zstd, and unpacks them again after telling the kind by the first
 * bytes. Zlib and gzip share one path and differ in the window bits alone. Packing takes its room
 * from the library's upper bound, so one call is enough. Unpacking starts from a guess or the
 * stated size and grows its buffer up to the caller's limit.
 */
#include "engine/base/compress.h"

#include <zlib.h>
#include <zstd.h>
#include <zstd_errors.h>

#include <algorithm>
#include <cassert>
#include <limits>

namespace kv {
namespace {

constexpr int WINDOW_BITS = 15;
constexpr int GZIP_HEADER = 16, EITHER_HEADER = 32;  // added to the window bits

// Points zlib at both buffers without owning them, so they must outlive the stream. zlib counts in
// uInt, hence the assertion.
z_stream stream(ByteView in, Bytes& out) {
    assert(std::max(in.size(), out.size()) <= std::numeric_limits<uInt>::max());
    z_stream s{};
    // next_in may be declared without const, though zlib only reads from it.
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

// Where the packed data does not tell its size, room is made for what is usual, and more as needed.
std::size_t more_room(std::size_t size, std::size_t limit) {
    // The 64 gives even an empty input some room. A packed size of 100 starts with 464 bytes, then
    // 1920, until the limit stops it.
    return std::min(limit, 64 + 4 * size);
}

std::optional<Bytes> decompress_deflate(ByteView packed, std::size_t limit) {
    Bytes data(more_room(packed.size(), limit));
    z_stream s = stream(packed, data);
    // 15 + 32 lets zlib detect by itself whether a zlib or a gzip header follows.
    inflateInit2(&s, WINDOW_BITS + EITHER_HEADER);
    int result = inflate(&s, Z_FINISH);
    // More room helps only when the output is full. With room left, the same result means that the
    // input ended early, and the loop stops.
    while (result == Z_BUF_ERROR && s.avail_out == 0 && data.size() < limit) {
        data.resize(more_room(data.size(), limit));
        // resize() may move the buffer, so the pointer is set again, behind what is already
        // written. inflate then goes on where it stopped.
        s.next_out = data.data() + s.total_out;
        s.avail_out = static_cast<uInt>(data.size() - s.total_out);
        result = inflate(&s, Z_FINISH);
    }
    data.resize(s.total_out);
    inflateEnd(&s);
    // Data beyond the limit also ends here, since the stream never reached its end.
    if (result != Z_STREAM_END) return {};
    return data;
}

std::optional<Bytes> decompress_zstd(ByteView packed, std::size_t limit) {
    const auto stated = ZSTD_getFrameContentSize(packed.data(), packed.size());
    if (stated == ZSTD_CONTENTSIZE_ERROR) return {};
    // The stated size is only a claim of the data, so it is cut to the limit before any memory is
    // taken.
    Bytes data(stated == ZSTD_CONTENTSIZE_UNKNOWN ? more_room(packed.size(), limit)
                                                  : std::min<unsigned long long>(stated, limit));
    // Unlike inflate above, each round unpacks from the beginning again.
    for (;; data.resize(more_room(data.size(), limit))) {
        const std::size_t size =
            ZSTD_decompress(data.data(), data.size(), packed.data(), packed.size());
        const bool too_small = ZSTD_getErrorCode(size) == ZSTD_error_dstSize_tooSmall;
        // Once the buffer has reached the limit, "too small" counts as an error like the others.
        if (too_small && data.size() < limit) continue;
        if (ZSTD_isError(size)) return {};
        data.resize(size);
        return data;
    }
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
    // The size is tested first, so that the comparison stays within the data.
    const bool is_zstd = packed.size() >= 4 &&
                         std::equal(std::begin(ZSTD_START), std::end(ZSTD_START), packed.begin());
    return is_zstd ? decompress_zstd(packed, limit) : decompress_deflate(packed, limit);
}

}  // namespace kv
