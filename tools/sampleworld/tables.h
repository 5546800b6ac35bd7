#pragma once

#include <filesystem>

#include "engine/base/geometry.h"
#include "engine/base/value.h"
#include "sampleworld/words.h"

// The data tables of the sample world: a northern coast of amber, lighthouses and drowned bells.
namespace kv::sample {

inline constexpr int LAST_ITEM = 20'100;
// Cover the whole body.
inline constexpr std::array COSTUMES{6'408, 9'430, 30'100, 30'102, 30'140, 30'142};
inline constexpr int SKILLS = 500, ARTS = 25;                           // each art in turn
inline constexpr int FIRST_BEAST = 20'000, BEAST_KINDS = 15;            // each kind in turn
inline constexpr int FIRST_PERSON = 30'000, NAMES = 20, CALLINGS = 10;  // men and women in turn
inline constexpr int LAST_BEAST = FIRST_BEAST + BEAST_KINDS * static_cast<int>(ORIGINS.size()) - 1,
                     LAST_PERSON = FIRST_PERSON + NAMES * CALLINGS - 1;
inline constexpr int FIRST_DYE = 4'445, DYES = 180;                       // among the items
inline constexpr int ERRAND_ITEMS[]{7101, 7102, 7103, 7125, 7126, 7127};  // of no use to others

// Who drinks one gets so much back.
struct Potion {
    int item, health, mana = 0, spirit = 0;
};
inline constexpr Potion POTIONS[]{
    {65, 40},    {1073, 40},  {1060, 80},    {725, 120},    {727, 160},        {1061, 250},
    {1540, 300}, {1539, 400}, {726, 0, 100}, {728, 0, 250}, {5591, 0, 0, 200}, {5592, 0, 0, 500}};

// Those who carry others or float beside them.
struct Companion {
    int npc;
    enum Kind { steed, wolf, lantern } kind;
};
inline constexpr std::array COMPANIONS{
    Companion{12'311, Companion::wolf},    Companion{12'526, Companion::wolf},
    Companion{20'600, Companion::steed},   Companion{20'601, Companion::wolf},
    Companion{20'602, Companion::lantern}, Companion{40'109, Companion::lantern},
    Companion{40'112, Companion::lantern}, Companion{40'113, Companion::lantern},
    Companion{40'757, Companion::lantern}, Companion{40'777, Companion::lantern},
    Companion{40'781, Companion::lantern}, Companion{40'785, Companion::lantern},
    Companion{40'786, Companion::lantern}, Companion{42'000, Companion::steed},
    Companion{42'008, Companion::wolf},    Companion{42'015, Companion::wolf},
    Companion{42'024, Companion::steed}};

Value::Map items(Tongue tongue);

// Forty levels of each that people learn, and ten on each of two ways of enchanting; ten levels of
// what augmented items can do.
Value::Map skills(Tongue tongue);
Value::Map skills_index(Tongue tongue);
// What a skill does, by the name of its drawing ("mastery"), and how well.
struct Ability {
    std::string_view art;
    int strength = 0;
    int mana = 0;  // 0: it works by itself
};
Ability ability(int skill, int level);
Value::Map talents(Tongue tongue);

Vec3i home_of(int person);  // where an NPC stands, in server coordinates
Value::Map npcs(Tongue tongue);
Value::Map quests(Tongue tongue);
Value::Map actions(Tongue tongue);
Value::Map sysmsg(Tongue tongue);
Value::Map sysstring(Tongue tongue);

// Tables without texts.
Value::Map npc_skills();
Value::Map skill_anims();
Value::Map debuffs();
Value::Map pet_actions();
Value::Map henna();
Value::Map recipes();

// The application package's "enchant_746.txt": which scrolls suit which items.
Value::Map enchanting();

void write_tables(const std::filesystem::path& folder);

}  // namespace kv::sample
