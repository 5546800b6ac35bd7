#include "net/sound_messages.h"
#include "realm/features.h"
#include "realm/world.h"

namespace kv::realm {

// Opens and closes for whoever presses it, and for nobody else.
void add_gate(Scene& scene) {
    constexpr std::int32_t NORTH_GATE = 17'250'001, OBJ = 800'000;
    scene.on_entry([](World&, Actor& player) {
        player.say(DoorSpawn{NORTH_GATE, OBJ});
        player.say(DoorInfo{.obj_id = OBJ, .door = NORTH_GATE, .closed = true});
    });
    scene.on<ActionRequest>([](World&, Actor& player, const ActionRequest& action) {
        if (action.obj_id != OBJ) return;
        const bool open = player.gate_open = !player.gate_open;
        player.say(DoorState{.obj_id = OBJ, .closed = !open, .door = NORTH_GATE});
        player.say(PlaySound{.file = open ? "door.open" : "door.close"});
    });
}

}  // namespace kv::realm
