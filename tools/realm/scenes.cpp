/*
 * Builds the village scene: its people and beasts, things on the ground, a gate, a rider, travel
 * between two towns and a quest list. village fills in the start and the people, then lets each
 * add_ function put its part on top. Packets written beforehand go into scene.greeting, and
 * handlers registered with scene.on answer what players do later. State that must outlast a
 * request, such as who has the gate open, lives in what those handlers capture.
 */
#include <memory>
#include <set>

#include "faces/coordinates.h"
#include "net/actor_info.h"
#include "net/ground_item_messages.h"
#include "net/quest_messages.h"
#include "net/sound_messages.h"
#include "net/world_messages.h"
#include "realm/accounts.h"
#include "realm/scene.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

// Outside the gate and along the shore.
Person beast(int npc_id, Vec3i at, int max_hp, int strength = 25) {
    // The walk is a triangle that starts where the beast stands: for one at (500, -3900) it goes
    // on to (680, -3960) and (590, -3760).
    return {.who = {.pos = at, .max_hp = static_cast<double>(max_hp)},
            .npc_id = npc_id,
            .attackable = true,
            .walk = {at, at + Vec3i(180, -60, 0), at + Vec3i(90, 140, 0)},
            .strength = strength};
}

// Whoever reaches for something on the ground has it.
void add_things(Scene& scene) {
    constexpr std::int32_t FIRST = 900'000;
    struct Thing {
        std::int32_t item, count;
        Vec3i pos;  // counts from the start
    };
    constexpr Thing THINGS[]{
        {57, 12'500, {90, -60, 0}}, {1060, 3, {140, -20, 0}}, {1, 1, {60, 120, 0}}};
    std::int32_t obj = FIRST;
    // Ids are handed out in turn, so the three things get 900000 to 900002. Their places become
    // absolute here, which is why scene.start must be set before.
    for (const auto& [item, count, pos] : THINGS)
        scene.greeting.push_back(write(
            SpawnItem{obj++, item, scene.start + pos + Vec3i(0, 0, Z_OFFSET), count > 1, count}));
    // The handler copies obj after the loop, when it is one past the last id. With FIRST it bounds
    // the range of things, and clicks on other objects are left to other handlers.
    scene.on<ActionRequest>([obj](World& world, Actor& player, const ActionRequest& action) {
        if (action.obj_id < FIRST || action.obj_id >= obj) return;
        // The taking is told before the deletion, as it names an object that clients must still
        // know.
        world.tell_all(write(ItemTaken{player.obj_id, action.obj_id}));
        world.tell_all(write(DeleteObject{action.obj_id}));
    });
}

// Opens and closes for whoever presses it, and for nobody else.
void add_gate(Scene& scene) {
    constexpr std::int32_t NORTH_GATE = 17'250'001, OBJ = 800'000;
    scene.greeting.push_back(write(DoorSpawn{NORTH_GATE, OBJ}));
    scene.greeting.push_back(write(DoorInfo{.obj_id = OBJ, .door = NORTH_GATE, .closed = true}));
    // The handler gets copied on its way into the scene, and a lambda that isn't mutable couldn't
    // change a set of its own; behind the pointer there is one set for all copies.
    const auto passing = std::make_shared<std::set<std::int32_t>>();  // players who have it open
    scene.on<ActionRequest>([passing](World&, Actor& player, const ActionRequest& action) {
        if (action.obj_id != OBJ) return;
        // erase tells the old state and resets it in one go. At the first press nothing is erased,
        // closed is false, and he is put into the set and hears door.open. At the second one entry
        // is erased, closed is true, and he hears door.close.
        const bool closed = passing->erase(player.obj_id) > 0;
        if (!closed) passing->insert(player.obj_id);
        player.send(write(DoorState{.obj_id = OBJ, .closed = closed, .door = NORTH_GATE}));
        player.send(write(PlaySound{.file = closed ? "door.close" : "door.open"}));
    });
}

// Rides over the bridge and back.
void add_rider(Scene& scene) {
    // OBJ is fixed here since the ride packet must name the rider before she is in the world.
    constexpr std::int32_t OBJ = 920'000, HORSE = 20'600;
    scene.people.push_back({.who = {.name = "Tamsin",
                                    .obj_id = OBJ,
                                    .sex = 1,
                                    .pos = {-900, 110, 0},
                                    .paperdoll = wearing({{CHEST, 62}, {LEGS, 63}, {FEET, 64}}),
                                    .max_hp = 600},
                            .walk = {{-900, 110, 0}, {-4000, 110, 0}},
                            .height = 42});
    const Packet ride = write(MountChange{OBJ, true, 1, NPC_ID_BASE + HORSE});
    scene.greeting.push_back(ride);
    // A client that sends Appearing has forgotten everybody, so it must be told of the mount
    // again.
    scene.on<Appearing>([ride](World&, Actor& player, const Appearing&) { player.send(ride); });
    // Players get a horse, too, until they would rather walk.
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& request) {
        if (request.command == "ride") world.mount(player, HORSE);
        if (request.command == "walk") world.mount(player, 0);
    });
}

