/*
 * Draws, blends, cuts and rescales pictures. `copy`, `blend` of a picture and `cut` go through
 * `lay`, which clips to both pictures, so areas may reach beyond them. `resized` weighs source
 * pixels along each axis by a kernel, and `limited` and `mipmaps` build on it.
 */
#include "engine/files/image.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <glm/gtc/type_precision.hpp>
#include <numbers>

#include "engine/base/geometry.h"

namespace kv {
namespace {

// Areas that do not meet give a size of 0 and never a negative one: columns 0 to 3 and 6 to 8 give
// max(0, 4 - 6).
PixelArea common(const PixelArea& a, const PixelArea& b) {
    const int x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0, std::min(a.x + a.width, b.x + b.width) - x),
            std::max(0, std::min(a.y + a.height, b.y + b.height) - y)};
}

Pixel blended(Pixel below, Colour above) {
    const Colour under = Colour::of(below);
    // `seen` is what still shows of the lower pixel. Half opaque over half opaque gives 0.5 * 0.5
    // = 0.25 and a total of 0.75, and the colours are divided by that total because they are
    // stored without their alpha.
    const float seen = under.a * (1 - above.a), alpha = above.a + seen;
    // Both are fully transparent, and the division would be by zero.
    if (alpha <= 0) return below;
    const auto mix = [&](float a, float b) { return (a * above.a + b * seen) / alpha; };
    return Colour{mix(above.r, under.r), mix(above.g, under.g), mix(above.b, under.b), alpha}
        .pixel();
}

// Changes each pixel that both pictures have to `change(pixel, pixel of the source)`.
template <class Change>
void lay(Image& target, const Image& source, const PixelArea& area, int x, int y, Change change) {
    const int right = x - area.x, down = y - area.y;
    // All in the source's coordinates, into which the target's bounds are shifted back. With
    // `area.x` 10 and `x` -2, `right` is -12, so the target begins at source column 12 and two
    // columns fall away.
    const PixelArea used =
        common(common(area, source.area()), {-right, -down, target.width(), target.height()});
    // `used.x` may then lie outside the row, where no span can be taken.
    if (used.width == 0) return;
    for (int row = used.y; row < used.y + used.height; ++row) {
        const auto from = source.row(row).subspan(used.x, used.width);
        const auto to = target.row(row + down).subspan(used.x + right, used.width);
        std::ranges::transform(to, from, to.begin(), change);
    }
}

// How much a source pixel counts at a distance from the new pixel's centre.
struct Kernel {
    float reach;
    float (*weight)(float distance);
    bool widens;  // with the size of the new pixels, when a picture becomes smaller
};

float box(float) { return 1; }
float tent(float x) { return std::max(0.0f, 1 - std::abs(x)); }
float sinc(float x) {
    const float angle = x * std::numbers::pi_v<float>;
    // The limit at 0, where the quotient would be 0 / 0.
    return x == 0 ? 1 : std::sin(angle) / angle;
}
float lanczos(float x) { return std::abs(x) < 3 ? sinc(x) * sinc(x / 3) : 0; }

// In the order of `Filter`, whose value is the index.
constexpr Kernel KERNELS[] = {
    {0.5f, box, false}, {0.5f, box, true}, {1, tent, true}, {3, lanczos, true}};

// The source pixels, along one axis, that make a new pixel.
struct Taps {
    int first;
    std::vector<float> weights;  // their sum is 1
};

std::vector<Taps> taps(int from, int to, const Kernel& kernel) {
    // Source pixels per new pixel. From 4 to 2 it is 2, so the first centre lies at 1, and the
    // widened box, reaching 1 to each side, takes pixels 0 and 1 at a half each.
    const float step = static_cast<float>(from) / static_cast<float>(to);
    const float width = kernel.widens ? std::max(step, 1.0f) : 1;
    std::vector<Taps> all;
    for (int i = 0; i < to; ++i) {
        const float centre = (static_cast<float>(i) + 0.5f) * step;
        const auto edge = [&](float reach) {  // the first pixel whose centre lies beyond
            return std::clamp(static_cast<int>(std::floor(centre + reach * width + 0.5f)), 0, from);
        };
        // This and the bound of the loop keep at least one existing pixel, even if rounding puts
        // the edges together or at the end.
        Taps made{std::min(edge(-kernel.reach), from - 1), {}};
        float sum = 0;
        for (int j = made.first; j < std::max(edge(kernel.reach), made.first + 1); ++j)
            sum += made.weights.emplace_back(
                kernel.weight((static_cast<float>(j) + 0.5f - centre) / width));
        // Kernels are cut off at the border, and without this the picture would change its
        // brightness there.
        for (float& weight : made.weights) weight /= sum;
        all.push_back(std::move(made));
    }
    return all;
}

}  // namespace

