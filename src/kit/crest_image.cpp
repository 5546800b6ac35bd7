#include "kit/crest_image.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace kv {
namespace {

constexpr int LONGEST_EDGE = 256;  // of a picture from the server
constexpr int PADDING = 4;         // rows above a crest on the wire
constexpr std::size_t HEADER_SIZE = 128;
constexpr std::size_t DXT1_SIZE = 8;  // bytes for a block of 4 x 4 pixels

using Block = std::array<Pixel, 16>;  // row by row
using Palette = std::array<Pixel, 4>;
using Alphas = std::array<std::uint8_t, 16>;

// --- colours of a block: two ends in 5, 6 and 5 bits, and two between them ---

Pixel widened(std::uint16_t colour) {
    const int r = colour >> 11, g = colour >> 5 & 63, b = colour & 31;
    const auto byte = [](int value) { return static_cast<std::uint8_t>(value); };
    return {byte(r * 8 + r / 4), byte(g * 4 + g / 16), byte(b * 8 + b / 4), 255};
}

std::uint16_t narrowed(Pixel p) {
    const auto part = [](int value, int most) { return (value * most + 127) / 255; };
    return static_cast<std::uint16_t>(part(p.r, 31) << 11 | part(p.g, 63) << 5 | part(p.b, 31));
}

// So many parts of the one, so many of the other.
Pixel mixed(Pixel a, int of_a, Pixel b, int of_b) {
    const auto mix = [&](int x, int y) {
        return static_cast<std::uint8_t>((x * of_a + y * of_b) / (of_a + of_b));
    };
    return {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), 255};
}

Palette four_colours(std::uint16_t c0, std::uint16_t c1) {
    const Pixel a = widened(c0), b = widened(c1);
    return {a, b, mixed(a, 2, b, 1), mixed(a, 1, b, 2)};
}

Palette three_colours(std::uint16_t c0, std::uint16_t c1) {
    const Pixel a = widened(c0), b = widened(c1);
    return {a, b, mixed(a, 1, b, 1), {}};
}

// --- reading ---

Alphas dxt3_alphas(const std::uint8_t* block) {
    const auto bits = load<std::uint64_t>(block);
    Alphas alphas;
    for (std::size_t i = 0; i < alphas.size(); ++i)
        alphas[i] = static_cast<std::uint8_t>((bits >> 4 * i & 15) * 17);
    return alphas;
}

Alphas dxt5_alphas(const std::uint8_t* block) {
    const int a0 = block[0], a1 = block[1];
    std::array<int, 8> table{a0, a1, 0, 0, 0, 0, 0, 255};
    const int steps = a0 > a1 ? 7 : 5;
    for (int k = 1; k < steps; ++k) table[k + 1] = ((steps - k) * a0 + k * a1) / steps;
    const std::uint64_t bits = load<std::uint64_t>(block) >> 16;
    Alphas alphas;
    for (std::size_t i = 0; i < alphas.size(); ++i)
        alphas[i] = static_cast<std::uint8_t>(table[bits >> 3 * i & 7]);
    return alphas;
}

struct Coding {
    std::string_view name;
    std::size_t size;                             // of a block
    std::size_t colours_at;                       // in it
    Alphas (*alphas)(const std::uint8_t* block);  // null: the colours have their own
};

constexpr Coding CODINGS[] = {
    {"DXT1", DXT1_SIZE, 0, nullptr},
    {"DXT3", 16, 8, dxt3_alphas},
    {"DXT5", 16, 8, dxt5_alphas},
    {"", 16, 0, nullptr},  // any other
};

Block decode_block(const std::uint8_t* data, const Coding& coding) {
    const auto c0 = load<std::uint16_t>(data + coding.colours_at);
    const auto c1 = load<std::uint16_t>(data + coding.colours_at + 2);
    const auto indices = load<std::uint32_t>(data + coding.colours_at + 4);
    const bool four = c0 > c1 || coding.size > DXT1_SIZE;
    const Palette palette = four ? four_colours(c0, c1) : three_colours(c0, c1);
    Block block;
    for (std::size_t i = 0; i < block.size(); ++i) block[i] = palette[indices >> 2 * i & 3];
    if (coding.alphas) {
        const Alphas alphas = coding.alphas(data);
        for (std::size_t i = 0; i < block.size(); ++i) block[i].a = alphas[i];
    }
    return block;
}

Image decode_dds(ByteView file) {
    if (file.size() < HEADER_SIZE) return {};
    const auto height = load<std::uint32_t>(&file[12]), width = load<std::uint32_t>(&file[16]);
    if (std::min(width, height) == 0 || std::max(width, height) > LONGEST_EDGE) return {};

    const std::string_view name = text_of(file.subspan(84, 4));
    const Coding& coding = *std::ranges::find_if(
        CODINGS, [&](const Coding& c) { return c.name.empty() || c.name == name; });
    const ByteView data = file.subspan(HEADER_SIZE);
    const std::size_t across = (width + 3) / 4, down = (height + 3) / 4;
    if (data.size() < across * down * coding.size) return {};

    Image image(static_cast<int>(width), static_cast<int>(height));
    const std::uint8_t* next = data.data();
    for (int y = 0; y < image.height(); y += 4)
        for (int x = 0; x < image.width(); x += 4, next += coding.size) {
            const Block block = decode_block(next, coding);
            for (int row = 0; row < std::min(4, image.height() - y); ++row) {
                const auto to = image.row(y + row).subspan(x);
                std::copy_n(&block[row * 4], std::min<std::size_t>(4, to.size()), to.begin());
            }
        }
    return image;
}

