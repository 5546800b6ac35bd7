/*
 * Converts crests both ways: data from the server or a file into an `Image`, and a picture into
 * the DDS file for the upload. On the way out `fit_crest_image` comes first, and
 * `encode_crest_dds` takes its result, which must already have the crest's size. A crest on the
 * wire has 4 rows of padding above it, which are cut off in reading and put back in writing.
 */
#include "kit/crest_image.h"

#include <algorithm>
#include <cmath>

#include "engine/files/block_image.h"

namespace kv {
namespace {

constexpr int LONGEST_EDGE = 256;  // of a picture from the server
constexpr int PADDING = 4;         // rows above a crest on the wire
constexpr std::size_t HEADER_SIZE = 128;

// --- reading ---

BlockCoding coding_of(std::string_view name) {
    // A name not listed here does not fail but is read as `dxt1_padded`.
    return name == "DXT1"   ? BlockCoding::dxt1
           : name == "DXT3" ? BlockCoding::dxt3
           : name == "DXT5" ? BlockCoding::dxt5
                            : BlockCoding::dxt1_padded;
}

Image decode_dds(ByteView file) {
    if (file.size() < HEADER_SIZE) return {};
    const auto height = load<std::uint32_t>(&file[12]), width = load<std::uint32_t>(&file[16]);
    // Checked while still unsigned, so a huge value cannot turn negative in the casts below.
    if (std::min(width, height) == 0 || std::max(width, height) > LONGEST_EDGE) return {};
    return decode_blocks(file.subspan(HEADER_SIZE), static_cast<int>(width),
                         static_cast<int>(height), coding_of(text_of(file.subspan(84, 4))));
}

Image decode_any(ByteView file) {
    auto image = decode_image(file);
    return image ? std::move(*image) : Image();
}

Image decode_small_bmp(ByteView file) {
    // Only the size is read at first, so a large picture is refused before it is decoded.
    const auto [width, height] = image_size(file);
    return std::max(width, height) > LONGEST_EDGE ? Image() : decode_any(file);
}

// --- writing ---

void write_header(std::uint8_t* out, int width, int height, std::size_t size) {
    const std::pair<int, std::uint32_t> FIELDS[] = {
        {0, 0x20534444},  // "DDS "
        {4, 124},         // size of the rest of the header
        {8, 0x81007},     // it tells caps, height, width, format and data size
        {12, height},     {16, width}, {20, size}, {76, 32},  // size of the format's description
        {80, 4},                                              // which is a name:
        {84, 0x31545844},                                     // "DXT1"
        {108, 0x1000},                                        // a texture
    };
    // Fields not listed stay as they were, so `out` must come zero-filled.
    for (const auto& [at, value] : FIELDS) store(out + at, value);
}

}  // namespace

Image decode_crest(ByteView data, PixelSize most) {
    const std::string_view text = text_of(data);
    const Image image = text.starts_with("DDS ") ? decode_dds(data)
                        : text.starts_with("BM") ? decode_small_bmp(data)
                                                 : Image();
    const int width = std::min(most.width, image.width());
    const int height = std::min(most.height, image.height());
    // A 16 x 16 picture for a clan crest of 16 x 12 is cut from row 4 on. An empty one gives a cut
    // of 0 x 0.
    return image.cut({0, image.height() - height, width, height});
}

Image load_image(ByteView file) {
    // The limit equals that of `decode_dds`, so nothing is cut off and the padding stays for
    // `fit_crest_image` to find.
    if (text_of(file).starts_with("DDS ")) return decode_crest(file, {LONGEST_EDGE, LONGEST_EDGE});
    return decode_any(file);
}

Image fit_crest_image(Image picture, CrestOf whose) {
    const auto [width, height] = crest_size(whose);
    const int w = picture.width(), h = picture.height();
    const auto share = [](int side, int part, int whole) {
        return std::max(1, static_cast<int>(std::lround(1.0 * side * part / whole)));
    };
    // Must come before the proportions: a padded clan crest of 16 x 16 would else count as too
    // tall and lose 2 rows above and 2 below, keeping half its padding.
    if (w == width && h == height + PADDING) {
        picture = picture.cut({0, PADDING, width, height});
    } else if (w * height > h * width) {
        // 100 x 60 for a clan: 1200 > 960, so 60 * 16 / 12 = 80 columns are kept, from column 10
        // on.
        const int kept = share(h, width, height);
        picture = picture.cut({(w - kept) / 2, 0, kept, h});
    } else if (w * height < h * width) {
        const int kept = share(w, height, width);
        picture = picture.cut({0, (h - kept) / 2, w, kept});
    }
    // 256 x 192 goes by 128 x 96 and 64 x 48 to 32 x 24, so the last filter has only a small step
    // left.
    while (picture.width() >= 4 * width && picture.height() >= 4 * height)
        picture = picture.resized(picture.width() / 2, picture.height() / 2, Filter::bilinear);
    picture = picture.resized(width, height, Filter::lanczos);

    Image crest(width, height, BLACK);
    crest.blend(picture, picture.area(), 0, 0);
    return crest;
}

Bytes encode_crest_dds(const Image& crest, CrestOf whose) {
    const auto [width, height] = crest_size(whose);
    // 12 + 4 rows make 16, a whole number of 4 x 4 blocks.
    Image canvas(width, height + PADDING, BLACK);
    canvas.copy(crest, {0, 0, width, height}, 0, PADDING);

    const Bytes blocks = encode_blocks(canvas);
    Bytes file(HEADER_SIZE + blocks.size());
    write_header(file.data(), canvas.width(), canvas.height(), blocks.size());
    std::ranges::copy(blocks, file.begin() + HEADER_SIZE);
    return file;
}

}  // namespace kv
