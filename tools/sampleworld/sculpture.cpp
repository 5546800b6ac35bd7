/*
 * Builds meshes from simple shapes: flat faces, tubes along rings, lumps, leaves and blossoms.
 * Each shape adds its corners through corner and its triangles to the list of the current surface,
 * reading the colour, bone, place and other settings as they stand at the time of the call. Tubes
 * leave their normals empty and note in joined_ which corners share a spot. finish comes last: it
 * fills and joins the normals, shades the colours by them and hands the mesh over, leaving an
 * empty one.
 */
#include "sampleworld/sculpture.h"

#include <algorithm>
#include <numbers>
#include <set>
#include <utility>

#include "engine/scene/mesh_parts.h"
#include "sampleworld/chance.h"
#include "sampleworld/grains.h"

namespace kv::sample {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;

// Measured along the slope, so that a ring which only widens still takes up picture: 3 apart and 4
// wider makes 5.
float length_between(const Ring& from, const Ring& to) {
    return std::hypot(glm::distance(from.at, to.at), (to.half.x - from.half.x));
}

// How something lies on its part of the picture: anywhere in it, and stretched where it is larger.
// Its x goes from side to side.
class Cut {
public:
    // Takes as much of the grain's part as the thing is large. With a reach of 2, a size of 0.5
    // uses a quarter and may start anywhere in the other three quarters; a size of 4 uses it all,
    // stretched to twice its length.
    Cut(const Grain* grain, Vec2 size, bool upright, std::size_t seed) {
        const Grain& on = grain ? *grain : grains::PLAIN;
        // Fibres should run along the longer way of an upright thing, so its two axes change
        // places, here and again in at().
        turned_ = on.fibres && upright;
        if (turned_) std::swap(size.x, size.y);
        const Vec2 taken = glm::min(size, on.reach), room = (on.reach - taken) / on.reach;
        const auto n = static_cast<std::uint32_t>(seed);
        constexpr float RIM = 0.01f;  // its neighbours are never seen
        const Vec2 inner = on.part.size - 2 * RIM;
        from_ = on.part.at + RIM + Vec2(chance(n, 61), chance(n, 62)) * room * inner;
        // The lower bound keeps a thing without any width from dividing by zero.
        scale_ = taken / glm::max(size, Vec2(1e-6f)) / on.reach * inner;
    }

    // The place is measured from the least corner of the thing, in the same unit as its size.
    Vec2 at(Vec2 place) const {
        return from_ + (turned_ ? Vec2(place.y, place.x) : place) * scale_;
    }

private:
    bool turned_;
    Vec2 from_, scale_;
};

}  // namespace

// The list of the surface named at this moment, made on first use. Call it anew after changing
// `surface`.
std::vector<std::uint32_t>& Sculpture::indices() {
    const auto found = std::ranges::find(mesh_.surfaces, surface, &MeshData::Surface::name);
    if (found != mesh_.surfaces.end()) return found->indices;
    return mesh_.surfaces.emplace_back(MeshData::Surface{.name = surface}).indices;
}

// The one place where corners are made: every list grows by one, so that a single index fits them
// all. The place is bent first and then moved by `place`; `ties` sees the result.
std::uint32_t Sculpture::corner(Vec3 at, Vec3 normal, Vec2 on_picture, const Ring& ring) {
    mesh_.positions.push_back(place * (bend ? bend(at) : at));
    mesh_.normals.push_back(normal);
    mesh_.coordinates.push_back(on_picture);
    mesh_.colours.push_back(ring.colour.pixel());
    grained_ |= ring.colour.grain || hide;
    // Without `ties` a corner hangs on two bones of its ring: a share of 0.25 gives 0.75 to `bone`
    // and 0.25 to `next`.
    const auto [bones, shares] =
        ties ? ties(mesh_.positions.back())
             : Tie{{static_cast<std::uint8_t>(ring.bone), static_cast<std::uint8_t>(ring.next)},
                   {1 - ring.share, ring.share, 0, 0}};
    mesh_.joints.push_back(bones);
    mesh_.weights.push_back(shares);
    return static_cast<std::uint32_t>(mesh_.positions.size()) - 1;
}

