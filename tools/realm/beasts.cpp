/*
 * Fills the scene with attackable wildlife from a table: each animal is placed at its spot in
 * server coordinates and given a three-point walk that starts there.
 */
#include "realm/scene.h"
#include "sampleworld/wildlife.h"

namespace kv::realm {

void add_beasts(Scene& scene) {
    for (const auto& [npc, place, level, health, strength, boss] : sample::WILDLIFE) {
        const Vec3i at = scene_to_server(Vec3(place.x, 0, place.y));
        scene.people.push_back(
            {.who = {.pos = at, .level = level, .max_hp = static_cast<double>(health)},
             .npc_id = npc,
             .attackable = true,
             .walk = {at, at + Vec3i(180, -60, 0), at + Vec3i(90, 140, 0)},
             .strength = strength});
    }
}

}  // namespace kv::realm
