/*
 * Turns the drawing calls of one item into cells of a table, with bounds, pages and textures noted
 * beside them. `start` clears the state, the calls after it append quads, and `finish` hands the
 * record over while the cells stay in `cells_`. Whatever is visible ends in `add`, which pushes
 * three cells, with `add_more` right after it when the kind needs three more. Boxes, discs and
 * full rings go through `box`, lines and polygons through `add_shape`, pictures through `find` and
 * `add_picture`. `find` has to come before the quad's cells, since it notes the slot from which a
 * page is needed.
 */
#include "engine/render/canvas_recorder.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <glm/packing.hpp>
#include <limits>
#include <numbers>

#include "engine/render/polygon.h"

namespace kv {
namespace {

using namespace canvas_shader;
using Cell = GpuTable::Cell;
using Page = CanvasRecord::Page;

// Goes through `halves`, and 16 bit floats end at 65504.
constexpr float NO_EDGE = 60000;  // half width of a shape that is whole everywhere

std::uint32_t bits(float value) { return std::bit_cast<std::uint32_t>(value); }
std::uint32_t halves(float a, float b) { return glm::packHalf2x16({a, b}); }
Cell cell(Vec2 a, Vec2 b) { return std::bit_cast<Cell>(Vec4(a, b)); }
Cell cell(const Rect& r) { return cell(r.at, r.size); }

struct Halves4 {
    std::uint32_t first, second;
};
Halves4 halves(Colour c) { return {halves(c.r, c.g), halves(c.b, c.a)}; }

}  // namespace

void CanvasRecorder::start(int item, float pixel) {
    item_ = item;
    pixel_ = pixel;
    least_ = Vec2(std::numeric_limits<float>::max());
    most_ = -least_;
    cells_.clear();
    record_.pages.clear();
    record_.textures.clear();
    record_.awaited.clear();
}

void CanvasRecorder::finish(CanvasRecord& record) {
    record_.bounds = cells_.empty() ? Rect{} : Rect{least_, most_ - least_};
    // The old record comes back in exchange; `start` clears its lists, whose memory then serves
    // the next item.
    std::swap(record, record_);
}

void CanvasRecorder::cover(const Rect& area) {
    least_ = glm::min(least_, area.at);
    most_ = glm::max(most_, area.end());
}

void CanvasRecorder::add(Kind kind, const TexturePlace* place, std::uint32_t size, Colour colour,
                         Cell second, Cell third) {
    const auto [rg, ba] = halves(colour);
    const auto start =
        place ? head(kind, item_, place->lane, place->premultiplied, light_) : head(kind, item_);
    cells_.push_back({start, size, rg, ba});
    cells_.push_back(second);
    cells_.push_back(third);
}

void CanvasRecorder::add_more(Cell first, Cell second, Cell third) {
    // `add` has the head in this cell; NOTHING marks the slot as the rest of the one before it.
    first.x = NOTHING;
    cells_.push_back(first);
    cells_.push_back(second);
    cells_.push_back(third);
}

// --- boxes ---

void CanvasRecorder::box(const Rect& area, const BoxShape& shape) {
    const bool framed = shape.border_width != Sides(0) && shape.border.a > 0;
    const bool shaded = shape.shadow.a > 0 && shape.shadow_size > 0;
    if (area.empty() || (!framed && !shaded && shape.fill.a <= 0)) return;

    const float most_radius = std::min(area.size.x, area.size.y) / 2;
    std::array<float, 4> radius = shape.radius;
    // In a box of 40 x 20 a radius of 15 becomes 10, so that neighbouring corners cannot overlap.
    for (float& r : radius) r = std::min(r, most_radius);
    const Sides width = framed ? shape.border_width : Sides(0);
    const bool more = framed || shaded || shape.skew != 0;
    add(more ? BOX_MORE : BOX, nullptr, halves(shape.soft_edge, shaded ? shape.shadow_size : 0),
        shape.fill, cell(area),
        {halves(radius[0], radius[1]), halves(radius[2], radius[3]), halves(width.left, width.top),
         halves(width.right, width.bottom)});

    // An offset of (4, -2) with a size of 6 gives 10 sideways and 8 up and down, added on both
    // sides whichever way the shadow falls.
    const Vec2 away = glm::abs(shape.shadow_offset) + shape.shadow_size;
    const float skew = std::abs(shape.skew) * area.size.y;
    cover(area.grown(shaded ? Sides(away.x + skew, away.y, away.x + skew, away.y)
                            : Sides(pixel_ + skew, pixel_, pixel_ + skew, pixel_)));
    if (!more) return;
    const auto border = halves(framed ? shape.border : shape.fill);
    const auto shadow = halves(shaded ? shape.shadow : CLEAR);
    add_more({NOTHING, halves(shape.shadow_offset.x, shape.shadow_offset.y), border.first,
              border.second},
             {shadow.first, shadow.second, bits(shape.skew), 0}, {});
}

void CanvasRecorder::dashed_frame(const Rect& area, Colour colour, float width, float dash) {
    const Vec2 end = area.end();
    // `dash` has to be above 0, or the loop never moves on. With a dash of 4 a side of 10 gets
    // pieces of 4 and 2, at 0 and 8.
    for (float x = area.at.x; x < end.x; x += dash * 2) {
        const float length = std::min(dash, end.x - x);
        rect({{x, area.at.y}, {length, width}}, colour);
        rect({{x, end.y - width}, {length, width}}, colour);
    }
    // The upright sides leave out the rows of the top and bottom, so a translucent colour does not
    // lie twice on the corners.
    for (float y = area.at.y + width; y < end.y - width; y += dash * 2) {
        const float length = std::min(dash, end.y - width - y);
        rect({{area.at.x, y}, {width, length}}, colour);
        rect({{end.x - width, y}, {width, length}}, colour);
    }
}

void CanvasRecorder::disc(Vec2 centre, float radius, Colour colour) {
    box({centre - radius, Vec2(radius * 2)},
        {.fill = colour, .radius = {radius, radius, radius, radius}});
}

void CanvasRecorder::arc(Vec2 centre, float radius, float from, float to, Colour colour,
                         float width, int segments) {
    // A little less than a full turn, so that angles with rounding errors still count as whole.
    constexpr float WHOLE = std::numbers::pi_v<float> * 2 - 0.0001f;
    if (std::abs(to - from) >= WHOLE) {
        // The border grows inwards from the box: radius 10 and width 2 give a box of radius 11,
        // and the ring covers 9 to 11.
        const float outer = radius + width / 2;
        return box(
            {centre - outer, Vec2(outer * 2)},
            {.border = colour, .border_width = width, .radius = {outer, outer, outer, outer}});
    }
    std::vector<Vec2> points(static_cast<std::size_t>(std::max(segments, 1)) + 1);
    for (std::size_t i = 0; i < points.size(); ++i) {
        const float angle =
            from + (to - from) * static_cast<float>(i) / static_cast<float>(points.size() - 1);
        points[i] = centre + radius * Vec2(std::cos(angle), std::sin(angle));
    }
    line(points, colour, width, false);
}

// --- shapes ---

void CanvasRecorder::add_shape(const Corners& corners, const TexturePlace* place, Colour colour,
                               float half_width, float away) {
    add(place ? SHAPE_MORE : SHAPE, place, halves(half_width, away), colour,
        cell(corners[0].at, corners[1].at), cell(corners[2].at, corners[3].at));
    for (const Corner& corner : corners) cover({corner.at, {0, 0}});
    if (!place) return;
    // Coordinates are shares of the picture and have to become those of the page: 0.5 in a part at
    // 0.25 with size 0.25 is 0.375.
    const auto on_page = [&](int i) {
        return place->part.at + corners[i].coordinates * place->part.size;
    };
    add_more({}, cell(on_page(0), on_page(1)), cell(on_page(2), on_page(3)));
}

void CanvasRecorder::line(std::span<const Vec2> points, Colour colour, float width, bool closed) {
    const auto count = points.size();
    if (count < 2 || colour.a <= 0) return;
    const auto ways = mitres(points, closed);
    const float side = width / 2 + pixel_;  // with room for the soft edge
    // Three points make two pieces, or three when closed, the last one back to the first point.
    // Neighbours share the corners at a point, so joints have no gap.
    for (std::size_t i = 0; i + 1 < count + closed; ++i) {
        const std::size_t next = (i + 1) % count;
        const Vec2 from = ways[i] * side, to = ways[next] * side;
        add_shape({Corner{points[i] - from}, Corner{points[i] + from}, Corner{points[next] - to},
                   Corner{points[next] + to}},
                  nullptr, colour, width / 2, -side);
    }
}

void CanvasRecorder::polygon(std::span<const Vec2> points, Colour colour) {
    fill(points, {}, nullptr, colour);
}

void CanvasRecorder::textured_polygon(const TexturePtr& texture, std::span<const Vec2> points,
                                      std::span<const Vec2> coordinates, Colour tint) {
    assert(points.size() == coordinates.size());
    if (const auto place = find(texture)) fill(points, coordinates, &*place, tint);
}

// The outline shrinks by half a pixel; a strip of one pixel around it fades out.
void CanvasRecorder::fill(std::span<const Vec2> points, std::span<const Vec2> coordinates,
                          const TexturePlace* place, Colour colour) {
    const auto count = points.size();
    if (count < 3 || colour.a <= 0) return;
    const auto ways = mitres(points, true);
    // Which way the mitres point depends on the direction of the outline. The sign of the area
    // evens that out: `half` leads outwards and `-half` inwards.
    const float half = signed_area(points) > 0 ? pixel_ / 2 : -pixel_ / 2;
    const auto corner = [&](std::size_t i, float out) {
        return Corner{points[i] + ways[i] * out, place ? coordinates[i] : Vec2(0)};
    };
    const auto parts = triangulate(points);
    for (std::size_t i = 0; i < parts.size(); i += 3) {
        // A quad with its last corner doubled is a triangle.
        const Corner last = corner(parts[i + 2], -half);
        add_shape({corner(parts[i], -half), corner(parts[i + 1], -half), last, last}, place, colour,
                  NO_EDGE, 0);
    }
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t next = (i + 1) % count;
        add_shape({corner(i, -half), corner(i, half), corner(next, -half), corner(next, half)},
                  place, colour, pixel_ / 2, pixel_);
    }
}