// Corners lie in one plane and run anticlockwise as seen from the front. The first, second and
// last must not be in a line, since the normal comes from them. The triangles fan out from the
// first corner, so the outline has to be convex.
void Sculpture::face(const std::vector<Vec3>& corners) {
    const Vec3 normal = glm::normalize(
        place.direction(glm::cross(corners[1] - corners[0], corners.back() - corners[0])));
    auto& list = indices();
    // Two axes within the face: along its first edge, and square to that towards the last corner.
    // The picture's y runs downwards, hence the minus below.
    const Vec3 aside = glm::normalize(corners[1] - corners[0]),
               up = glm::normalize(
                   glm::cross(glm::cross(aside, corners.back() - corners[0]), aside));
    const auto flat = [&](Vec3 at) {
        return Vec2(glm::dot(at - corners[0], aside), -glm::dot(at - corners[0], up));
    };
    // Zero is a fair start, because the first corner lies at zero.
    Vec2 least(0), most(0);
    for (const Vec3 at : corners) {
        least = glm::min(least, flat(at));
        most = glm::max(most, flat(at));
    }
    const Vec2 size = most - least;
    // The count of corners so far is the seed, so that faces made one after another show different
    // spots of the grain.
    const Cut cut(colour.grain ? colour.grain : hide, size, size.y > size.x,
                  mesh_.positions.size());
    std::vector<std::uint32_t> made;
    for (const Vec3 at : corners)
        made.push_back(corner(at, normal, cut.at(flat(at) - least),
                              {.colour = colour, .bone = bone, .next = bone}));
    for (std::size_t i = 2; i < made.size(); ++i)
        list.insert(list.end(), {made[0], made[i - 1], made[i]});
}

// The given corners are the front; the thickness goes backwards from them.
void Sculpture::board(const std::vector<Vec3>& corners, float thick) {
    const Vec3 out =
        glm::normalize(glm::cross(corners[1] - corners[0], corners.back() - corners[0]));
    std::vector<Vec3> back;
    // Put in from the front of the list, which reverses their order and makes the back look the
    // other way.
    for (const Vec3 corner : corners) back.insert(back.begin(), corner - out * thick);
    face(corners);
    face(back);
    for (std::size_t i = 0; i < corners.size(); ++i) {
        // The remainder closes the outline: of four corners, the last edge goes from 3 back to 0.
        const Vec3 a = corners[i], b = corners[(i + 1) % corners.size()];
        face({b, a, a - out * thick, b - out * thick});
    }
}

// `top` narrows the upper end in x and z: from 0 to 2 with a top of 0.5 it reaches from 0.5 to
// 1.5. It must stay above zero, as the upper face needs an area to have a normal; ridge serves for
// a sharp edge.
void Sculpture::box(Vec3 least, Vec3 most, Vec2 top) {
    const Vec3 middle = (least + most) * 0.5f, half = (most - least) * 0.5f;
    const auto at = [&](float x, float y, float z) {
        const Vec2 wide = y > 0 ? top : Vec2(1);
        return middle + half * Vec3(x * wide.x, y, z * wide.y);
    };
    face({at(-1, -1, 1), at(1, -1, 1), at(1, 1, 1), at(-1, 1, 1)});
    face({at(1, -1, -1), at(-1, -1, -1), at(-1, 1, -1), at(1, 1, -1)});
    face({at(1, -1, 1), at(1, -1, -1), at(1, 1, -1), at(1, 1, 1)});
    face({at(-1, -1, -1), at(-1, -1, 1), at(-1, 1, 1), at(-1, 1, -1)});
    face({at(-1, 1, 1), at(1, 1, 1), at(1, 1, -1), at(-1, 1, -1)});
    face({at(-1, -1, -1), at(1, -1, -1), at(1, -1, 1), at(-1, -1, 1)});
}

