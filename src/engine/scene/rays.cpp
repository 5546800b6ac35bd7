/*
 * Finds what a ray meets by walking two levels of bounding trees: one in the world with a box for
 * a collider, and within that collider one with a box for a part. Colliders that changed put
 * themselves on a list, which the next query settles before it walks. For a part whose box is met,
 * the ray is carried into the part's space as a Cast and handed to cast(). Fractions of the way
 * are the same in those spaces, so hits from different parts can be compared and sorted.
 */
#include "engine/scene/rays.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <BulletCollision/NarrowPhaseCollision/btSubSimplexConvexCast.h>
#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>

#include <algorithm>
#include <cmath>
#include <deque>

#include "engine/scene/world3d.h"

namespace kv {
namespace {

btVector3 to_bullet(Vec3 v) { return {v.x, v.y, v.z}; }
Vec3 from_bullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }

// The nearest hits that have room.
struct Hits {
    std::span<RayHit> out;
    int count = 0;

    bool full() const { return count == static_cast<int>(out.size()); }
    float farthest() const { return full() ? out.back().fraction : 1; }  // that still counts
    // Sorts a hit in from the back. With room for two, and 0.3 and 0.7 kept, one at 0.5 stays
    // behind 0.3 and overwrites 0.7; one at 0.7 or beyond is dropped.
    void add(const RayHit& hit) {
        if (full() && hit.fraction >= farthest()) return;
        if (!full()) ++count;
        int at = count - 1;
        for (; at > 0 && out[at - 1].fraction > hit.fraction; --at) out[at] = out[at - 1];
        out[at] = hit;
    }
};

// --- boxes ---

using Stack = btAlignedObjectArray<const btDbvtNode*>;  // kept to spare allocations

btDbvtVolume volume_of(const Box3& box) {
    constexpr float MARGIN = 0.01f;  // flat things have boxes without a side
    return btDbvtVolume::FromMM(to_bullet(box.least - MARGIN), to_bullet(box.most + MARGIN));
}

// Calls `fn` with the data of each box that the way meets.
template <class Fn>
void each_on_way(const btDbvt& boxes, Vec3 from, Vec3 to, Stack& stack, Fn fn) {
    struct Visitor : btDbvt::ICollide {
        Fn& fn;

        using ICollide::Process;
        explicit Visitor(Fn& f) : fn(f) {}
        void Process(const btDbvtNode* node) override { fn(node->data); }
    } visitor(fn);
    // The walk wants a unit direction with the length as its limit, so the two ends must differ.
    // From the origin to (0, 0, -4) the way is (0, 0, -1) and the signs are 0, 0, 1.
    const float length = glm::distance(from, to);
    const Vec3 way = (to - from) / length;
    btVector3 inverse;
    unsigned signs[3];
    for (int i = 0; i < 3; ++i) {
        // A large number stands in for infinity, which would give NaN when multiplied by a
        // distance of zero.
        inverse[i] = way[i] == 0 ? BT_LARGE_FLOAT : 1 / way[i];
        signs[i] = inverse[i] < 0;
    }
    const btVector3 nothing(0, 0, 0);
    boxes.rayTestInternal(boxes.m_root, to_bullet(from), to_bullet(to), inverse, signs, length,
                          nothing, nothing, stack, visitor);
}

}  // namespace

// Around the parts of a collider, in its own space: whatever stands in a field of the map comes
// into the world's tree as one box.
struct Collider::Boxes {
    struct Part {
        int number;
        Transform3 to_part;  // from the collider's space
    };
    // The tree holds pointers to these, and a deque leaves its elements where they are when it
    // grows at the end.
    std::deque<Part> parts;
    btDbvt tree;  // of them
    Box3 whole;
    btDbvtNode* place = nullptr;  // in the world's tree, while it is there
    Transform3 from_world;
};

struct RaySpace::Tree {
    btDbvt colliders;
    // The inner walk runs inside the outer one's callback, so they can't share a stack.
    Stack stack, inner_stack;
};

class Collider::Cast {
public:
    // `to_part` leads there from the world.
    Cast(Collider& owner, int part, const Transform3& to_part, Vec3 from, Vec3 to,
         const RayFilter& filter, Hits& hits)
        : from(to_bullet(to_part * from)),
          to(to_bullet(to_part * to)),
          skip_back_faces(filter.skip_back_faces),
          owner_(owner),
          part_(part),
          to_part_(to_part),
          start_(from),
          way_(to - from),
          hits_(hits) {}

