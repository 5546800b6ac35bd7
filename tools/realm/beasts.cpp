#include "realm/scene.h"

namespace kv::realm {

// Outside the gate, over the bridge, among the old stones and along the shore.
void add_beasts(Scene& scene) {
    const auto add = [&](int npc_id, Vec3i at, int max_hp, int strength = 6) {
        scene.people.push_back({.who = {.pos = at, .max_hp = static_cast<double>(max_hp)},
                                .npc_id = npc_id,
                                .attackable = true,
                                .walk = {at, at + Vec3i(180, -60, 0), at + Vec3i(90, 140, 0)},
                                .strength = strength});
    };
    add(20003, {150, 1250, 0}, 160);
    add(20001, {500, -3900, 0}, 240);
    add(20016, {-300, -4400, 20}, 600, 160);  // better left alone
    add(20000, {2800, 1500, -10}, 140);
    add(20015, {3200, 1400, -20}, 150);
    add(20173, {-1600, -1250, 0}, 300, 9);
    for (const Vec3i at : {Vec3i(-6200, -1500, 0), {-6500, -1300, 0}, {-6400, -1700, 0}})
        add(20003, at, 160);
    for (const Vec3i at : {Vec3i(5600, -10700, 0), {6100, -10900, 0}, {5300, -11100, 0}})
        add(20011, at, 400, 10);
}

}  // namespace kv::realm