// A roof whose ridge runs along x, halfway between the z bounds: two slopes, two gables and a
// floor.
void Sculpture::ridge(Vec3 least, Vec3 most) {
    const float middle = (least.z + most.z) * 0.5f;
    const Vec3 a{least.x, least.y, most.z}, b{most.x, least.y, most.z};
    const Vec3 c{most.x, least.y, least.z}, d{least.x, least.y, least.z};
    const Vec3 left{least.x, most.y, middle}, right{most.x, most.y, middle};
    face({a, b, right, left});
    face({c, d, left, right});
    face({b, c, right});
    face({d, a, left});
    face({d, c, b, a});
}

Sculpture::Tube Sculpture::tube(const std::vector<Ring>& rings, int sides) {
    return grow(rings, sides, {});
}

// Cuts a rectangle out of a tube and grows another from its edge. The current surface must be that
// of the tube, as only its list is searched, and facet must not have run in between, as it numbers
// the corners anew. The hole may not reach past the last column, since `at` does not go around.
void Sculpture::branch(const Tube& from, const Hole& hole, const std::vector<Ring>& rings) {
    const auto at = [&](int up, int aside) {
        return from.first +
               static_cast<std::uint32_t>((hole.ring + up) * from.columns + hole.side + aside);
    };
    std::vector<std::uint32_t> edge;
    std::set<std::uint32_t> whole;
    // Once around the hole without naming a corner twice: 2 wide and 1 high gives 6 corners, and
    // so a branch of 6 sides.
    for (int i = 0; i < hole.wide; ++i) edge.push_back(at(0, i));
    for (int i = 0; i < hole.high; ++i) edge.push_back(at(i, hole.wide));
    for (int i = hole.wide; i > 0; --i) edge.push_back(at(hole.high, i));
    for (int i = hole.high; i > 0; --i) edge.push_back(at(i, 0));
    for (int i = 0; i <= hole.high; ++i)
        for (int k = 0; k <= hole.wide; ++k) whole.insert(at(i, k));
    auto& list = indices();
    std::vector<std::uint32_t> left;
    // Drops just the triangles that have all three corners in the rectangle; those which only
    // touch its edge stay.
    for (std::size_t i = 0; i + 2 < list.size(); i += 3)
        if (!(whole.contains(list[i]) && whole.contains(list[i + 1]) &&
              whole.contains(list[i + 2])))
            left.insert(left.end(), {list[i], list[i + 1], list[i + 2]});
    list = std::move(left);
    const int sides = static_cast<int>(edge.size());
    grow(rings, sides, std::move(edge));
}

