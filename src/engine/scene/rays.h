#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/node3d.h"

class btConvexShape;

namespace kv {

class Collider;

struct RayHit {
    Vec3 point, normal;  // which points back along the ray
    float fraction;      // of the way
    Ref<Collider> owner;
    int part;                 // of the owner
    std::string_view source;  // of that part; good as long as the owner is there
    std::uint64_t user;       // the owner's
};

struct RayFilter {
    enum Layer : std::uint32_t { SOLIDS = 1, AREAS = 2 };  // others are free
    std::uint32_t layers = SOLIDS;
    std::span<const Ref<Node3D>> excluded;  // with everything below them
    bool skip_back_faces = false;
};

// All that rays can hit in one 3D world. Right at once after anything moved, came or went; asking
// allocates nothing. Main thread.
class RaySpace {
public:
    RaySpace();
    ~RaySpace();

    std::optional<RayHit> nearest(Vec3 from, Vec3 to, const RayFilter& filter = {});
    // As many as there is room for, the nearest first. Answers how many.
    int all(Vec3 from, Vec3 to, std::span<RayHit> out, const RayFilter& filter = {});

private:
    friend class Collider;
    struct Tree;

    const std::unique_ptr<Tree> tree_;
    std::vector<Collider*> changed_;  // null: has left since
};

// Something that rays hit while it stands in a 3D world, visible or not.
class Collider : public Node3D {
public:
    ~Collider() override;

    std::uint32_t layers;
    std::uint64_t user = 0;  // whatever its maker wants to find in a hit

    // Off: rays pass, as through an open door.
    void set_solid(bool on);
    bool solid() const { return solid_; }

    void enter() final;
    void exit() final;

protected:
    class Cast;  // a ray in the space of one part

    explicit Collider(std::uint32_t layer);
    void add_part(const Transform3& place, const Box3& box);
    void on_changed() final;

private:
    friend class RaySpace;
    struct Boxes;

    virtual void cast(int part, Cast& ray) const = 0;
    virtual std::string_view source(int) const { return {}; }
    void settle();
    void take_out();

    const std::unique_ptr<Boxes> boxes_;
    RaySpace* space_ = nullptr;
    int queued_at_ = -1;
    bool solid_ = true;
};

// Triangles that rays find quickly. Any thread; shared by all places where they stand.
class Triangles {
public:
    // Null when there are none, or an index names no corner.
    static std::shared_ptr<const Triangles> make(std::vector<Vec3> corners,
                                                 std::vector<std::uint32_t> indices);
    ~Triangles();

private:
    friend class Solid;
    struct Search;

    Triangles() = default;

    std::vector<Vec3> corners_;
    std::vector<std::uint32_t> indices_;
    Box3 box_;
    std::unique_ptr<Search> search_;
};
using TrianglesPtr = std::shared_ptr<const Triangles>;

// Ground, walls and the like, in any number of parts. Both faces of a triangle are hit; a part may
// be scaled and mirrored.
class Solid : public Collider {
public:
    Solid() : Collider(RayFilter::SOLIDS) {}

    void add(TrianglesPtr triangles, std::string source, const Transform3& place = {});

private:
    struct Part {
        TrianglesPtr triangles;
        std::string source;
    };

    void cast(int part, Cast& ray) const override;
    std::string_view source(int part) const override { return parts_[part].source; }

    std::vector<Part> parts_;
};

// Ground over a square grid of heights, whose cells are cut from their first corner to the opposite
// one. It needs no search tree, so that a large one is there at once.
class HeightMap : public Collider {
public:
    // Of (cells + 1)² corners, row by row along x; `cell` is an edge.
    using Heights = std::shared_ptr<const std::vector<float>>;
    HeightMap(Heights heights, int cells, float cell, std::string source);

private:
    struct Cell {
        Vec2 at;                      // in it, from 0 to 1
        float first, x, z, opposite;  // heights of its corners

        float height() const;
        Vec2 slope() const;
    };
    Cell cell_at(Vec2 place) const;  // in cells
    void cast(int part, Cast& ray) const override;
    std::string_view source(int) const override { return source_; }

    const Heights heights_;
    const int cells_;
    const float cell_;
    const std::string source_;
};

// A simple body around something that can be picked. A ray that starts inside does not hit it.
class PickArea : public Collider {
public:
    PickArea(float radius, float height);  // an upright capsule; the height is that of the whole
    explicit PickArea(Vec3 size);          // a box
    ~PickArea() override;

private:
    void cast(int part, Cast& ray) const override;

    std::unique_ptr<btConvexShape> shape_;
};

}  // namespace kv
