#include "realm/features.h"
#include "realm/world.h"

namespace kv::realm {

// Whoever asks for a town by its number is there.
void add_towns(Scene& scene) {
    scene.people.push_back({.who = {.name = "Wenna", .pos = {32'760, -27'290, 0}, .max_hp = 1200},
                            .npc_id = 30045,
                            .title = "Innkeeper",
                            .says = {"Mind the third stone of the ford. It moves."}});
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& request) {
        if (request.command == "goto 1") world.teleport(player, VILLAGE);
        if (request.command == "goto 2")
            world.teleport(player, world.ground(VILLAGE + Vec3i(32'138, -26'771, 0)));
    });
}

}  // namespace kv::realm
