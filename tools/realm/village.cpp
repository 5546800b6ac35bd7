#include "realm/features.h"
#include "realm/scene.h"

namespace kv::realm {

Scene village() {
    Scene scene;
    add_arena(scene);
    add_auction(scene);
    add_augmentation(scene);
    add_bag(scene);
    add_beasts(scene);
    add_board(scene);
    add_channel(scene);
    add_clans(scene);
    add_daylight(scene);
    add_duels(scene);
    add_enchanting(scene);
    add_exchange(scene);
    add_fishing(scene);
    add_friends(scene);
    add_gate(scene);
    add_ground_items(scene);
    add_horses(scene);
    add_macros(scene);
    add_manor(scene);
    add_newcomers(scene);
    add_party(scene);
    add_people(scene);
    add_pets(scene);
    add_post(scene);
    add_quests(scene);
    add_recipes(scene);
    add_records(scene);
    add_refusals(scene);
    add_rooms(scene);
    add_shop(scene);
    add_shortcuts(scene);
    add_shots(scene);
    add_sieges(scene);
    add_skills(scene);
    add_spoils(scene);
    add_stores(scene);
    add_symbols(scene);
    add_synthesis(scene);
    add_tailor(scene);
    add_talents(scene);
    add_talk(scene);
    add_teacher(scene);
    add_towns(scene);
    add_trade(scene);
    add_warehouse(scene);
    add_voices(scene);  // of everybody above
    return scene;
}

}  // namespace kv::realm
