/*
 * Translates pictures to and from blocks of 4 x 4 pixels, and stores them with their mipmaps in a
 * file. Reading builds a small palette from the two end colours of a block and looks up each pixel
 * in it; writing tries pairs of end colours and keeps the one with the least squared error. Both
 * directions share the palette functions, so the encoder measures errors against the colours that
 * the decoder will produce. The file functions put such levels one after another and derive the
 * size of each from the one before.
 */
#include "engine/files/block_image.h"

#include <algorithm>
#include <array>
#include <limits>

namespace kv {
namespace {

constexpr int EDGE = 4;               // pixels along a block
constexpr std::size_t DXT1_SIZE = 8;  // bytes of a block

using Block = std::array<Pixel, 16>;  // row by row
using Palette = std::array<Pixel, 4>;
using Alphas = std::array<std::uint8_t, 16>;

// --- colours of a block: two ends in 5, 6 and 5 bits, and two between them ---

Pixel widened(std::uint16_t colour) {
    const int r = colour >> 11, g = colour >> 5 & 63, b = colour & 31;
    const auto byte = [](int value) { return static_cast<std::uint8_t>(value); };
    // The upper bits fill the lower ones, so that both ends of the range are reached: 31 gives 248
    // + 7 = 255, green 63 gives 252 + 3 = 255, and 0 stays 0.
    return {byte(r * 8 + r / 4), byte(g * 4 + g / 16), byte(b * 8 + b / 4), 255};
}

std::uint16_t narrowed(Pixel p) {
    // Adding 127 rounds to the nearest step: 128 of 255 becomes (128 * 31 + 127) / 255 = 16 of 31.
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
    // Index 2 is halfway between the ends; index 3 is no mixture but a default Pixel.
    return {a, b, mixed(a, 1, b, 1), {}};
}

// --- reading ---

Alphas dxt3_alphas(const std::uint8_t* block) {
    const auto bits = load<std::uint64_t>(block);
    Alphas alphas;
    // Each pixel has four bits, the lowest first. Times 17 spreads 0 to 15 over 0 to 255: 8
    // becomes 136, 15 becomes 255.
    for (std::size_t i = 0; i < alphas.size(); ++i)
        alphas[i] = static_cast<std::uint8_t>((bits >> 4 * i & 15) * 17);
    return alphas;
}

Alphas dxt5_alphas(const std::uint8_t* block) {
    const int a0 = block[0], a1 = block[1];
    std::array<int, 8> table{a0, a1, 0, 0, 0, 0, 0, 255};
    const int steps = a0 > a1 ? 7 : 5;
    // With a0 > a1 six values between the ends fill entries 2 to 7, and the 255 in the table is
    // overwritten. Otherwise four values fill entries 2 to 5, while 6 stays 0 and 7 stays 255. For
    // a0 = 70 and a1 = 0, entry 2 is 6 * 70 / 7 = 60 and entry 7 is 10.
    for (int k = 1; k < steps; ++k) table[k + 1] = ((steps - k) * a0 + k * a1) / steps;
    // Drops the two end values; 48 bits remain, three for each pixel.
    const std::uint64_t bits = load<std::uint64_t>(block) >> 16;
    Alphas alphas;
    for (std::size_t i = 0; i < alphas.size(); ++i)
        alphas[i] = static_cast<std::uint8_t>(table[bits >> 3 * i & 7]);
    return alphas;
}

struct Form {
    std::size_t size;                             // of a block
    std::size_t colours_at;                       // in it
    Alphas (*alphas)(const std::uint8_t* block);  // null: the colours have their own
};

// decode_blocks() uses the value of BlockCoding as the index, so the order must be that of the
// enum.
constexpr Form FORMS[] = {  // by coding
    {DXT1_SIZE, 0, nullptr},
    {16, 0, nullptr},
    {16, 8, dxt3_alphas},
    {16, 8, dxt5_alphas}};

Block decode_block(const std::uint8_t* data, const Form& form) {
    const auto c0 = load<std::uint16_t>(data + form.colours_at);
    const auto c1 = load<std::uint16_t>(data + form.colours_at + 2);
    const auto indices = load<std::uint32_t>(data + form.colours_at + 4);
    // The order of the ends chooses the palette in blocks of 8 bytes only: c0 <= c1 means three
    // colours there. Blocks of 16 bytes get four in any case.
    const bool four = c0 > c1 || form.size > DXT1_SIZE;
    const Palette palette = four ? four_colours(c0, c1) : three_colours(c0, c1);
    Block block;
    for (std::size_t i = 0; i < block.size(); ++i) block[i] = palette[indices >> 2 * i & 3];
    if (form.alphas) {
        const Alphas alphas = form.alphas(data);
        for (std::size_t i = 0; i < block.size(); ++i) block[i].a = alphas[i];
    }
    return block;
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
        // Alpha does not count. Of equal distances the first index wins, and encode_block() needs
        // that: a block of one colour has equal ends, which the decoder reads as three colours,
        // where index 3 would be no colour of the block.
        if (distance < best.distance) best = {i, distance};
    }
    return best;
}

// Gives up once it is no better than what there is.
int error(const Block& block, const Palette& palette, int best) {
    int sum = 0;
    // A sum cut short is at least `best`, so the caller's test for less rejects it. The largest
    // possible sum, 16 * 3 * 255 * 255, fits an int.
    for (auto p = block.begin(); p != block.end() && sum < best; ++p)
        sum += nearest(*p, palette).distance;
    return sum;
}

// Colours that may be the ends of a block: those in it, and the corners of the space they take.
std::vector<std::uint16_t> candidates(const Block& block) {
    std::vector<std::uint16_t> found;
    const auto add = [&](Pixel p) {
        const std::uint16_t colour = narrowed(p);
        // Compared after narrowing, so pixels that differ only in the lost bits count once. At
        // most 16 pixels and 2 corners remain, hence at most 153 pairs to try.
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
    // A block of one colour may leave a single candidate and so no pair; then these ends stay.
    std::uint16_t c0 = colours[0], c1 = colours[0];
    int best = std::numeric_limits<int>::max();
    for (auto a = colours.begin(); a != colours.end(); ++a)
        for (auto b = a + 1; b != colours.end(); ++b) {
            // The higher end goes first, because c0 > c1 is what makes the decoder use four
            // colours. Candidates differ from each other, so the two are never equal.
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

// Rounds up, as a block that is only partly covered is stored whole: 4 pixels take one block, 5
// take two.
std::size_t blocks_along(int side) { return static_cast<std::size_t>(side + EDGE - 1) / EDGE; }

std::size_t size_in_blocks(int width, int height) {
    return DXT1_SIZE * blocks_along(width) * blocks_along(height);
}

}  // namespace

Image decode_blocks(ByteView blocks, int width, int height, BlockCoding coding) {
    const Form& form = FORMS[static_cast<int>(coding)];
    // Checked before anything is read, so that decode_block() stays within the data. Bytes beyond
    // the last block are ignored.
    if (blocks.size() < blocks_along(width) * blocks_along(height) * form.size) return {};
    Image image(width, height);
    const std::uint8_t* next = blocks.data();
    for (int y = 0; y < height; y += EDGE)
        for (int x = 0; x < width; x += EDGE, next += form.size) {
            const Block block = decode_block(next, form);
            for (int row = 0; row < std::min(EDGE, height - y); ++row) {
                const auto to = image.row(y + row).subspan(x);
                // Blocks at the right edge may reach past the picture: with a width of 6, the
                // block at x = 4 gives only two pixels of each row.
                std::copy_n(&block[row * EDGE], std::min<std::size_t>(EDGE, to.size()), to.begin());
            }
        }
    return image;
}

Bytes encode_blocks(const Image& image) {
    Bytes blocks(size_in_blocks(image.width(), image.height()));
    std::uint8_t* out = blocks.data();
    for (int y = 0; y < image.height(); y += EDGE)
        for (int x = 0; x < image.width(); x += EDGE, out += DXT1_SIZE) {
            Block block;  // beyond the edges the last pixels go on
            for (int i = 0; i < EDGE * EDGE; ++i)
                block[i] = image.row(std::min(
                    y + i / EDGE, image.height() - 1))[std::min(x + i % EDGE, image.width() - 1)];
            encode_block(block, out);
        }
    return blocks;
}

ByteView BlockImage::row(int y) const {
    // The height of one block gives the bytes of a single row of blocks. Pixel rows 4 to 7 all
    // yield the second one.
    const std::size_t size = size_in_blocks(width_, EDGE);
    return ByteView(blocks_).subspan(size * (y / EDGE), size);
}

// --- textures ---

glm::ivec2 size_of(const TextureImage::value_type& level) {
    return std::visit([](const auto& image) { return glm::ivec2(image.width(), image.height()); },
                      level);
}

void unpack(TextureImage& image) {
    for (auto& level : image)
        if (const auto* blocks = std::get_if<BlockImage>(&level)) level = blocks->pixels();
}

void limit(TextureImage& image, int longer_edge) {
    // Levels run from large to small, so everything before the first that fits can go: of 1024,
    // 512 and 256 with a limit of 300 only the last stays. If none fits, the first is shrunk and
    // the others are dropped; it must then be an Image, since std::get throws for a BlockImage.
    const auto fits = [&](const auto& level) {
        return std::max(size_of(level).x, size_of(level).y) <= longer_edge;
    };
    const auto first = std::ranges::find_if(image, fits);
    if (first != image.end())
        image.erase(image.begin(), first);
    else if (!image.empty())
        image = {std::get<Image>(image[0]).limited(longer_edge)};
}

// --- files ---

namespace {

constexpr std::string_view MARK = "ZrT1";
constexpr std::size_t HEADER_SIZE = 8;
constexpr int LONGEST_EDGE = 8192;

}  // namespace

Bytes encode_block_file(const Image& image) {
    Bytes file(HEADER_SIZE);
    std::ranges::copy(MARK, file.begin());
    store(&file[4], static_cast<std::uint16_t>(image.width()));
    store(&file[6], static_cast<std::uint16_t>(image.height()));
    const auto add = [&](const Image& level) {
        const Bytes blocks = encode_blocks(level);
        file.insert(file.end(), blocks.begin(), blocks.end());
    };
    // The file holds no sizes for mipmaps. The reader finds them by halving, so they must follow
    // from large to small, down to one pixel.
    add(image);
    std::ranges::for_each(image.mipmaps(), add);
    return file;
}

TextureImage decode_block_file(ByteView file) {
    if (file.size() < HEADER_SIZE || !text_of(file).starts_with(MARK)) return {};
    TextureImage levels;
    int width = load<std::uint16_t>(&file[4]), height = load<std::uint16_t>(&file[6]);
    if (std::min(width, height) == 0 || std::max(width, height) > LONGEST_EDGE) return {};
    // A picture of 8 x 4 has levels of 8 x 4, 4 x 2, 2 x 1 and 1 x 1, which take 16 + 8 + 8 + 8 =
    // 40 bytes. If one is cut short the whole file is refused, not just that level.
    for (ByteView rest = file.subspan(HEADER_SIZE);;) {
        const std::size_t size = size_in_blocks(width, height);
        if (rest.size() < size) return {};
        levels.emplace_back(BlockImage(width, height, Bytes(rest.begin(), rest.begin() + size)));
        if (width == 1 && height == 1) return levels;
        rest = rest.subspan(size);
        // The shorter side stays at 1 while the longer one goes on halving; 0 would make a level
        // without blocks.
        width = std::max(1, width / 2);
        height = std::max(1, height / 2);
    }
}

}  // namespace kv