    // In the space of the part; `start_` and `way_` are the same ray in the world.
    const btVector3 from, to;
    const bool skip_back_faces;

    float farthest() const { return hits_.farthest(); }
    void hit(const btVector3& normal, float fraction) {
        // Normals go back by the transpose of the way in, which keeps them right on stretched
        // parts. If a part is stretched twofold along x, `to_part_` halves x, and (1, 1, 0)
        // becomes (0.5, 1, 0) before normalizing.
        const Vec3 out = glm::normalize(glm::transpose(to_part_.basis) * from_bullet(normal));
        hits_.add({.point = start_ + way_ * fraction,
                   .normal = glm::dot(out, way_) > 0 ? -out : out,
                   .fraction = fraction,
                   .owner = owner_,
                   .part = part_,
                   .source = owner_.source(part_),
                   .user = owner_.user});
    }

private:
    Collider& owner_;
    const int part_;
    const Transform3 to_part_;
    const Vec3 start_, way_;
    Hits& hits_;
};

// --- the space ---

RaySpace::RaySpace() : tree_(std::make_unique<Tree>()) {}
RaySpace::~RaySpace() = default;

std::optional<RayHit> RaySpace::nearest(Vec3 from, Vec3 to, const RayFilter& filter) {
    RayHit hit;
    if (all(from, to, {&hit, 1}, filter) == 0) return {};
    return hit;
}

int RaySpace::all(Vec3 from, Vec3 to, std::span<RayHit> out, const RayFilter& filter) {
    for (Collider* collider : changed_)
        if (collider) collider->settle();
    changed_.clear();
    // Written as a negation so that a NaN distance is turned away too. each_on_way() divides by
    // the length and Hits reads the last slot of `out`, so neither may be nothing.
    if (out.empty() || !(glm::distance(from, to) > 0)) return 0;

    Hits hits{out};
    const auto is_excluded = [&](const Collider& collider) {
        return std::ranges::any_of(filter.excluded, [&](const Ref<Node3D>& node) {
            return node.id() == collider.id() || (node && collider.is_below(*node));
        });
    };
    each_on_way(tree_->colliders, from, to, tree_->stack, [&](void* found) {
        auto& collider = *static_cast<Collider*>(found);
        if (!(collider.layers & filter.layers) || is_excluded(collider)) return;
        const Collider::Boxes& boxes = *collider.boxes_;
        each_on_way(boxes.tree, boxes.from_world * from, boxes.from_world * to, tree_->inner_stack,
                    [&](void* data) {
                        const auto& part = *static_cast<const Collider::Boxes::Part*>(data);
                        Collider::Cast ray(collider, part.number, part.to_part * boxes.from_world,
                                           from, to, filter, hits);
                        collider.cast(part.number, ray);
                    });
    });
    return hits.count;
}

// --- what stands in it ---

Collider::Collider(std::uint32_t layer)
    : Node3D(0), layers(layer), boxes_(std::make_unique<Boxes>()) {}
Collider::~Collider() = default;

// `place` leads from the part to the collider. The part's number is the count of those before it,
// so a subclass with its own list must add to both in step.
void Collider::add_part(const Transform3& place, const Box3& box) {
    const Box3 outer = box.transformed(place);
    boxes_->whole = boxes_->whole.united(outer);
    boxes_->parts.push_back({static_cast<int>(boxes_->parts.size()), place.inverse()});
    boxes_->tree.insert(volume_of(outer), &boxes_->parts.back());
    on_changed();
}

void Collider::enter() {
    auto* world = ancestor<World3D>();
    if (!world) return;
    space_ = &world->rays();
    on_changed();
}

// The slot is emptied, not erased, as others remember their index: when the second of three
// leaves, the third is still at 2. `space_` goes last because the earlier steps use it.
void Collider::exit() {
    if (!space_) return;
    take_out();
    if (queued_at_ >= 0) space_->changed_[queued_at_] = nullptr;
    queued_at_ = -1;
    space_ = nullptr;
}

void Collider::on_changed() {
    if (!space_ || queued_at_ >= 0) return;
    queued_at_ = static_cast<int>(space_->changed_.size());
    space_->changed_.push_back(this);
}

void Collider::set_solid(bool on) {
    solid_ = on;
    on_changed();
}

void Collider::take_out() {
    if (boxes_->place) space_->tree_->colliders.remove(boxes_->place);
    boxes_->place = nullptr;
}