Image decode_any(ByteView file) {
    auto image = decode_image(file);
    return image ? std::move(*image) : Image();
}

Image decode_small_bmp(ByteView file) {
    const auto [width, height] = image_size(file);
    return std::max(width, height) > LONGEST_EDGE ? Image() : decode_any(file);
}

// --- writing ---

struct Nearest {
    std::uint32_t index;
    int distance;
};

Nearest nearest(Pixel p, const Palette& palette) {
    Nearest best{0, std::numeric_limits<int>::max()};
    for (std::uint32_t i = 0; i < palette.size(); ++i) {
        const int r = p.r - palette[i].r, g = p.g - palette[i].g, b = p.b - palette[i].b;
        const int distance = r * r + g * g + b * b;
        if (distance < best.distance) best = {i, distance};
    }
    return best;
}

// Gives up once it is no better than what there is.
int error(const Block& block, const Palette& palette, int best) {
    int sum = 0;
    for (auto p = block.begin(); p != block.end() && sum < best; ++p)
        sum += nearest(*p, palette).distance;
    return sum;
}

// Colours that may be the ends of a block: those in it, and the corners of the space they take.
std::vector<std::uint16_t> candidates(const Block& block) {
    std::vector<std::uint16_t> found;
    const auto add = [&](Pixel p) {
        const std::uint16_t colour = narrowed(p);
        if (std::ranges::find(found, colour) == found.end()) found.push_back(colour);
    };
    Pixel least = block[0], most = block[0];
    for (const Pixel p : block) {
        add(p);
        least = {std::min(least.r, p.r), std::min(least.g, p.g), std::min(least.b, p.b)};
        most = {std::max(most.r, p.r), std::max(most.g, p.g), std::max(most.b, p.b)};
    }
    add(least);
    add(most);
    return found;
}

void encode_block(const Block& block, std::uint8_t* out) {
    const std::vector<std::uint16_t> colours = candidates(block);
    std::uint16_t c0 = colours[0], c1 = colours[0];
    int best = std::numeric_limits<int>::max();
    for (auto a = colours.begin(); a != colours.end(); ++a)
        for (auto b = a + 1; b != colours.end(); ++b) {
            const auto [low, high] = std::minmax(*a, *b);
            const int found = error(block, four_colours(high, low), best);
            if (found < best) best = found, c0 = high, c1 = low;
        }

    const Palette palette = four_colours(c0, c1);
    std::uint32_t indices = 0;
    for (std::size_t i = 0; i < block.size(); ++i)
        indices |= nearest(block[i], palette).index << 2 * i;
    store(out, c0);
    store(out + 2, c1);
    store(out + 4, indices);
}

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
    return image.cut({0, image.height() - height, width, height});
}

Image load_image(ByteView file) {
    if (text_of(file).starts_with("DDS ")) return decode_crest(file, {LONGEST_EDGE, LONGEST_EDGE});
    return decode_any(file);
}

Image fit_crest_image(Image picture, CrestOf whose) {
    const auto [width, height] = crest_size(whose);
    const int w = picture.width(), h = picture.height();
    const auto share = [](int side, int part, int whole) {
        return std::max(1, static_cast<int>(std::lround(1.0 * side * part / whole)));
    };
    if (w == width && h == height + PADDING) {
        picture = picture.cut({0, PADDING, width, height});
    } else if (w * height > h * width) {
        const int kept = share(h, width, height);
        picture = picture.cut({(w - kept) / 2, 0, kept, h});
    } else if (w * height < h * width) {
        const int kept = share(w, height, width);
        picture = picture.cut({0, (h - kept) / 2, w, kept});
    }
    while (picture.width() >= 4 * width && picture.height() >= 4 * height)
        picture = picture.resized(picture.width() / 2, picture.height() / 2, Filter::bilinear);
    picture = picture.resized(width, height, Filter::lanczos);

    Image crest(width, height, BLACK);
    crest.blend(picture, picture.area(), 0, 0);
    return crest;
}

Bytes encode_crest_dds(const Image& crest, CrestOf whose) {
    const auto [width, height] = crest_size(whose);
    Image canvas(width, height + PADDING, BLACK);
    canvas.copy(crest, {0, 0, width, height}, 0, PADDING);

    const std::size_t size = DXT1_SIZE * (canvas.width() / 4) * (canvas.height() / 4);
    Bytes file(HEADER_SIZE + size);
    write_header(file.data(), canvas.width(), canvas.height(), size);
    std::uint8_t* out = &file[HEADER_SIZE];
    for (int y = 0; y < canvas.height(); y += 4)
        for (int x = 0; x < width; x += 4, out += DXT1_SIZE) {
            Block block;
            for (int row = 0; row < 4; ++row)
                std::ranges::copy(canvas.row(y + row).subspan(x, 4), &block[row * 4]);
            encode_block(block, out);
        }
    return file;
}

}  // namespace kv
