#pragma once

namespace kv::realm {

struct Scene;
using Feature = void(Scene&);

// What there is to see and do in the realm, each in the source of its name. "village.cpp" has them
// all.
Feature add_arena;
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

}  // namespace kv::realm
