/*
 * Finds the size of a picture from its header, decodes pictures into RGBA rows and encodes them as
 * PNG or JPEG. A table joins a file's first bytes to a header reader and a decoder of SDL_image;
 * decoding asks for the size first, so a decoder runs only on a header that was understood and is
 * not too large. Surfaces become pictures in image_of. PNG is put together here from filtered
 * rows, zlib and chunks, while JPEG goes through the library into memory. Calls share nothing but
 * the one-time start of the library's decoders.
 */
#include "engine/files/image_codec.h"

#include <SDL_image.h>
#include <zlib.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>

#include "engine/base/compress.h"
#include "engine/base/geometry.h"
#include "engine/base/log.h"

namespace kv {
namespace {

// --- headers ---

std::int64_t big_endian(ByteView file, std::size_t at, std::size_t length) {
    // The first byte counts most: 1, 2 gives 258. Callers make sure that the bytes lie within the
    // file, as subspan does not check.
    std::int64_t value = 0;
    for (const std::uint8_t byte : file.subspan(at, length)) value = value << 8 | byte;
    return value;
}

// The length is compared first, so a file that is too short gives false. The cast matters for
// bytes like 0x89, which are negative where char is signed.
bool has(ByteView file, std::size_t at, std::string_view text) {
    return file.size() >= at + text.size() &&
           std::equal(text.begin(), text.end(), file.begin() + at, file.begin() + at + text.size(),
                      [](char a, std::uint8_t b) { return static_cast<std::uint8_t>(a) == b; });
}

// Drops the sign, since a BMP with its top row first has a negative height. Two sides of at most
// 2^24 multiply to at most 2^48, which fits the 64 bits in decode_image.
PixelSize size_of(std::int64_t width, std::int64_t height) {
    const auto cut = [](std::int64_t side) {
        return static_cast<int>(std::min<std::int64_t>(std::abs(side), 1 << 24));
    };
    return {cut(width), cut(height)};
}

PixelSize png_size(ByteView file) {
    if (!has(file, 12, "IHDR") || file.size() < 24) return {};
    return size_of(big_endian(file, 16, 4), big_endian(file, 20, 4));
}

// Goes from segment to segment up to the first frame header.
PixelSize jpeg_size(ByteView file) {
    const auto within = [](int marker, int first, int last) {
        return marker >= first && marker <= last;
    };
    // A segment is 0xff, a marker and a length that includes its own two bytes: a length of 16 in
    // the segment at 2 leads to 2 + 2 + 16 = 20. Nine bytes must be left because a frame header
    // has its height at 5 and its width at 7. Even a length of 0 moves on by 2, so the loop ends.
    for (std::size_t at = 2; at + 9 <= file.size() && file[at] == 0xff;) {
        const int marker = file[at + 1];
        // These three lie among the numbers of the frame headers but hold no size.
        const bool is_table = marker == 0xc4 || marker == 0xc8 || marker == 0xcc;
        if (within(marker, 0xc0, 0xcf) && !is_table)
            return size_of(big_endian(file, at + 7, 2), big_endian(file, at + 5, 2));
        if (within(marker, 0xd9, 0xda)) break;  // the end, or a scan
        // 0xff may be repeated as padding before a marker. The markers in the next branch have no
        // length behind them.
        if (marker == 0xff)
            at += 1;
        else if (marker == 0x01 || within(marker, 0xd0, 0xd8))
            at += 2;
        else
            at += 2 + big_endian(file, at + 2, 2);
    }
    return {};
}

PixelSize webp_size(ByteView file) {
    // The furthest read is four bytes at 26. RIFF also begins other kinds of file, hence the
    // second name.
    if (file.size() < 30 || !has(file, 8, "WEBP")) return {};
    const auto number = [&](std::size_t at) { return load<std::uint32_t>(&file[at]); };
    constexpr std::uint32_t BITS_14 = 0x3fff, BITS_24 = 0xffffff;
    // Sides less one, 24 bits each. The height starts at 27; reading from 26 and dropping the
    // lowest byte stays within the 30 bytes.
    if (has(file, 12, "VP8X")) return size_of(1 + (number(24) & BITS_24), 1 + (number(26) >> 8));
    // Both sides less one in a single number: 640 by 480 is 639 + (479 << 14).
    if (has(file, 12, "VP8L"))
        return size_of(1 + (number(21) & BITS_14), 1 + (number(21) >> 14 & BITS_14));
    // Stored as they are, without the one; the two bits above each side are for scaling and are
    // dropped.
    if (has(file, 12, "VP8 ")) return size_of(number(26) & BITS_14, number(26) >> 16 & BITS_14);
    return {};
}

PixelSize bmp_size(ByteView file) {
    constexpr std::uint32_t LEAST_HEADER = 40;  // older ones have 16-bit sides
    if (file.size() < 26 || load<std::uint32_t>(&file[14]) < LEAST_HEADER) return {};
    return size_of(load<std::int32_t>(&file[18]), load<std::int32_t>(&file[22]));
}

struct Kind {
    std::string_view start;
    PixelSize (*size)(ByteView file);
    SDL_Surface* (*load)(SDL_RWops* file);
};

// The starts differ in their first byte, so the order of the rows does not matter.
constexpr Kind KINDS[] = {
    {"\x89PNG", png_size, IMG_LoadPNG_RW},
    {"\xff\xd8", jpeg_size, IMG_LoadJPG_RW},
    {"RIFF", webp_size, IMG_LoadWEBP_RW},
    {"BM", bmp_size, IMG_LoadBMP_RW},
};

const Kind* kind_of(ByteView file) {
    const auto* found = std::ranges::find_if(KINDS, [&](auto& k) { return has(file, 0, k.start); });
    return found == std::end(KINDS) ? nullptr : found;
}

// --- the library ---

struct FreeSurface {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

struct CloseStream {
    void operator()(SDL_RWops* stream) const { SDL_RWclose(stream); }
};
using Stream = std::unique_ptr<SDL_RWops, CloseStream>;

// Reads the caller's bytes in place, so they must outlive the stream. The loaders used here leave
// it open; its owner closes it.
Stream stream_of(ByteView file) {
    return Stream(SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())));
}

// Its decoders are loaded once, by whichever thread comes first.
void prepare_library() {
    [[maybe_unused]] static const int ready = IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG | IMG_INIT_WEBP);
}

