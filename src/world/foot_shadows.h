#pragma once

#include "engine/base/node.h"
#include "engine/base/space.h"

namespace kv {

struct Actor;
class BatchNode;
class Entities;
class Gfx;

// Of what lies flat on the ground around these feet, reaching this far to all sides. `gfx` may be
// null.
Mat3 lying_at(const Gfx* gfx, Vec3 feet, float half);

// The dark spot below everybody, with which they stand on the ground instead of above it: also
// where nothing else casts a shadow.
class FootShadows : public Node {
public:
    explicit FootShadows(Entities& entities);

    void ready() override;

private:
    void place();
    void add(const Actor& actor);

    Entities& entities_;
    BatchNode& spots_;
};

}  // namespace kv
