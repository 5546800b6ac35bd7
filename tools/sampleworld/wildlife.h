#pragma once

#include <array>

#include "engine/base/geometry.h"

namespace kv::sample {

// A beast that the realm lets live there, and of which maps tell.
struct Wild {
    int npc;
    Vec2 at;  // from the middle of the village
    int level, health;
    int strength = 6;   // of its blow, where nothing protects from it
    bool boss = false;  // better left alone
};

// Outside the gate, over the bridge, among the old stones and along the shore.
inline constexpr std::array WILDLIFE{
    Wild{20'003, {1.5f, 12.5f}, 2, 160},
    Wild{20'001, {5, -39}, 5, 240},
    Wild{20'016, {-3, -44}, 30, 600, 160, true},
    Wild{20'000, {28, 15}, 4, 140},
    Wild{20'015, {32, 14}, 4, 150},
    Wild{20'173, {-16, -12.5f}, 9, 300, 9},
    Wild{20'003, {-62, -15}, 2, 160},
    Wild{20'003, {-65, -13}, 2, 160},
    Wild{20'003, {-64, -17}, 2, 160},
    Wild{20'011, {56, -107}, 12, 400, 10},
    Wild{20'011, {61, -109}, 12, 400, 10},
    Wild{20'011, {53, -111}, 12, 400, 10},
};

}  // namespace kv::sample