// Lays a ring of corners around each point of the way and ties it to the one before. With a root,
// the first ring lies on those existing corners instead of on its own outline, and the start stays
// open.
Sculpture::Tube Sculpture::grow(const std::vector<Ring>& rings, int sides,
                                std::vector<std::uint32_t> root) {
    auto& list = indices();
    std::uint32_t first = 0;
    Vec3 along = glm::normalize(rings.back().at - rings.front().at), depth;
    Vec2 size(0);  // half around, so that both sides are alike and no seam is seen
    for (std::size_t i = 0; i < rings.size(); ++i) {
        // For a round ring of half width r this is half its circumference; the widest ring
        // decides.
        size.x = std::max(size.x, TURN / 4 * (rings[i].half.x + rings[i].half.y));
        if (i > 0) size.y += length_between(rings[i - 1], rings[i]);
    }
    const Grain* grain = rings.front().colour.grain;
    // What goes once around begins and ends behind, with corners for each end.
    const bool around = grain && grain->around && root.empty();
    // One more column than sides when the picture goes all around: the same spot needs its left
    // and its right end.
    const int columns = around ? sides + 1 : sides;
    const auto count = static_cast<std::uint32_t>(columns);
    const Cut cut(grain ? grain : hide, size, true, mesh_.positions.size());
    // Starts at the full length and falls to 0 at the last ring, as the picture's y runs
    // downwards.
    float down = size.y;
    for (std::size_t i = 0; i < rings.size(); ++i) {
        const Ring& ring = rings[i];
        // From the ring before to the ring after, so that a bend is shared between its two sides;
        // at the ends one of them is the ring itself.
        const Vec3 way = rings[std::min(i + 1, rings.size() - 1)].at - rings[i > 0 ? i - 1 : 0].at;
        // Between two colours it stands still, and where it turns back, the inside begins.
        if (way != Vec3(0)) along = glm::normalize(way) * (glm::dot(way, along) < 0 ? -1.0f : 1.0f);
        // It turns with the way, but not around it.
        const Vec3 last = i > 0 ? depth : std::abs(along.x) > 0.8f ? Vec3(0, 1, 0) : Vec3(1, 0, 0);
        // Takes the last depth and removes what points along the way, so that the corners of
        // neighbouring rings stay in line.
        depth = glm::normalize(last - along * glm::dot(last, along));
        const Vec3 width = glm::cross(depth, along);
        const auto start = static_cast<std::uint32_t>(mesh_.positions.size());
        if (i == 0) first = start;
        if (i > 0) down -= length_between(rings[i - 1], ring);
        const int half = sides / 2;  // there it turns back
        // Corners sit half a step off, so four sides have theirs at 45, 135, 225 and 315 degrees,
        // with flat sides to the front.
        const auto out = [&](int side) {
            const float turn =
                TURN * ((static_cast<float>(side) + 0.5f) / static_cast<float>(sides) +
                        (around ? 0.5f : 0));
            return depth * (std::cos(turn) * ring.half.x) + width * (std::sin(turn) * ring.half.y);
        };
        const bool rooted = i == 0 && !root.empty();
        if (rooted) {  // as little twisted as can be
            // Tells how well the root fits when shifted by so many corners: larger is better. The
            // directions around a ring add up to zero, so it does not matter where the root lies,
            // only how its corners lie to each other.
            const auto lies = [&](int shift) {
                float sum = 0;
                for (int k = 0; k < sides; ++k)
                    sum += glm::dot(
                        out(k),
                        mesh_.positions[root[static_cast<std::size_t>((k + shift) % sides)]]);
                return sum;
            };
            int best = 0;
            for (int shift = 1; shift < sides; ++shift)
                if (lies(shift) > lies(best)) best = shift;
            // From here on root[k] belongs to column k. It is only shifted, never reversed, so the
            // root must run the same way round as the columns.
            std::ranges::rotate(root, root.begin() + best);
        }
        for (int k = 0; k < columns; ++k) {
            // With 8 sides this goes 0, 0.25, 0.5, 0.75, 1 and back down to 0.25, which mirrors
            // the picture. Once around, it simply falls from 1 to 0.
            const float aside =
                around     ? 1 - static_cast<float>(k) / static_cast<float>(sides)
                : k < half ? static_cast<float>(k) / static_cast<float>(half)
                           : static_cast<float>(sides - k) / static_cast<float>(sides - half);
            const std::uint32_t made =
                corner(ring.at + out(k), Vec3(0), cut.at({aside * size.x, down}), ring);
            // Reached only with the extra column, whose corner lies on the first one of this ring.
            if (k == sides) joined_.push_back({start, made});
            if (!rooted) continue;
            const std::uint32_t old = root[static_cast<std::size_t>(k)];
            // A corner of its own on the same spot and bones: the branch can have another colour
            // and picture, yet no gap opens when the figure moves.
            mesh_.positions[made] = mesh_.positions[old];
            mesh_.joints[made] = mesh_.joints[old];
            mesh_.weights[made] = mesh_.weights[old];
            joined_.push_back({old, made});
        }
        if (i == 0) continue;
        for (std::uint32_t k = 0; k < static_cast<std::uint32_t>(sides); ++k) {
            // Without the extra column the last side wraps to corner 0; with it, `next` reaches
            // that column and never wraps.
            const std::uint32_t next = (k + 1) % count;
            const std::uint32_t a = start - count + k, b = start - count + next;
            list.insert(list.end(), {a, start + k, b, b, start + k, start + next});
        }
    }
    // A fan around a new middle corner. The two ends look in opposite directions, so one has its
    // triangles reversed.
    const auto close = [&](const Ring& ring, std::uint32_t start, bool end) {
        const std::uint32_t middle =
            corner(ring.at, Vec3(0), cut.at({size.x / 2, end ? 0 : size.y}), ring);
        for (std::uint32_t k = 0; k < static_cast<std::uint32_t>(sides); ++k) {
            const std::uint32_t a = start + k, b = start + (k + 1) % count;
            list.insert(list.end(), {middle, end ? b : a, end ? a : b});
        }
    };
    // Must be taken before anything is closed, because each closing adds a corner after the last
    // ring.
    const auto last = static_cast<std::uint32_t>(mesh_.positions.size()) - count;
    if (root.empty()) close(rings.front(), first, false);
    close(rings.back(), last, true);
    return {first, columns};
}

