/*
 * One gate stands for everybody. Its state is kept in the world, so a player who enters later is
 * told how it stands now. Pressing it turns the state over and tells all, but the sound goes to
 * the presser alone.
 */
#include "net/sound_messages.h"
#include "realm/world.h"

namespace kv::realm {

// Opens and closes for all when somebody presses it.
void add_gate(Scene& scene) {
    constexpr std::int32_t NORTH_GATE = 17'250'001, OBJ = 800'000;
    scene.on_entry([](World& world, Actor& player) {
        player.say(DoorSpawn{NORTH_GATE, OBJ});
        player.say(DoorInfo{.obj_id = OBJ, .door = NORTH_GATE, .closed = !world.gate_open});
    });
    scene.on<ActionRequest>([](World& world, Actor& player, const ActionRequest& action) {
        if (action.obj_id != OBJ) return;
        const bool open = world.gate_open = !world.gate_open;
        world.tell_all(DoorState{.obj_id = OBJ, .closed = !open, .door = NORTH_GATE});
        player.say(PlaySound{.file = open ? "door.open" : "door.close"});
    });
}

}  // namespace kv::realm
