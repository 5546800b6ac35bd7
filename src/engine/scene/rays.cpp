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
    void add(const RayHit& hit) {
        if (full() && hit.fraction >= farthest()) return;
        if (!full()) ++count;
        int at = count - 1;
        for (; at > 0 && out[at - 1].fraction > hit.fraction; --at) out[at] = out[at - 1];
        out[at] = hit;
    }
};

}  // namespace

// --- a part among all others ---

struct Collider::Leaf {
    Collider& owner;
    int part;
    Transform3 place;  // in the owner
    Box3 box;          // in the part
    btDbvtNode* node = nullptr;
    Transform3 to_part{};  // from the world
};

struct RaySpace::Tree {
    btDbvt leaves;
    btAlignedObjectArray<const btDbvtNode*> stack;  // kept to spare allocations
};

class Collider::Cast {
public:
    Cast(const Leaf& leaf, Vec3 from, Vec3 to, const RayFilter& filter, Hits& hits)
        : from(to_bullet(leaf.to_part * from)),
          to(to_bullet(leaf.to_part * to)),
          skip_back_faces(filter.skip_back_faces),
          leaf_(leaf),
          start_(from),
          way_(to - from),
          hits_(hits) {}

    const btVector3 from, to;
    const bool skip_back_faces;

    float farthest() const { return hits_.farthest(); }
    void hit(const btVector3& normal, float fraction) {
        const Vec3 out = glm::normalize(glm::transpose(leaf_.to_part.basis) * from_bullet(normal));
        hits_.add({.point = start_ + way_ * fraction,
                   .normal = glm::dot(out, way_) > 0 ? -out : out,
                   .fraction = fraction,
                   .owner = leaf_.owner,
                   .part = leaf_.part,
                   .source = leaf_.owner.source(leaf_.part),
                   .user = leaf_.owner.user});
    }

private:
    const Leaf& leaf_;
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
    const float length = glm::distance(from, to);
    if (out.empty() || !(length > 0)) return 0;

    struct Visitor : btDbvt::ICollide {
        Vec3 from, to;
        const RayFilter& filter;
        Hits hits;

        using ICollide::Process;
        Visitor(Vec3 a, Vec3 b, const RayFilter& f, std::span<RayHit> o)
            : from(a), to(b), filter(f), hits{o} {}
        void Process(const btDbvtNode* node) override {
            const auto& leaf = *static_cast<const Collider::Leaf*>(node->data);
            const Collider& owner = leaf.owner;
            if (!(owner.layers & filter.layers)) return;
            for (const auto& excluded : filter.excluded)
                if (excluded.id() == owner.id() || (excluded && owner.is_below(*excluded))) return;
            Collider::Cast ray(leaf, from, to, filter, hits);
            owner.cast(leaf.part, ray);
        }
    } visitor(from, to, filter, out);

    const Vec3 way = (to - from) / length;
    btVector3 inverse;
    unsigned signs[3];
    for (int i = 0; i < 3; ++i) {
        inverse[i] = way[i] == 0 ? BT_LARGE_FLOAT : 1 / way[i];
        signs[i] = inverse[i] < 0;
    }
    const btVector3 nothing(0, 0, 0);
    tree_->leaves.rayTestInternal(tree_->leaves.m_root, to_bullet(from), to_bullet(to), inverse,
                                  signs, length, nothing, nothing, tree_->stack, visitor);
    return visitor.hits.count;
}

// --- what stands in it ---

Collider::Collider(std::uint32_t layer) : Node3D(0), layers(layer) {}
Collider::~Collider() = default;

void Collider::add_part(const Transform3& place, const Box3& box) {
    leaves_.push_back(
        std::make_unique<Leaf>(Leaf{*this, static_cast<int>(leaves_.size()), place, box}));
    on_changed();
}

