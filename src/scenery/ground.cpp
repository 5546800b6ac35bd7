/*
 * Turns the height samples of a square into a surface that can be asked for heights and cut into
 * pieces for drawing, and its splat image into the share of each layer. Heights are kept row by
 * row, one more corner than cells along each edge. height_at and patch split a cell along the same
 * diagonal, so what is placed by the one stands on what the other draws at step 1.
 */
#include "scenery/ground.h"

#include "core/assets.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/value.h"
#include "faces/coordinates.h"

namespace kv {

std::shared_ptr<const Ground> Ground::read(const Assets& assets, const std::string& folder,
                                           const Value& square, Vec3 start) {
    const Value& form = square["ground"];
    // A square without this entry simply has no ground: null, and nothing is logged.
    if (form.is_null()) return nullptr;
    const auto ground = std::make_shared<Ground>();
    const auto cells = form["cells"].as_int();
    const Bytes samples = assets.bytes(folder + "heights.u16");
    // Cells come in multiples of 32, up to 256, so that each of the 8 pieces along the edge can
    // still be divided by the step 4. With 64 cells the file must hold 65 * 65 samples of two
    // bytes, 8450 in all. The limits are tested first, which keeps the product small.
    if (cells <= 0 || cells > 256 || cells % (4 * PATCHES) != 0 ||
        samples.size() != static_cast<std::size_t>((cells + 1) * (cells + 1)) * 2) {
        log::warn("{} has no sound ground", folder);
        return nullptr;
    }
    ground->cells_ = static_cast<int>(cells);
    ground->start_ = start;
    const auto low = static_cast<float>(form["low"].as_real());
    // The 16 bits span low to high: from -10 to 55.535 a step is 0.001, and the sample 20000 means
    // a height of 10.
    const float step = (static_cast<float>(form["high"].as_real()) - low) / 65'535;
    ground->heights_.resize(samples.size() / 2);
    for (std::size_t i = 0; i < ground->heights_.size(); ++i)
        ground->heights_[i] = low + step * load<std::uint16_t>(&samples[i * 2]);
    return ground;
}

float Ground::cell() const { return SQUARE_EDGE / static_cast<float>(cells_); }

float Ground::height_at(float x, float z) const {
    const auto last = static_cast<float>(cells_);
    const float u = std::clamp((x - start_.x) / cell(), 0.0f, last);
    const float v = std::clamp((z - start_.z) / cell(), 0.0f, last);
    // On the far edge u equals cells_, which would begin a cell that isn't there. The last cell is
    // taken instead, with s = 1.
    const int i = std::min(static_cast<int>(u), cells_ - 1);
    const int j = std::min(static_cast<int>(v), cells_ - 1);
    const float s = u - static_cast<float>(i), t = v - static_cast<float>(j);
    const float first = height(i, j), opposite = height(i + 1, j + 1);
    // The diagonal runs from (i, j) to (i + 1, j + 1), and s > t picks the side of corner (i + 1,
    // j). With 0 at the first corner, 1 at that one and 3 opposite, s = 0.5 and t = 0.25 give 0.5
    // + 0.5 = 1. Whoever turns the diagonal must turn it in patch too.
    return s > t ? first + (height(i + 1, j) - first) * s + (opposite - height(i + 1, j)) * t
                 : first + (height(i, j + 1) - first) * t + (opposite - height(i, j + 1)) * s;
}

// Rise over one cell. At the edges it follows the curve of the last three corners, so that two
// squares agree about the corners between them.
float Ground::slope(int at, int last, auto&& height) const {
    // Exact for a parabola: heights 0, 1, 4 give 0 at the first corner and 4 at the last. It needs
    // three corners in a row, which the least number of cells in read ensures.
    if (at == 0) return (-3 * height(0) + 4 * height(1) - height(2)) / 2;
    if (at == last) return (3 * height(last) - 4 * height(last - 1) + height(last - 2)) / 2;
    return (height(at + 1) - height(at - 1)) / 2;
}

Vec3 Ground::normal(int i, int j) const {
    return glm::normalize(Vec3(-slope(i, cells_, [&](int x) { return height(x, j); }), cell(),
                               -slope(j, cells_, [&](int z) { return height(i, z); })));
}

MeshData Ground::patch(int column, int line, int step) const {
    const int first_i = column * cells_ / PATCHES, first_j = line * cells_ / PATCHES;
    // With 64 cells and step 2 a side has 4 squares and a row 7 corners. The step must divide the
    // cells of a piece, or the piece ends short of its neighbour.
    const int side = cells_ / PATCHES / step,
              row = side + 3;  // with a hanging corner on either side
    const float hanging = cell() * static_cast<float>(step) * 0.5f;
    MeshData mesh;
    auto& indices = mesh.surfaces.emplace_back().indices;
    for (int v = -1; v <= side + 1; ++v)
        for (int u = -1; u <= side + 1; ++u) {
            // The hanging corners are clamped onto the rim, so they lie straight below it and
            // share its normal.
            const int i = first_i + std::clamp(u, 0, side) * step;
            const int j = first_j + std::clamp(v, 0, side) * step;
            const bool hangs = u < 0 || v < 0 || u > side || v > side;
            mesh.positions.push_back(start_ + Vec3(static_cast<float>(i) * cell(),
                                                   height(i, j) - (hangs ? hanging : 0),
                                                   static_cast<float>(j) * cell()));
            mesh.normals.push_back(normal(i, j));
            // The last corner of a row and the last row begin no square. The corner itself must be
            // in the mesh by now, as c and d count on full rows.
            if (u > side || v > side) continue;
            const auto a = static_cast<std::uint32_t>(mesh.positions.size() - 1);
            const std::uint32_t b = a + 1, c = a + row, d = c + 1;
            indices.insert(indices.end(), {a, c, d, a, d, b});
        }
    return mesh;
}

// --- what covers it ---

GroundCover::GroundCover(const Assets& assets, const std::string& folder, const Value& square,
                         Vec3 start, int splat_max)
    : start_(start), splat_(assets.image(folder + "splat.png", splat_max)) {
    // Without an image the first layer covers everything; the one pixel works for each lookup
    // below.
    if (splat_.empty()) splat_ = Image(1, 1, {1, 0, 0, 0});
    for (std::size_t i = 0; i < grass_.size(); ++i)
        grass_[i] = static_cast<float>(square["grass"][i].as_real());
}

float GroundCover::grass_at(float x, float z) const {
    const Vec2 share = glm::clamp(Vec2(x - start_.x, z - start_.z) / SQUARE_EDGE, 0.0f, 1.0f);
    const Vec2 pixel = share * Vec2(splat_.width() - 1, splat_.height() - 1) + 0.5f;
    // The layer that is seen most has the say: no tufts stand alone on a path.
    const Colour layers = splat_.at(static_cast<int>(pixel.x), static_cast<int>(pixel.y));
    // Squared, the stronger layer gains: shares of 0.8 and 0.2 become 0.64 and 0.04, so grass that
    // grows only on the second stands at 0.06 instead of 0.2. If all weights are 0, the lower
    // limit of the divisor makes the result 0.
    const Vec4 weights =
        Vec4(layers.r, layers.g, layers.b, layers.a) * Vec4(layers.r, layers.g, layers.b, layers.a);
    const Vec4 grass(grass_[0], grass_[1], grass_[2], grass_[3]);
    return glm::dot(weights, grass) / std::max(glm::dot(weights, Vec4(1)), 1e-6f);
}

std::array<bool, 4> GroundCover::layers_on(int column, int line) const {
    constexpr float FAINT = 0.03f;  // beside another layer nobody sees it
    constexpr int PIECES = Ground::PATCHES;
    const auto pixels = [](int patch, int edge) {
        // Rounded outwards, so a pixel at the border counts for both pieces. With 256 pixels piece
        // 0 looks at 0 to 32 and piece 1 at 31 to 64.
        return std::pair(patch * (edge - 1) / PIECES,
                         ((patch + 1) * (edge - 1) + PIECES - 1) / PIECES);
    };
    const auto [left, right] = pixels(column, splat_.width());
    const auto [top, bottom] = pixels(line, splat_.height());
    Colour most = CLEAR;
    for (int y = top; y <= bottom; ++y)
        for (int x = left; x <= right; ++x) {
            const Colour weights = splat_.at(x, y);
            most = {std::max(most.r, weights.r), std::max(most.g, weights.g),
                    std::max(most.b, weights.b), std::max(most.a, weights.a)};
        }
    return {most.r > FAINT, most.g > FAINT, most.b > FAINT, most.a > FAINT};
}

}  // namespace kv