// --- pictures ---

std::optional<TexturePlace> CanvasRecorder::find(const TexturePtr& texture) {
    if (!texture) return std::nullopt;
    const auto place = textures_.find(*texture);
    if (!place) {
        // Not drawn this time; the record remembers it, so that the item can be recorded again
        // once the image is there.
        record_.awaited.push_back(texture);
        return std::nullopt;
    }
    // Holding the picture keeps its place on the page while the record lives. Only repeats in a
    // row are left out.
    if (record_.textures.empty() || record_.textures.back() != texture)
        record_.textures.push_back(texture);
    auto& pages = record_.pages;
    // The newest entry for a lane tells what it holds. If page A has lane 2 from slot 0 and B
    // needs it at slot 5, a new entry says so, and going back to A adds another.
    const auto last = std::ranges::find(pages.rbegin(), pages.rend(), place->lane, &Page::lane);
    if (last == pages.rend() || last->texture != place->page)
        pages.push_back({place->page, place->lane, static_cast<int>(cells_.size()) / SLOT});
    return place;
}

void CanvasRecorder::add_picture(const TexturePlace& place, const Rect& part, const Rect& area,
                                 Colour tint) {
    if (area.empty() || tint.a <= 0) return;
    const Rect on_page{place.part.at + part.at * place.part.size, part.size * place.part.size};
    // Texels to a unit, of which the larger axis goes into the quad: 64 pixels over 32 units are
    // 2. A part with negative size, which mirrors the picture, counts as positive.
    const Vec2 texels = place.pixels * glm::abs(part.size) / area.size;
    add(PICTURE, &place, bits(std::max(texels.x, texels.y)), tint, cell(area), cell(on_page));
    cover(area);
}