void Collider::enter() {
    auto* world = ancestor<World3D>();
    if (!world) return;
    space_ = &world->rays();
    on_changed();
}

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
    for (const auto& leaf : leaves_) {
        if (leaf->node) space_->tree_->leaves.remove(leaf->node);
        leaf->node = nullptr;
    }
}

void Collider::settle() {
    queued_at_ = -1;
    if (!solid_) return take_out();
    btDbvt& tree = space_->tree_->leaves;
    for (const auto& leaf : leaves_) {
        constexpr float MARGIN = 0.01f;  // flat things have boxes without a side
        const Transform3 place = world_place() * leaf->place;
        leaf->to_part = place.inverse();
        const Box3 box = leaf->box.transformed(place);
        auto volume =
            btDbvtVolume::FromMM(to_bullet(box.least - MARGIN), to_bullet(box.most + MARGIN));
        if (leaf->node)
            tree.update(leaf->node, volume);
        else
            leaf->node = tree.insert(volume, leaf.get());
    }
}

// --- triangles ---

struct Triangles::Search {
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
    const Vec2 first = glm::clamp(glm::floor(place), Vec2(0), Vec2(static_cast<float>(cells_ - 1)));
    const int row = cells_ + 1,
              corner = static_cast<int>(first.y) * row + static_cast<int>(first.x);
    const float* heights = heights_->data() + corner;
    return {place - first, heights[0], heights[1], heights[row], heights[row + 1]};
}

Vec2 HeightMap::Cell::slope() const {
    return at.x > at.y ? Vec2(x - first, opposite - x) : Vec2(opposite - z, z - first);
}
float HeightMap::Cell::height() const { return first + glm::dot(slope(), at); }

// Between two lines of the grid, diagonals included, the ground is flat under the ray: it is hit
// where the ray's height above it changes its sign.
void HeightMap::cast(int, Cast& ray) const {
    const Vec3 from = from_bullet(ray.from), way = from_bullet(ray.to) - from;
    const Vec2 start = Vec2(from.x, from.z) / cell_, across = Vec2(way.x, way.z) / cell_;
    float now = 0, end = std::min(1.0f, ray.farthest());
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
        const float next = speed > 0 ? std::floor(here) + 1 : std::ceil(here) - 1;
        return {now + (next - here) / speed, 1 / std::abs(speed)};
    };
    std::array all{lines(start.x, across.x), lines(start.y, across.y),
                   lines(start.x - start.y, across.x - across.y)};

    const auto above = [&](float t) {
        return from.y + way.y * t - cell_at(start + across * t).height();
    };
    for (float height = above(now); now < end;) {
        Lines& nearest = *std::ranges::min_element(all, {}, &Lines::next);
        const float then = std::min(nearest.next, end), next_height = above(then);
        nearest.next += nearest.distance;
        if ((height < 0) != (next_height < 0) && !(height < 0 && ray.skip_back_faces)) {
            const Vec2 slope = cell_at(start + across * ((now + then) / 2)).slope() / cell_;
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
    const Vec3 half(radius, std::max(height / 2, radius), radius);
    add_part({}, {-half, half});
}

PickArea::PickArea(Vec3 size)
    : Collider(RayFilter::AREAS), shape_(std::make_unique<btBoxShape>(to_bullet(size * 0.5f))) {
    add_part({}, {size * -0.5f, size * 0.5f});
}

PickArea::~PickArea() = default;

void PickArea::cast(int, Cast& ray) const {
    btSphereShape point(0);
    btVoronoiSimplexSolver solver;
    btSubsimplexConvexCast search(&point, shape_.get(), &solver);
    btConvexCast::CastResult result;
    const auto at = [](const btVector3& v) { return btTransform(btMatrix3x3::getIdentity(), v); };
    const btTransform here = btTransform::getIdentity();
    if (search.calcTimeOfImpact(at(ray.from), at(ray.to), here, here, result) &&
        result.m_normal.length2() > 0.0001f)
        ray.hit(result.m_normal, result.m_fraction);
}

}  // namespace kv