Result<Image> image_of(Surface surface) {
    // The conversion is done before reset frees the old surface. RGBA32 is an order of bytes in
    // memory, the same on every machine, so rows can be copied as they are.
    if (surface) surface.reset(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!surface) return Failure{IMG_GetError()};
    Image image(surface->w, surface->h);
    const auto* bytes = static_cast<const std::uint8_t*>(surface->pixels);
    // Row by row, because a surface may pad its rows: pitch can be more than width * 4.
    for (int y = 0; y < image.height(); ++y)
        std::memcpy(image.row(y).data(), bytes + y * surface->pitch, image.row(y).size_bytes());
    return image;
}

// The rasteriser leaves black what it does not draw; that would darken the edges of smaller copies.
void colour_clear_pixels(Image& image) {
    // Colours weighted by alpha. The fourth part sums 255 * alpha, so the division gives a mean
    // from 0 to 1: a red pixel with alpha 255 and a blue one with 85 give 65025 / 86700 = 0.75 red
    // and 0.25 blue.
    Vec4 sum(0);
    for (const Pixel p : image.pixels()) sum += Vec4(p.r, p.g, p.b, 255) * static_cast<float>(p.a);
    // Nothing is drawn at all: there is no mean, and the division would be by zero.
    if (sum.a <= 0) return;
    const Vec4 mean = sum / sum.a;
    const Pixel clear = Colour{mean.r, mean.g, mean.b, 0}.pixel();
    for (int y = 0; y < image.height(); ++y)
        std::ranges::replace_if(
            image.row(y), [](Pixel p) { return p.a == 0; }, clear);
}