// `thick` and `thin` are half widths, at the start and at the end.
void Sculpture::rod(Vec3 from, Vec3 to, float thick, float thin, int sides) {
    const Ring start{from, Vec2(thick), colour, bone, bone};
    tube({start, {to, Vec2(thin), colour, bone, bone}}, sides);
}

void Sculpture::lump(Vec3 centre, Vec3 half, float rugged, std::uint32_t seed, int sides) {
    const auto from = static_cast<std::uint32_t>(mesh_.positions.size());
    const int rows = sides / 2;
    std::vector<Ring> rings;
    for (int i = 0; i <= rows; ++i) {
        const float turn = TURN / 2 * static_cast<float>(i) / static_cast<float>(rows);
        // The ends keep 0.12 of the width, so that the first and last rings do not shrink to a
        // point.
        rings.push_back({centre - Vec3(0, std::cos(turn) * half.y, 0),
                         Vec2(half.x, half.z) * std::max(std::sin(turn), 0.12f), colour, bone,
                         bone});
    }
    tube(rings, sides);
    const Vec3 middle = place * centre;
    // Corners are counted from the start of the lump, so a seed gives the same roughness wherever
    // it is made. With `rugged` 0.12 a chance of 0 pulls a corner in to 0.88 of its distance, and
    // 1 pushes it out to 1.12.
    for (std::uint32_t i = from; i < mesh_.positions.size(); ++i)
        mesh_.positions[i] = middle + (mesh_.positions[i] - middle) *
                                          (1 + rugged * (chance(i - from, seed) - 0.5f) * 2);
}

// Four corners, widest in the middle, where the two colours are mixed half and half. The tiny x
// keeps `aside` from being zero when the leaf stands upright.
void Sculpture::leaf(Vec3 foot, Vec3 middle, Vec3 tip, float wide, const Stuff& end) {
    const Vec3 way = tip - foot,
               aside = glm::normalize(Vec3(-way.z, 0, way.x) + Vec3(1e-5f, 0, 0)) * (wide / 2);
    auto& list = indices();
    const auto first = static_cast<std::uint32_t>(mesh_.positions.size());
    for (const auto& [at, share] :
         {std::pair{foot, 0.0f}, {middle - aside, 0.5f}, {middle + aside, 0.5f}, {tip, 1.0f}})
        corner(at, {0, 1, 0}, grains::PLAIN.part.centre(),
               {.colour = colour.mixed(end, share), .bone = bone, .next = bone});
    // Two triangles, each listed again in reverse, so that the leaf is seen from both sides.
    for (const std::uint32_t i : {0, 1, 2, 1, 3, 2, 0, 2, 1, 1, 2, 3}) list.push_back(first + i);
}

// A single triangle, widest at the foot and seen from both sides; the colour runs from the current
// one to `end`.
void Sculpture::blade(Vec3 foot, Vec3 tip, float wide, const Stuff& end) {
    const Vec3 way = tip - foot,
               aside = glm::normalize(Vec3(-way.z, 0, way.x) + Vec3(1e-5f, 0, 0)) * (wide / 2);
    auto& list = indices();
    const auto first = static_cast<std::uint32_t>(mesh_.positions.size());
    for (const auto& [at, stuff] :
         {std::pair{foot - aside, colour}, {foot + aside, colour}, {tip, end}})
        corner(at, {0, 1, 0}, grains::PLAIN.part.centre(),
               {.colour = stuff, .bone = bone, .next = bone});
    for (const std::uint32_t i : {0, 1, 2, 0, 2, 1}) list.push_back(first + i);
}

