#pragma once

#include <vector>

#include "net/world_messages.h"
#include "world/actor.h"

namespace kv {

class Entities;
class Label3D;

// Numbers that rise from whoever is hit.
class DamagePopups : public Node {
public:
    explicit DamagePopups(Entities& entities) : entities_(entities) {}

    void show(const Actor& target, const AttackHits::Hit& hit);

private:
    Label3D& free_label();

    Entities& entities_;
    std::vector<Ref<Label3D>> free_;  // hidden, to be used again
};

}  // namespace kv