// --- writing ---

void append_big_endian(Bytes& out, std::uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8)
        out.push_back(static_cast<std::uint8_t>(value >> shift));
}

// The length counts the data alone, while the checksum covers name and data, hence the start taken
// after the length.
void append_chunk(Bytes& png, std::string_view name, ByteView data) {
    append_big_endian(png, static_cast<std::uint32_t>(data.size()));
    const std::size_t start = png.size();
    png.insert(png.end(), name.begin(), name.end());
    png.insert(png.end(), data.begin(), data.end());
    const auto check = crc32_z(0, png.data() + start, png.size() - start);
    append_big_endian(png, static_cast<std::uint32_t>(check));
}

// Whichever neighbour comes nearest to left + above - corner.
std::uint8_t guess(int left, int above, int corner) {
    // The distance from left + above - corner to left is |above - corner|, and likewise for the
    // others. Left 10, above 20, corner 12 give 8, 2 and 6, so above wins. Ties go to left, then
    // above; a PNG reader does the same and would otherwise restore other bytes.
    const int by_left = std::abs(above - corner), by_above = std::abs(left - corner),
              by_corner = std::abs(left + above - 2 * corner);
    if (by_left <= by_above && by_left <= by_corner) return static_cast<std::uint8_t>(left);
    return static_cast<std::uint8_t>(by_above <= by_corner ? above : corner);
}

// Each byte less its guess. For pictures of the game this is nearly as small as choosing among
// PNG's filters row by row, and much quicker.
Bytes filtered_rows(const Image& image) {
    constexpr std::uint8_t GUESSED = 4;
    constexpr std::size_t PIXEL = sizeof(Pixel);
    const std::size_t length = static_cast<std::size_t>(image.width()) * PIXEL;
    // PNG counts pixels outside of the picture as zero, so the clear pixel and the empty first row
    // above spare the loop its special cases.
    Bytes rows, above(length + PIXEL), row(length + PIXEL);  // both start with a clear pixel
    rows.reserve((length + 1) * static_cast<std::size_t>(image.height()));
    for (int y = 0; y < image.height(); ++y) {
        std::memcpy(&row[PIXEL], image.row(y).data(), length);
        rows.push_back(GUESSED);
        // The difference wraps at 256, as does the reader's sum: 3 less a guess of 250 is stored
        // as 9, and 250 + 9 = 259 is 3 again.
        for (std::size_t i = PIXEL; i < row.size(); ++i)
            rows.push_back(static_cast<std::uint8_t>(
                row[i] - guess(row[i - PIXEL], above[i], above[i - PIXEL])));
        std::swap(row, above);
    }
    return rows;
}

}  // namespace

PixelSize image_size(ByteView file) {
    const Kind* kind = kind_of(file);
    return kind ? kind->size(file) : PixelSize{};
}

Result<Image> decode_image(ByteView file) {
    constexpr std::int64_t MOST_PIXELS = 8192 * 8192;
    const auto [width, height] = image_size(file);
    if (width == 0 || height == 0) return Failure{"no picture of a known kind"};
    // Only the product counts: 16384 by 4096 is exactly the limit and passes.
    if (std::int64_t{width} * height > MOST_PIXELS) return Failure{"too many pixels"};
    prepare_library();
    // A size was found, so kind_of cannot be null here.
    return image_of(Surface(kind_of(file)->load(stream_of(file).get())));
}