void CanvasRecorder::texture(const TexturePtr& texture, const Rect& area, Colour tint) {
    if (const auto place = find(texture)) add_picture(*place, {{0, 0}, {1, 1}}, area, tint);
}

void CanvasRecorder::light(const TexturePtr& texture, const Rect& area, Colour tint) {
    // `add` reads this flag for the head, so it must be down again before the next picture.
    light_ = true;
    this->texture(texture, area, tint);
    light_ = false;
}

void CanvasRecorder::texture_part(const TexturePtr& texture, const Rect& part, const Rect& area,
                                  Colour tint) {
    if (const auto place = find(texture))
        add_picture(*place, {part.at / texture->size(), part.size / texture->size()}, area, tint);
}

void CanvasRecorder::nine_patch(const TexturePtr& texture, const Sides& margins, const Rect& area,
                                Colour tint) {
    const auto place = find(texture);
    if (!place) return;
    const Vec2 size = texture->size();
    // Margins of 10 and 10 in an area 15 wide give 0.75: corners of 7.5 and no middle. The floor
    // of 0.001 keeps margins of 0 from dividing by zero.
    const Vec2 room = area.size / glm::max(margins.sum(), Vec2(0.001f));
    const Vec2 shrink = glm::min(room, Vec2(1));  // of the corners in an area that is too small
    const Vec2 start = margins.start(), end = margins.sum() - start;
    const std::array<Vec2, 4> from{Vec2(0), start / size, Vec2(1) - end / size, Vec2(1)};
    const std::array<Vec2, 4> to{area.at, area.at + start * shrink, area.end() - end * shrink,
                                 area.end()};
    for (int y = 0; y < 3; ++y)
        for (int x = 0; x < 3; ++x) {
            const Vec2 part{from[x].x, from[y].y}, place_at{to[x].x, to[y].y};
            add_picture(*place, {part, Vec2(from[x + 1].x, from[y + 1].y) - part},
                        {place_at, Vec2(to[x + 1].x, to[y + 1].y) - place_at}, tint);
        }
}

}  // namespace kv
