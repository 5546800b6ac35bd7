#include "realm/residents.h"

#include <algorithm>

#include "realm/accounts.h"
#include "realm/features.h"
#include "sampleworld/tables.h"

namespace kv::realm {

Person& resident(Scene& scene, int npc_id) {
    const auto known = std::ranges::find(scene.people, npc_id, &Person::npc_id);
    if (known != scene.people.end()) return *known;
    Person& person = scene.people.emplace_back();
    person.npc_id = npc_id;
    person.who.pos = sample::home_of(npc_id) - VILLAGE;
    person.who.max_hp = 1500;
    return person;
}

void add_people(Scene& scene) {
    const std::initializer_list<Person> people{
        {.who = {.name = "Marla", .pos = {220, -180, 0}, .max_hp = 1200},
         .npc_id = 30021,
         .title = "Innkeeper",
         .says = {"Fresh bread, still warm!", "Beds for the weary, soup for the hungry."}},
        {.who = {.name = "Osric", .pos = {-180, 140, 0}, .max_hp = 2000},
         .npc_id = 30028,
         .title = "Watchman",
         .walk = {{-180, 140, 0}, {-180, -260, 0}, {240, -260, 0}},
         .says = {"All is quiet."}},
        {.who = {.name = "Brannoc",
                 .pos = {-420, 380, 0},
                 .level = 44,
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
                 .level = 31,
                 .paperdoll = wearing({{BOTH_HANDS, 177}, {CHEST, 806}, {LEGS, 63}, {FEET, 64}}),
                 .max_hp = 600},
         .foe = "Brannoc"},
    };
    scene.people.insert(scene.people.end(), people);

    // Those whom the tables know are at home; the lamplighter goes from lamp to lamp.
    constexpr int LAMPLIGHTER = sample::FIRST_PERSON + 8;
    for (int id = sample::FIRST_PERSON; id < sample::FIRST_PERSON + sample::CALLINGS; ++id) {
        Person& person = resident(scene, id);
        if (id == LAMPLIGHTER)
            person.walk = {{680, 350, 0},  {320, 320, 0},  {0, 760, 0}, {-320, 320, 0},
                           {-680, 350, 0}, {-320, 320, 0}, {0, 760, 0}, {320, 320, 0}};
    }
}

}  // namespace kv::realm
