#pragma once

#include <span>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/node.h"

namespace kv {

class Entities;

// How far up each of these has to go so that none covers another; the first have the choice. Who
// would have to go farther than `most` of his own height stays where he is. y points upwards.
std::vector<float> lifts(std::span<const Rect> names, float most = 2.5f);

// Names of people who stand close together give way to nearer ones.
class NameRoom : public Node {
public:
    explicit NameRoom(Entities& entities);

    void update(double dt) override;

private:
    Entities& entities_;
};

}  // namespace kv
