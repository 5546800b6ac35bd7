#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/space.h"

namespace kv::sample {

// Something that stands in the world, at a place counted from where players enter.
struct Prop {
    std::string mesh;
    Vec3 at;
    float yaw = 0, scale = 1;
    bool opens = false;
};

std::vector<Prop> buildings();  // and all else that people have put there
std::vector<Prop> props();      // these, and what grows and lies around them

inline constexpr Vec2 STONE_CIRCLE{58, -96};

struct Door {
    int id;
    Vec3 at;
    float width, height;  // it stands across x
};
inline constexpr Door GATE{17'250'001, {3, 0, -26}, 2.2f, 2.1f};

}  // namespace kv::sample
