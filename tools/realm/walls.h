#pragma once

#include <limits>
#include <vector>

#include "engine/base/schedule.h"
#include "engine/base/tree.h"
#include "engine/render/view.h"
#include "engine/scene/world3d.h"

namespace kv {
class Solid;
}

namespace kv::realm {

// The ground of the sample world and what people have built there, as clients have it. Places are
// on the ground.
class Walls {
public:
    Walls();

    // Where somebody stands who is about there.
    Vec3i floor(Vec3i near) const;
    // As far as the straight way is free; an open gate stops nobody. Perhaps only a part of it.
    Vec3i way_end(Vec3i from, Vec3i to, bool gate_open, float part = 1) const;
    // Around what stands there, corner by corner, as near as one gets without a long search.
    std::vector<Vec3i> way_around(Vec3i from, Vec3i to, bool gate_open) const;
    // Where somebody stops who comes from there on horseback: its head needs room.
    Vec3i halt_of_horse(Vec3i from, Vec3i to) const;

private:
    // In water down to that height, but never deeper than the ground.
    Vec3 footing(Vec3 near, float depth = std::numeric_limits<float>::max()) const;
    bool is_free(Vec3 from, Vec3 to, bool swims) const;
    Vec3 go(Vec3 from, Vec3 to, float part = 1) const;  // as far as the straight way is free
    Vec3 top_of(Vec3 wall, Vec3 from) const;            // where one climbs up there
    bool arrives(Vec3 from, Vec3 to) const;
    std::vector<Vec3> search(Vec3 from, Vec3 to) const;  // in small steps; the first is `from`

    Clock clock_;
    Schedule schedule_{clock_};
    Worlds worlds_;  // like the view, it outlives what is in the tree
    View view_;
    Tree tree_{clock_, schedule_};
    World3D* world_;
    Solid* gate_;
};

}  // namespace kv::realm
