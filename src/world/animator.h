#pragma once

#include <array>

#include "engine/base/space.h"
#include "world/actor.h"

namespace kv {

class Camera;

// Moves the limbs of everybody: less often the farther he is, the less of him is seen, and the more
// there are. Who is turned to stone stands still.
class Animator {
public:
    // Once in a frame. `load`: 0 to 2, how heavy the fight is; `crowded`: very many are there.
    void begin(const Camera& camera, int load, bool crowded);
    bool view_turned() const { return turned_; }  // since the last frames, so others come into view

    void step(Actor& actor, double dt);

private:
    int interval(Actor& actor) const;  // frames until the next step

    Vec3 eye_{0}, forward_{0};
    std::array<Plane, 6> planes_;
    int load_ = 0;
    bool crowded_ = false;
    bool turned_ = false;
};

}  // namespace kv