Image::Image(int width, int height, Colour fill)
    : width_(width),
      height_(height),
      pixels_(static_cast<std::size_t>(width) * static_cast<std::size_t>(height), fill.pixel()) {}

std::size_t Image::index(int x, int y) const {
    assert(x >= 0 && x < width_ && y >= 0 && y < height_);
    // Widened before the multiplication, which could overflow an `int`.
    return static_cast<std::size_t>(y) * static_cast<std::size_t>(width_) +
           static_cast<std::size_t>(x);
}

void Image::blend(int x, int y, Colour above) {
    Pixel& pixel = pixels_[index(x, y)];
    pixel = blended(pixel, above);
}

void Image::fill(const PixelArea& area, Colour colour) {
    const PixelArea inside = common(area, this->area());
    for (int y = inside.y; y < inside.y + inside.height; ++y)
        std::ranges::fill(row(y).subspan(inside.x, inside.width), colour.pixel());
}

void Image::copy(const Image& from, const PixelArea& area, int x, int y) {
    lay(*this, from, area, x, y, [](Pixel, Pixel source) { return source; });
}

void Image::blend(const Image& from, const PixelArea& area, int x, int y) {
    lay(*this, from, area, x, y,
        [](Pixel below, Pixel above) { return blended(below, Colour::of(above)); });
}

Image Image::cut(const PixelArea& area) const {
    // The part may be smaller than asked for, or empty, as nothing is filled in beyond the border.
    const PixelArea inside = common(area, this->area());
    Image part(inside.width, inside.height);
    part.copy(*this, inside, 0, 0);
    return part;
}

Image Image::resized(int width, int height, Filter filter) const {
    // An empty picture has no pixel to weigh, so it stays empty whatever size is asked for.
    if (empty() || (width == width_ && height == height_)) return *this;
    const Kernel& kernel = KERNELS[static_cast<int>(filter)];
    const auto across = taps(width_, width, kernel), down = taps(height_, height, kernel);
    Image result(width, height);
    // One row of the source's width: the rows are summed into it first, then its columns into the
    // new pixels. So no picture of an intermediate size is needed.
    std::vector<Vec4> line(static_cast<std::size_t>(width_));
    for (int y = 0; y < height; ++y) {
        std::ranges::fill(line, Vec4(0));
        int source = down[y].first;
        for (const float weight : down[y].weights)
            std::ranges::transform(line, row(source++), line.begin(), [&](Vec4 sum, Pixel p) {
                return sum + Vec4(p.r, p.g, p.b, p.a) * weight;
            });
        std::ranges::transform(across, result.row(y).begin(), [&](const Taps& tap) {
            // Starts at a half because the conversion to bytes cuts off, which together rounds to
            // the nearest.
            Vec4 sum(0.5f);
            for (std::size_t i = 0; i < tap.weights.size(); ++i)
                sum += line[tap.first + i] * tap.weights[i];
            // Lanczos has negative weights, so a sum beside a sharp edge can leave the range of a
            // byte.
            const glm::u8vec4 bytes(glm::clamp(sum, 0.0f, 255.0f));
            return Pixel{bytes.r, bytes.g, bytes.b, bytes.a};
        });
    }
    return result;
}

Image Image::limited(int longer_edge) const {
    const int edge = std::max(width_, height_);
    if (edge <= longer_edge) return *this;
    const auto scaled = [&](int side) {
        // For 3000 by 2000 and a limit of 1024, the shorter side becomes 682.67, so 683. The 1.0
        // avoids overflow in `int`, and a very thin picture keeps one pixel.
        return std::max(1, static_cast<int>(std::lround(1.0 * side * longer_edge / edge)));
    };
    return resized(scaled(width_), scaled(height_), Filter::bilinear);
}

std::vector<Image> Image::mipmaps() const {
    std::vector<Image> levels;
    // Each level is made from the one before, without the picture itself: 5 by 3 gives 2 by 1 and
    // 1 by 1. The pointer is taken anew after each step, since a growing vector moves its
    // pictures.
    for (const Image* last = this; last->width_ > 1 || last->height_ > 1; last = &levels.back())
        levels.push_back(last->resized(std::max(1, last->width_ / 2),
                                       std::max(1, last->height_ / 2), Filter::average));
    return levels;
}

}  // namespace kv
