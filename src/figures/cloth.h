#pragma once

#include <optional>
#include <vector>

#include "engine/scene/skeleton.h"
#include "figures/cloths.h"

namespace kv {

class Value;

// The bones of a part that swings; see model_format.md.
struct ClothShape {
    bool grid = true;                       // else each strand for itself
    std::vector<std::vector<int>> strands;  // bones from the top to the hem

    // Nothing when the skeleton lacks one of them.
    static std::optional<ClothShape> from(const Value& file, const Skeleton& skeleton);
};

// Moves a cloak or a cape, whose skeleton is its parent and stands below the one of the body.
class Cloth : public SkeletonModifier {
public:
    explicit Cloth(ClothShape shape);

    void modify(Skeleton& skeleton, double dt) override;

private:
    // A part of the body that it lies on.
    struct Limb {
        int from, to;  // bones
        Vec3 back;     // its side towards the cloth, in the space of `from`
        float radius;
    };
    struct Knot {
        int bone;
        int above = -1, beside = -1, below = -1;  // knots
        float to_above = 0, to_beside = 0;        // at rest
        Vec3 still{0};                            // where it would be if nothing swung
        Vec3 at{0}, before{0}, speed{0};          // all in the world
    };

    void bind(const Skeleton& skeleton, const Skeleton& body);
    void follow(const Skeleton& skeleton, const Skeleton& body);
    void stand(const Skeleton& skeleton, const Skeleton& body);
    void hang(const Skeleton& body);
    void keep_out(Vec3& at, const Skeleton& body) const;
    void swing(const Transform3& world, float seconds, Cloths::Stopwatch& watch);
    void pull(float seconds, float way, Vec3 body_speed);
    void tighten(float scale);
    void keep_behind(const Transform3& world);
    void bend(const Transform3& world);
    void show(Skeleton& skeleton) const;

    const ClothShape shape_;
    std::vector<int> body_bones_;     // of each bone; -1: its own
    std::vector<Transform3> places_;  // of each bone, in the skeleton
    std::vector<Knot> knots_;         // those above and beside one come before it
    std::vector<Limb> limbs_;
    Vec3 up_{0, 1, 0};    // in the space of the first knot's bone
    float floor_ = -1;    // in the body's skeleton
    Vec3 last_place_{0};  // of the body in the world
    float share_ = 0;     // of the swinging in what is shown
    bool hangs_ = false;
};

}  // namespace kv