// Whoever asks for a town by its number is there.
void add_towns(Scene& scene) {
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& request) {
        if (request.command == "goto 1") world.teleport(player, world.start());
        // These coordinates are absolute, unlike those of people: Wenna, at start + (32760,
        // -27290, 3100), stands at (-38578, 230981, -4), less than a thousand units from here.
        if (request.command == "goto 2") world.teleport(player, {-39'200, 231'500, -4});
    });
}

void add_quests(Scene& scene) {
    // One packet serves as greeting and as answer, so a player reads the same list however he gets
    // it.
    const Packet list = write(QuestList{{{1, 2}, {2, 1}, {4, 2}}, {0x28}});
    scene.greeting.push_back(list);
    scene.on<QuestListRequest>(
        [list](World&, Actor& player, const QuestListRequest&) { player.send(list); });
}

}  // namespace

Scene village() {
    Scene scene;
    scene.start = {-71338, 258271, -3104};
    // Places count from the start. A foe is given by name, so Brannoc and Ysolde must be spelled
    // alike in .name and .foe. Having no npc_id, they count as players, and the list of party
    // seekers in rooms.cpp looks them up by the same names.
    scene.people = {
        {.who = {.name = "Marla", .pos = {220, -180, 0}, .max_hp = 1200},
         .npc_id = 30021,
         .title = "Innkeeper",
         .says = {"Fresh bread, still warm!", "Beds for the weary, soup for the hungry."},
         .page = "<html><body>Sit down, traveller. The road can wait.</body></html>"},
        {.who = {.name = "Osric", .pos = {-180, 140, 0}, .max_hp = 2000},
         .npc_id = 30028,
         .title = "Watchman",
         .walk = {{-180, 140, 0}, {-180, -260, 0}, {240, -260, 0}},
         .says = {"All is quiet."}},
        {.who = {.name = "Bogling", .pos = {150, 1250, 0}, .max_hp = 160},
         .npc_id = 20003,
         .attackable = true,
         .walk = {{150, 1250, 0}, {-120, 1350, 0}, {60, 1050, 0}}},
        {.who = {.name = "Brannoc",
                 .pos = {-420, 380, 0},
                 .paperdoll = wearing({{HEAD, 396},
                                       {RIGHT_HAND, 120},
                                       {LEFT_HAND, 110},
                                       {GLOVES, 397},
                                       {CHEST, 398},
                                       {LEGS, 399},
                                       {FEET, 400}}),
                 .max_hp = 600},
         .says = {"Again! Keep your guard up."},
         .foe = "Ysolde"},
        {.who = {.name = "Ysolde",
                 .sex = 1,
                 .pos = {-380, 420, 0},
                 .paperdoll = wearing({{BOTH_HANDS, 177}, {CHEST, 806}, {LEGS, 63}, {FEET, 64}}),
                 .max_hp = 600},
         .foe = "Brannoc"},
        // Those whom the tables know by their numbers.
        {.who = {.pos = {-300, -760, 0}, .max_hp = 1500}, .npc_id = 30000},
        {.who = {.pos = {-560, 620, 0}, .max_hp = 1500},
         .npc_id = 30002,
         .says = {"Amber! It remembers a warmer sea."}},
        {.who = {.pos = {330, 1720, 0}, .max_hp = 1500}, .npc_id = 30003},
        {.who = {.pos = {700, -180, 0}, .max_hp = 1500}, .npc_id = 30004},
        {.who = {.pos = {-500, 1690, 0}, .max_hp = 1500}, .npc_id = 30005},
        {.who = {.pos = {580, 600, 0}, .max_hp = 1500}, .npc_id = 30007},
        {.who = {.pos = {680, 350, 0}, .max_hp = 1500},
         .npc_id = 30008,
         .walk = {{680, 350, 0},
                  {320, 320, 0},
                  {0, 760, 0},
                  {-320, 320, 0},
                  {-680, 350, 0},
                  {-320, 320, 0},
                  {0, 760, 0},
                  {320, 320, 0}}},
        {.who = {.pos = {170, -2420, 0}, .max_hp = 1500}, .npc_id = 30009},
        // In the other town.
        {.who = {.name = "Wenna", .pos = {32'760, -27'290, 3100}, .max_hp = 1200},
         .npc_id = 30045,
         .title = "Innkeeper",
         .says = {"Mind the third stone of the ford. It moves."}},
        beast(20001, {500, -3900, 0}, 240),
        beast(20016, {-300, -4400, 20}, 600, 160),  // better left alone
        beast(20000, {2800, 1500, -10}, 140),
        beast(20015, {3200, 1400, -20}, 150),
    };
    add_things(scene);
    add_gate(scene);
    add_rider(scene);
    add_towns(scene);
    add_quests(scene);
    return scene;
}

}  // namespace kv::realm
