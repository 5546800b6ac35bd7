#pragma once

#include "engine/base/node.h"

namespace kv {

struct Actor;
class BatchNode;
class Entities;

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
