/*
 * Paints the shared picture of the world's surfaces and the small pictures that clothes and
 * animals wear. `write` starts from an even grey, lets `fill` run one painter over each of six
 * rectangles from the header, strews leaves over theirs and saves the whole as one block file. The
 * painters turn a place into a colour with `noise` and `chance` and keep no state of their own.
 * `sewn`, `fur` and `hammered` return PNG bytes instead and differ just in the function of light
 * they hand to `worn`.
 */
#include "sampleworld/grains.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/files/block_image.h"
#include "engine/files/image_codec.h"
#include "sampleworld/chance.h"
#include "sampleworld/output.h"

namespace kv::sample::grains {
namespace {

constexpr int EDGE = 1024;
constexpr float BRIGHT = 0.9f;  // about what all are

Colour grey(float light) { return {light, light, light, 1}; }

// Fills a part; `colour` gets places as they lie in the world.
template <class Paint>
void fill(Image& image, const Grain& grain, Paint colour) {
    // Places run from 0 to just under `reach`: column 256 of PLASTER's 512 lies at 256 / 512 * 4.6
    // = 2.3. Sizes are cut to whole pixels, so THATCH, 409.6 wide, gets 409 columns and the next
    // one keeps the grey from before.
    const Vec2 from = grain.part.at * static_cast<float>(EDGE),
               size = grain.part.size * static_cast<float>(EDGE);
    for (int y = 0; y < static_cast<int>(size.y); ++y)
        for (int x = 0; x < static_cast<int>(size.x); ++x)
            image.set(static_cast<int>(from.x) + x, static_cast<int>(from.y) + y,
                      colour(Vec2(x, y) / size * grain.reach));
}

// Where plaster has come off, bricks show.
Colour plaster(Vec2 at) {
    struct Hole {
        Vec2 at;
        float size;
    };
    constexpr Hole HOLES[]{{{0.9f, 1.2f}, 0.26f}, {{3.5f, 0.5f}, 0.2f}, {{2.5f, 3.4f}, 0.3f}};
    // Above 0 inside a hole, below it outside; the deepest hole wins. Scaling x by 0.8 and y by
    // 1.2 makes holes wider than high: the first reaches about 0.33 sideways and 0.22 up before
    // `noise` frays it.
    float deep = -1;
    for (const Hole& hole : HOLES)
        deep = std::max(deep, hole.size -
                                  glm::distance(at * Vec2(0.8f, 1.2f), hole.at * Vec2(0.8f, 1.2f)) -
                                  0.22f * noise(at, 0.11f, 31));
    if (deep > 0) {
        constexpr Vec2 BRICK{0.17f, 0.07f};
        // Odd rows are shifted by half a brick. `tone` needs the same shift, or the shade would
        // change in the middle of a brick. Its casts cut towards 0, which equals rounding down
        // because places here are not negative.
        const float row = std::floor(at.y / BRICK.y);
        const Vec2 in = glm::fract(Vec2(at.x / BRICK.x + row * 0.5f, at.y / BRICK.y));
        const float tone =
            0.86f + 0.2f * chance(static_cast<std::uint32_t>(at.x / BRICK.x + row * 0.5f),
                                  static_cast<std::uint32_t>(row));
        const bool joint = in.x < 0.1f || in.y < 0.2f;
        const Colour brick = joint ? Colour{0.74f, 0.7f, 0.66f, 1} : Colour{0.8f, 0.56f, 0.45f, 1};
        // A thin band inside the border is darker, as if the plaster's edge threw a shadow; `rim`
        // below lightens a band just outside it.
        return brick * grey(tone * (deep < 0.02f ? 0.8f : 1));
    }
    const float strokes = noise(Vec2(at.x, at.y * 3 + noise(at, 0.5f, 2)), 0.16f, 3),
                grains = noise(at, 0.018f, 4);
    const float rim = deep > -0.025f ? 0.05f : 0;
    return grey(0.8f + 0.1f * noise(at, 0.9f, 1) + 0.07f * strokes + 0.05f * grains + rim);
}

Colour wood(Vec2 at) {
    const float bend = 0.05f * noise(at * Vec2(1, 3), 0.5f, 5);
    // With x squeezed to 0.12 the noise changes about eight times more slowly that way, so the
    // bands run along x. `bend` goes into bands, fibres and dark streaks alike and keeps them
    // roughly parallel.
    const Vec2 along(at.x * 0.12f, at.y + bend);
    const float bands = noise(along, 0.055f, 0), fibres = noise(along, 0.011f, 9),
                dark = noise(at * Vec2(0.05f, 1) + Vec2(0, bend), 0.016f, 18) > 0.86f ? 0.12f : 0;
    const float light = 0.72f + 0.2f * bands + 0.15f * fibres - dark;
    return Colour{light, light * 0.99f, light * 0.97f, 1};
}

Colour stone(Vec2 at) {
    const float pits = noise(at, 0.03f, 13) < 0.16f ? 0.1f : 0;
    return grey(0.78f + 0.12f * noise(at, 0.22f, 11) + 0.09f * noise(at, 0.05f, 12) +
                0.05f * noise(at, 0.014f, 14) - pits);
}

Colour tiles(Vec2 at) {
    constexpr float WIDE = 0.16f;
    const auto number = static_cast<std::uint32_t>(at.x / WIDE);
    // From -1 at one border of a tile to 1 at the other. Beyond 0.88 it is dark, and since the
    // neighbour does the same, the gap between two is 0.12 * 0.16 = 0.019 wide.
    const float across = glm::fract(at.x / WIDE) * 2 - 1;
    const float light = (0.86f + 0.16f * chance(number, 8)) * (1 - 0.1f * across * across) *
                            (std::abs(across) > 0.88f ? 0.72f : 1) +
                        0.06f * noise(at, 0.03f, 15);
    const float warm = 0.04f * chance(number, 9);
    return Colour{light, light - warm, light - warm * 1.4f, 1};
}

Colour thatch(Vec2 at) {
    // Straws run along y, about eleven times longer than thick; the noise added to x makes them
    // waver.
    const Vec2 straw(at.x + 0.03f * noise(at, 0.3f, 16), at.y * 0.09f);
    return grey(0.68f + 0.24f * noise(straw, 0.012f, 0) + 0.14f * noise(straw, 0.05f, 9));
}

// Thousands of leaves above their shadows.
void draw_leaves(Image& image) {
    fill(image, LEAVES, [](Vec2 at) { return grey(0.62f + 0.12f * noise(at, 0.2f, 20)); });
    // One number serves for x and y alike, so LEAVES must stay a square whose corner has equal
    // coordinates.
    const int from = static_cast<int>(LEAVES.part.at.x * EDGE),
              size = static_cast<int>(LEAVES.part.size.x * EDGE);
    constexpr std::uint32_t COUNT = 5200;
    for (std::uint32_t i = 0; i < COUNT; ++i) {
        const Vec2 middle = Vec2(chance(i, 1), chance(i, 2)) * static_cast<float>(size);
        const float turn = chance(i, 3) * 6.28f, length = 6 + 5 * chance(i, 4);
        const Vec2 along(std::cos(turn), std::sin(turn)), across(-along.y, along.x);
        // Later ones lie above and catch more light.
        const float light =
            0.74f + 0.24f * static_cast<float>(i) / COUNT + 0.14f * (chance(i, 5) - 0.5f);
        const Colour tone{light, std::min(light + 0.02f, 1.0f), light * 0.92f, 1};
        // Eleven pixels each way reach the tip of the longest leaf, as `length` is half a leaf and
        // goes from 6 to 11.
        for (int y = -11; y <= 11; ++y)
            for (int x = -11; x <= 11; ++x) {
                const Vec2 off(x, y);
                // A leaf is widest in its middle and pointed at both ends: with a length of 10 it
                // reaches 4.2 pixels to each side there, 3.15 halfway to the tip and 0 at the tip.
                const float far = glm::dot(off, along) / length, wide = glm::dot(off, across);
                if (std::abs(far) > 1 || std::abs(wide) > (1 - far * far) * length * 0.42f)
                    continue;
                const float vein = std::abs(wide) < 0.6f ? 0.93f : 1;
                // Leaves that cross a border go on at the opposite one and stay out of the
                // neighbouring parts. Adding `size` first keeps the remainder from being negative:
                // 3 - 11 + 512 gives 504.
                image.set(from + (static_cast<int>(middle.x) + x + size) % size,
                          from + (static_cast<int>(middle.y) + y + size) % size, tone * grey(vein));
            }
    }
}

// From the middle of the front to that of the back, and from one end to the other.
template <class Light>
Bytes worn(Light light) {
    constexpr int SIZE = 64;
    Image image(SIZE, SIZE);
    for (int y = 0; y < SIZE; ++y)
        for (int x = 0; x < SIZE; ++x) {
            // Columns 0 to 5 stay white for skin. Column 6 lies at 6 / 63 = 0.095, just before the
            // part begins, and is painted already, so `light` must bear an x slightly below 0.
            const float from = SEWN.part.at.x, across = static_cast<float>(x) / (SIZE - 1);
            image.set(x, y,
                      across < from * 0.8f ? WHITE
                                           : grey(light({(across - from) / (1 - from),
                                                         static_cast<float>(y) / (SIZE - 1)})));
        }
    return encode_png(image, 9);
}

}  // namespace

float folds(Vec2 at) {
    // 0 halfway, 1 at both ends. Creases show towards the ends alone, and the deep folds grow
    // there from 0.6 to their full strength.
    const float end = std::abs(at.y * 2 - 1);  // where it is gathered
    const float deep = noise(at * Vec2(7, 1.6f) + Vec2(at.y * 2, 0), 1, 0),
                creases = noise(at * Vec2(5, 9), 1, 9), weave = noise(at, 0.02f, 3);
    return 1 - 0.3f * deep * (0.6f + 0.4f * end) - 0.16f * creases * end - 0.07f * weave;
}

Bytes sewn() {
    return worn([](Vec2 at) {
        // One seam is at the front, one halfway to the back, where it darkens columns 34 and 35.
        const float seam = std::min(at.x, std::abs(at.x - 0.5f)) < 0.012f ? 0.14f : 0;
        return folds(at) - seam;
    });
}

Bytes fur() {
    return worn([](Vec2 at) {
        const float strands = noise(at * Vec2(34, 20), 1, 0), spots = noise(at, 0.2f, 5);
        return 1 - 0.12f * strands - 0.12f * spots;
    });
}

Bytes hammered() {
    return worn([](Vec2 at) {
        const float dents = noise(at, 0.09f, 4), scratches = noise(at * Vec2(1, 14), 0.2f, 9);
        // The four outermost rows at either end are darker, like a rim.
        const bool edge = std::min(at.y, 1 - at.y) < 0.05f;
        return 1 - 0.16f * dents - 0.08f * scratches - (edge ? 0.12f : 0);
    });
}

void write(const std::filesystem::path& folder) {
    // PLAIN has no painter: its part shows this grey, so the image must be filled before anything
    // else is drawn.
    Image image(EDGE, EDGE, grey(BRIGHT));
    fill(image, PLASTER, plaster);
    fill(image, WOOD, wood);
    fill(image, STONE, stone);
    fill(image, TILES, tiles);
    fill(image, THATCH, thatch);
    draw_leaves(image);
    write_file((folder / "staticmeshes" / PICTURE).replace_extension("zrt"),
               encode_block_file(image), Form::packed);
}

}  // namespace kv::sample::grains
