#include "realm/scene.h"

namespace kv::realm {

Scene village() {
    Scene scene;
    scene.start = {-71338, 258271, -3104};
    scene.people = {
        {.who = {.name = "Marla", .pos = {220, 60, 0}, .max_hp = 1200},
         .npc_id = 30001,
         .title = "Innkeeper",
         .says = {"Fresh bread, still warm!", "Beds for the weary, soup for the hungry."},
         .page = "<html><body>Sit down, traveller. The road can wait.</body></html>"},
        {.who = {.name = "Osric", .pos = {-180, 140, 0}, .max_hp = 2000},
         .npc_id = 30002,
         .title = "Watchman",
         .walk = {{-180, 140, 0}, {-180, -260, 0}, {240, -260, 0}},
         .says = {"All is quiet."}},
        {.who = {.name = "Marsh Toad", .pos = {500, 420, 0}, .max_hp = 160},
         .npc_id = 20001,
         .attackable = true,
         .walk = {{500, 420, 0}, {620, 380, 0}, {560, 520, 0}}},
        {.who = {.name = "Brannoc", .pos = {-420, 380, 0}, .max_hp = 600},
         .says = {"Again! Keep your guard up."},
         .foe = "Ysolde"},
        {.who = {.name = "Ysolde", .sex = 1, .pos = {-380, 420, 0}, .max_hp = 600},
         .foe = "Brannoc"},
    };
    return scene;
}

}  // namespace kv::realm