PixelSize image_size(const Files& files, std::string_view path) {
    const auto file = files.open(path);
    if (!file) return {};
    // Photographs may hold a colour profile and a small copy of themselves before their size.
    for (const std::size_t length : {1 << 10, 1 << 20}) {
        // The second, longer read starts from the beginning again and happens only when the first
        // gave no size.
        Bytes start(std::min<std::uint64_t>(length, file->size()));
        file->read(0, start);
        if (const PixelSize size = image_size(start); size != PixelSize{}) return size;
    }
    log::warn("{}: no picture of a known kind", path);
    return {};
}

Image read_image(ByteView file, std::string_view name) {
    auto image = decode_image(file);
    if (!image) log::warn("{}: {}", name, image.error());
    return std::move(image).value_or(Image());
}

Image read_image(const Files& files, std::string_view path) {
    constexpr std::size_t MOST_BYTES = 64 << 20;
    // A file that cannot be read becomes no bytes, which decode_image refuses; the caller gets an
    // empty picture.
    return read_image(files.read(path, MOST_BYTES).value_or(Bytes{}), path);
}

Result<Image> draw_svg(std::string_view document, float scale) {
    const ByteView file = bytes_of(document);
    // Drawn once just to learn its own size, then again from a fresh stream: 24 by 16 at 1.5
    // becomes 36 by 24.
    const Surface plain(IMG_LoadSVG_RW(stream_of(file).get()));
    if (!plain) return Failure{IMG_GetError()};
    const auto scaled = [&](int side) {
        return static_cast<int>(std::lround(static_cast<float>(side) * scale));
    };
    auto image = image_of(
        Surface(IMG_LoadSizedSVG_RW(stream_of(file).get(), scaled(plain->w), scaled(plain->h))));
    if (image) colour_clear_pixels(*image);
    return image;
}

Bytes encode_png(const Image& image, int level) {
    Bytes header;
    append_big_endian(header, static_cast<std::uint32_t>(image.width()));
    append_big_endian(header, static_cast<std::uint32_t>(image.height()));
    header.insert(header.end(), {8, 6, 0, 0, 0});  // 8 bits for each of red, green, blue and alpha
    Bytes png{0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n'};
    append_chunk(png, "IHDR", header);
    append_chunk(png, "IDAT", compress(filtered_rows(image), Packing::zlib, level));
    append_chunk(png, "IEND", {});
    return png;
}

Bytes encode_jpeg(const Image& image, float quality) {
    // Of the format; the library crashes on larger ones, and on none at all.
    constexpr int LONGEST_EDGE = 65500;
    const int width = image.width(), height = image.height();
    if (image.empty() || std::max(width, height) > LONGEST_EDGE) return {};
    // Borrows the picture's pixels; freeing such a surface leaves them alone.
    const Surface surface(
        SDL_CreateRGBSurfaceWithFormatFrom(const_cast<Pixel*>(image.pixels().data()), width, height,
                                           32, width * 4, SDL_PIXELFORMAT_RGBA32));
    char* written = nullptr;
    std::size_t size = 0;
    std::FILE* memory = ::open_memstream(&written, &size);
    if (!memory) return {};
    const int percent = static_cast<int>(std::lround(quality * 100));
    // Closing the stream closes the file too, and only then are `written` and `size` valid, so
    // they are not used before this call.
    const bool saved =
        IMG_SaveJPG_RW(surface.get(), SDL_RWFromFP(memory, SDL_TRUE), 1, percent) == 0;
    const std::unique_ptr<char, decltype(&std::free)> owner(written, std::free);
    return saved ? Bytes(written, written + size) : Bytes{};
}

bool save_png(Files& files, std::string_view path, const Image& image, int level) {
    return !image.empty() && files.write_whole(path, encode_png(image, level));
}

bool save_jpeg(Files& files, std::string_view path, const Image& image, float quality) {
    // No bytes mean that encoding failed; then nothing is written and what is at the path stays.
    const Bytes jpeg = encode_jpeg(image, quality);
    return !jpeg.empty() && files.write_whole(path, jpeg);
}

}  // namespace kv
