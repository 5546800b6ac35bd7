/*
 * Puts the realm together from its features, which are functions that add people and handlers to a
 * Scene. FEATURES ties each function to a name: village runs through the whole table in its order,
 * while add_feature looks up a single one. A new feature needs both a declaration and a row here.
 */
#include <algorithm>
#include <iterator>
#include <stdexcept>

#include "realm/scene.h"

namespace kv::realm {

using Feature = void(Scene&);

// What there is to see and do in the realm, each in the source of its name.
Feature add_arena;
// Feature is a function type and not a pointer, so such a line declares a function that takes a
// Scene&. The table takes its address, so linking fails if it is defined nowhere.
Feature add_auction;
Feature add_augmentation;
Feature add_bag;
Feature add_beasts;
Feature add_board;
Feature add_channel;
Feature add_clans;
Feature add_daylight;
Feature add_duels;
Feature add_enchanting;
Feature add_exchange;
Feature add_fishing;
Feature add_friends;
Feature add_gate;
Feature add_ground_items;
Feature add_horses;
Feature add_macros;
Feature add_manor;
Feature add_newcomers;
Feature add_party;
Feature add_people;
Feature add_pets;
Feature add_post;
Feature add_quests;
Feature add_recipes;
Feature add_records;
Feature add_refusals;
Feature add_rooms;
Feature add_shop;
Feature add_shortcuts;
Feature add_shots;
Feature add_sieges;
Feature add_skills;
Feature add_spoils;
Feature add_stores;
Feature add_symbols;
Feature add_synthesis;
Feature add_tailor;
Feature add_talents;
Feature add_talk;
Feature add_teacher;
Feature add_towns;
Feature add_trade;
Feature add_voices;
Feature add_warehouse;

namespace {

// The order of the rows is the order of the calls. voices has to come after whatever adds people,
// because add_voices goes once through those who are in the scene by then.
const struct {
    std::string_view name;
    Feature* add;
} FEATURES[] = {
    {"arena", add_arena},
    {"auction", add_auction},
    {"augmentation", add_augmentation},
    {"bag", add_bag},
    {"beasts", add_beasts},
    {"board", add_board},
    {"channel", add_channel},
    {"clans", add_clans},
    {"daylight", add_daylight},
    {"duels", add_duels},
    {"enchanting", add_enchanting},
    {"exchange", add_exchange},
    {"fishing", add_fishing},
    {"friends", add_friends},
    {"gate", add_gate},
    {"ground_items", add_ground_items},
    {"horses", add_horses},
    {"macros", add_macros},
    {"manor", add_manor},
    {"newcomers", add_newcomers},
    {"party", add_party},
    {"people", add_people},
    {"pets", add_pets},
    {"post", add_post},
    {"quests", add_quests},
    {"recipes", add_recipes},
    {"records", add_records},
    {"refusals", add_refusals},
    {"rooms", add_rooms},
    {"shop", add_shop},
    {"shots", add_shots},
    {"sieges", add_sieges},
    {"skills", add_skills},
    {"shortcuts", add_shortcuts},  // to the skills, among others
    {"spoils", add_spoils},
    {"stores", add_stores},
    {"symbols", add_symbols},
    {"synthesis", add_synthesis},
    {"tailor", add_tailor},
    {"talents", add_talents},
    {"talk", add_talk},
    {"teacher", add_teacher},
    {"towns", add_towns},
    {"trade", add_trade},
    {"warehouse", add_warehouse},
    {"voices", add_voices},  // of everybody above
};

}  // namespace

void add_feature(Scene& scene, std::string_view name) {
    const auto* feature =
        std::ranges::find(FEATURES, name, [](const auto& row) { return row.name; });
    // A misspelt name throws here and leaves the scene as it was.
    if (feature == std::end(FEATURES))
        throw std::invalid_argument("the realm has no feature \"" + std::string(name) + "\"");
    // Adds this one feature alone; rows that it may build on have to be added by the caller, in
    // the order of the table.
    feature->add(scene);
}

Scene village() {
    Scene scene;
    for (const auto& feature : FEATURES) feature.add(scene);
    return scene;
}

}  // namespace kv::realm