// The index is reset even when there is nothing to place, since all() empties the list afterwards
// and a later change must queue afresh.
void Collider::settle() {
    queued_at_ = -1;
    if (!solid_ || boxes_->parts.empty()) return take_out();
    boxes_->from_world = world_place().inverse();
    btDbvt& colliders = space_->tree_->colliders;
    auto volume = volume_of(boxes_->whole.transformed(world_place()));
    if (boxes_->place)
        colliders.update(boxes_->place, volume);
    else
        boxes_->place = colliders.insert(volume, this);
}

// --- triangles ---

struct Triangles::Search {
    // Points into the corner and index vectors without copying them, and `shape` points here, so
    // this member must be built first and the vectors must neither move nor grow.
    btTriangleIndexVertexArray arrays;
    // Its search changes nothing, though the library does not say so.
    mutable btBvhTriangleMeshShape shape;

    Search(std::vector<Vec3>& corners, std::vector<std::uint32_t>& indices)
        : arrays(static_cast<int>(indices.size() / 3), reinterpret_cast<int*>(indices.data()),
                 3 * sizeof(int), static_cast<int>(corners.size()), &corners[0].x, sizeof(Vec3)),
          shape(&arrays, true) {}
};

Triangles::~Triangles() = default;

std::shared_ptr<const Triangles> Triangles::make(std::vector<Vec3> corners,
                                                 std::vector<std::uint32_t> indices) {
    indices.resize(indices.size() / 3 * 3);
    const auto exists = [&](std::uint32_t index) { return index < corners.size(); };
    if (indices.empty() || !std::ranges::all_of(indices, exists)) return nullptr;
    const std::shared_ptr<Triangles> made(new Triangles);
    made->corners_ = std::move(corners);
    made->indices_ = std::move(indices);
    for (const Vec3 corner : made->corners_) made->box_.add(corner);
    made->search_ = std::make_unique<Search>(made->corners_, made->indices_);
    return made;
}

void Solid::add(TrianglesPtr triangles, std::string source, const Transform3& place) {
    // Read before the pointer is moved from. The part is listed before add_part() numbers it, and
    // cast() and source() look it up by that number.
    const Box3 box = triangles->box_;
    parts_.push_back({std::move(triangles), std::move(source)});
    add_part(place, box);
}

void Solid::cast(int part, Cast& ray) const {
    struct Faces : btTriangleRaycastCallback {
        Cast& ray;

        explicit Faces(Cast& r)
            : btTriangleRaycastCallback(r.from, r.to,
                                        r.skip_back_faces ? kF_FilterBackfaces : kF_None),
              ray(r) {
            m_hitFraction = r.farthest();
        }
        btScalar reportHit(const btVector3& normal, btScalar fraction, int, int) override {
            ray.hit(normal, fraction);
            // The answer is the new limit: 1 while there is room, so that farther triangles are
            // reported too, then the fraction of the last hit kept.
            return ray.farthest();
        }
    } faces(ray);
    parts_[part].triangles->search_->shape.performRaycast(&faces, ray.from, ray.to);
}

// --- heights ---

HeightMap::HeightMap(Heights heights, int cells, float cell, std::string source)
    : Collider(RayFilter::SOLIDS),
      heights_(std::move(heights)),
      cells_(cells),
      cell_(cell),
      source_(std::move(source)) {
    const auto [least, most] = std::ranges::minmax(*heights_);
    const float edge = static_cast<float>(cells) * cell;
    add_part({}, {{0, least, 0}, {edge, most, edge}});
}

HeightMap::Cell HeightMap::cell_at(Vec2 place) const {
    // The far edge counts to the last cell. With 4 cells, (4, 1.5) gives the cell (3, 1) and `at`
    // (1, 0.5); a row has 5 corners, so the first is number 8.
    const Vec2 first = glm::clamp(glm::floor(place), Vec2(0), Vec2(static_cast<float>(cells_ - 1)));
    const int row = cells_ + 1,
              corner = static_cast<int>(first.y) * row + static_cast<int>(first.x);
    const float* heights = heights_->data() + corner;
    return {place - first, heights[0], heights[1], heights[row], heights[row + 1]};
}

Vec2 HeightMap::Cell::slope() const {
    // The rise over one cell along x and z, on this side of the diagonal. With first 0, x 1, z 2
    // and opposite 4, the place (0.75, 0.25) has the slope (1, 3) and the height 1.5.
    return at.x > at.y ? Vec2(x - first, opposite - x) : Vec2(opposite - z, z - first);
}
float HeightMap::Cell::height() const { return first + glm::dot(slope(), at); }