// A star of 15 corners around the heart: each third one is drawn in to 0.55 and darkened, which
// leaves five petals. It is seen from one side, upwards if `aside` is +x and `ahead` +z.
void Sculpture::blossom(Vec3 heart, Vec3 aside, Vec3 ahead, const Stuff& petals) {
    constexpr std::uint32_t CORNERS = 15;
    auto& list = indices();
    const auto first = static_cast<std::uint32_t>(mesh_.positions.size());
    const auto add = [&](Vec3 at, const Stuff& stuff) {
        corner(at, {0, 1, 0}, grains::PLAIN.part.centre(),
               {.colour = stuff, .bone = bone, .next = bone});
    };
    add(heart, colour);
    for (std::uint32_t i = 0; i < CORNERS; ++i) {
        const bool between = i % 3 == 0;  // two petals
        const float turn = TURN * static_cast<float>(i) / CORNERS, out = between ? 0.55f : 1;
        add(heart + (aside * std::cos(turn) + ahead * std::sin(turn)) * out,
            between ? petals.darkened(0.15f) : petals);
        // Names corners that are partly still to come; the remainder leads the last one back to
        // the first of the rim.
        list.insert(list.end(), {first, first + 1 + (i + 1) % CORNERS, first + 1 + i});
    }
}

// Gives each triangle three corners of its own, so that no normal or colour is shared across an
// edge. Numbers of corners from before, such as those in a Tube, no longer hold.
void Sculpture::facet() {
    fill_normals(mesh_);
    MeshData flat;
    for (const auto& old : mesh_.surfaces) {
        auto& made = flat.surfaces.emplace_back(MeshData::Surface{.name = old.name});
        for (std::size_t i = 0; i + 2 < old.indices.size(); i += 3) {
            const std::uint32_t* corners = &old.indices[i];
            const Vec3 a = mesh_.positions[corners[0]];
            const Vec3 normal =
                glm::cross(mesh_.positions[corners[1]] - a, mesh_.positions[corners[2]] - a);
            // Triangles without area have no direction; normalising would divide by zero.
            if (glm::length(normal) < 1e-12f) continue;
            for (int k = 0; k < 3; ++k) {
                const std::uint32_t c = corners[k];
                made.indices.push_back(static_cast<std::uint32_t>(flat.positions.size()));
                flat.positions.push_back(mesh_.positions[c]);
                flat.normals.push_back(glm::normalize(normal));
                flat.coordinates.push_back(mesh_.coordinates[c]);
                // The first corner colours the whole triangle, so that it looks evenly flat.
                flat.colours.push_back(mesh_.colours[corners[0]]);
                flat.joints.push_back(mesh_.joints[c]);
                flat.weights.push_back(mesh_.weights[c]);
            }
        }
    }
    mesh_ = std::move(flat);
}

MeshData Sculpture::finish(bool tied) {
    fill_normals(mesh_);
    // Corners on the same spot get one common normal, so that no seam shows in the light. This has
    // to come before the shading, which reads the normals.
    for (const auto& [a, b] : joined_)
        mesh_.normals[a] = mesh_.normals[b] = glm::normalize(mesh_.normals[a] + mesh_.normals[b]);
    joined_.clear();
    for (std::size_t i = 0; i < mesh_.colours.size(); ++i) {
        // What looks up keeps its colour, a wall gets 0.88 and an underside 0.76; blue drops less,
        // to 0.83 there, so that shade turns cooler.
        const float lit = 0.88f + 0.12f * mesh_.normals[i].y;
        const Colour tone = Colour::of(mesh_.colours[i]);
        mesh_.colours[i] = (tone * Colour{lit, lit, lit + (1 - lit) * 0.3f, 1}).pixel();
    }
    // Without any grain there is no picture to place, so the coordinates are left out.
    if (!grained_) mesh_.coordinates.clear();
    if (!tied) {
        mesh_.joints.clear();
        mesh_.weights.clear();
    }
    return std::exchange(mesh_, {});
}

}  // namespace kv::sample