// Between two lines of the grid, diagonals included, the ground is flat under the ray: it is hit
// where the ray's height above it changes its sign.
void HeightMap::cast(int, Cast& ray) const {
    const Vec3 from = from_bullet(ray.from), way = from_bullet(ray.to) - from;
    const Vec2 start = Vec2(from.x, from.z) / cell_, across = Vec2(way.x, way.z) / cell_;
    float now = 0, end = std::min(1.0f, ray.farthest());
    // Cuts the ray to the stretch over the grid. With 4 cells, a start at -2 and a speed of 8, it
    // enters at 0.25 and leaves at 0.75. After a miss `now` is not below `end`, and the loop
    // doesn't run.
    for (int axis = 0; axis < 2; ++axis) {
        const float size = static_cast<float>(cells_), at = start[axis], speed = across[axis];
        if (speed == 0 && (at < 0 || at > size)) return;
        if (speed == 0) continue;
        now = std::max(now, std::min(-at / speed, (size - at) / speed));
        end = std::min(end, std::max(-at / speed, (size - at) / speed));
    }

    struct Lines {
        float next, distance;
    };
    const auto lines = [now](float at, float speed) -> Lines {
        constexpr float NEVER = std::numeric_limits<float>::infinity();
        if (speed == 0) return {NEVER, NEVER};
        const float here = at + speed * now;
        // Beyond `here`, so a ray that stands on a line looks for the next one. From 0.5 at a
        // speed of 4 the first crossing is at 0.125, with 0.25 between crossings.
        const float next = speed > 0 ? std::floor(here) + 1 : std::ceil(here) - 1;
        return {now + (next - here) / speed, 1 / std::abs(speed)};
    };
    // On a diagonal x - z is a whole number, so it can be treated as a third axis.
    std::array all{lines(start.x, across.x), lines(start.y, across.y),
                   lines(start.x - start.y, across.x - across.y)};

    const auto above = [&](float t) {
        return from.y + way.y * t - cell_at(start + across * t).height();
    };
    for (float height = above(now); now < end;) {
        Lines& nearest = *std::ranges::min_element(all, {}, &Lines::next);
        const float then = std::min(nearest.next, end), next_height = above(then);
        nearest.next += nearest.distance;
        // A ray from below starts with a negative height; with back faces skipped it walks on. The
        // first crossing that counts ends the walk, so a height map gives at most one hit.
        if ((height < 0) != (next_height < 0) && !(height < 0 && ray.skip_back_faces)) {
            // Taken in the middle of the step, since its ends can lie on lines where two triangles
            // meet.
            const Vec2 slope = cell_at(start + across * ((now + then) / 2)).slope() / cell_;
            // With 1 above at 0.2 and 3 below at 0.4, the hit is at 0.2 + 0.2 * 1 / 4 = 0.25.
            // Different signs keep the divisor from being zero.
            return ray.hit({-slope.x, 1, -slope.y},
                           now + (then - now) * height / (height - next_height));
        }
        now = then;
        height = next_height;
    }
}

// --- areas ---

PickArea::PickArea(float radius, float height)
    : Collider(RayFilter::AREAS),
      shape_(std::make_unique<btCapsuleShape>(radius, std::max(height - 2 * radius, 0.0f))) {
    // Bullet counts a capsule's height between the centres of its ends, hence the two radii taken
    // off above. Radius 0.5 and height 2 give 1 there and a half height of 1 here.
    const Vec3 half(radius, std::max(height / 2, radius), radius);
    add_part({}, {-half, half});
}

PickArea::PickArea(Vec3 size)
    : Collider(RayFilter::AREAS), shape_(std::make_unique<btBoxShape>(to_bullet(size * 0.5f))) {
    add_part({}, {size * -0.5f, size * 0.5f});
}

PickArea::~PickArea() = default;

void PickArea::cast(int, Cast& ray) const {
    // A ball without radius swept along the ray makes a ray test out of a convex cast.
    btSphereShape point(0);
    btVoronoiSimplexSolver solver;
    btSubsimplexConvexCast search(&point, shape_.get(), &solver);
    btConvexCast::CastResult result;
    const auto at = [](const btVector3& v) { return btTransform(btMatrix3x3::getIdentity(), v); };
    const btTransform here = btTransform::getIdentity();
    // A normal of almost no length could not be normalized in hit(), so such a result counts as a
    // miss.
    if (search.calcTimeOfImpact(at(ray.from), at(ray.to), here, here, result) &&
        result.m_normal.length2() > 0.0001f)
        ray.hit(result.m_normal, result.m_fraction);
}

}  // namespace kv
