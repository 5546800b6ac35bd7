/*
 * Builds the tables for npcs, quests, beasts' skills and the actions of summoned creatures, with
 * texts in the tongue asked for. Npc ids are mostly counted while npcs() walks the constant lists,
 * so the order of those lists decides who has which id. Quests refer to people by id and find them
 * through home(). Places stay flat scene coordinates until on_ground() adds a height and turns
 * them into server coordinates. Quest texts spell out names and titles by hand, so they have to
 * agree with what npcs() gives the same ids.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "sampleworld/land.h"
#include "sampleworld/tables.h"
#include "sampleworld/townsfolk.h"
#include "sampleworld/village.h"

namespace kv::sample {
namespace {

// --- those who live here ---

constexpr Words PERSONS[NAMES]{
    {"Радомир", "Radomir"}, {"Веснуша", "Vesnusha"}, {"Ольх", "Olkh"},        {"Мирта", "Mirta"},
    {"Гордей", "Gordey"},   {"Ждана", "Zhdana"},     {"Тихон", "Tikhon"},     {"Ундина", "Undina"},
    {"Корней", "Kornei"},   {"Лада", "Lada"},        {"Бражник", "Brazhnik"}, {"Сойка", "Soika"},
    {"Остап", "Ostap"},     {"Рута", "Ruta"},        {"Велес", "Veles"},      {"Яра", "Yara"},
    {"Никифор", "Nikifor"}, {"Эльга", "Elga"},       {"Савва", "Savva"},      {"Зоря", "Zorya"},
};
// The position counts: npcs() gives the person at i in round r the title (i + r) % CALLINGS.
// FIRST_PERSON + 3 is Mirta with title 3, Harbour Master, unless TOWNSFOLK names somebody else
// there, and the quests call her the same. Moving an entry changes people's titles, but the quest
// texts do not follow.
constexpr Words TITLES[CALLINGS]{
    {"Смотритель маяка", "Lighthouse Keeper"},
    {"Кузнец", "Smith"},
    {"Торговка янтарём", "Amber Seller"},
    {"Капитан порта", "Harbour Master"},
    {"Рунник", "Runesmith"},
    {"Хранитель склада", "Warehouse Keeper"},
    {"Перевозчик", "Ferryman"},
    {"Травница", "Herbalist"},
    {"Фонарщик", "Lamplighter"},
    {"Стражник", "Guard"},
};
// Goes out with every person, but not with beasts or companions, which get no title.
constexpr const char* TITLE_COLOUR = "#A9E89C";

// --- those who bite ---

struct Beast {
    // The kind alone; whole_name() joins it with an origin.
    Words name;
    int race;  // by the game's numbers
};
// npcs() goes through these once for each origin, so the id is FIRST_BEAST + origin * BEAST_KINDS
// + the position here. The wolf of the second origin is FIRST_BEAST + BEAST_KINDS + 1. An entry
// added in the middle shifts the ids of all beasts after it.
constexpr Beast BEASTS[BEAST_KINDS]{
    {{"Краб", "Crab"}, 4},
    {{"Волк", "Wolf"}, 4},
    {{"Утопленник", "Drowned One"}, 1},
    {{"Болотник", "Bogling"}, 6},
    {{"Ворон", "Raven"}, 4},
    {{"Тролль", "Troll"}, 11},
    {{"Фонарник", "Lanternfish"}, 4},
    {{"Кабан", "Boar"}, 4},
    {{"Призрак", "Ghost"}, 7},
    {{"Грызун", "Gnawer"}, 4},
    {{"Змей", "Serpent"}, 10},
    {{"Камнеед", "Stone-eater"}, 2},
    {{"Мародёр", "Marauder"}, 14},
    {{"Паук", "Spider"}, 12},
    {{"Страж", "Sentinel"}, 2},
};

// --- companions, by their kind ---

constexpr Words COMPANION_NAMES[]{
    {"Гнедой конь", "Bay Steed"}, {"Белый волк", "White Wolf"}, {"Фонарик", "Little Lantern"}};

// Null for somebody who is not in TOWNSFOLK, which is normal: callers then work out a place or a
// name themselves. The pointer leads into TOWNSFOLK and is not owned. If an id stood there twice,
// the first entry would count.
const Townsman* townsman(int person) {
    const auto* known = std::ranges::find(TOWNSFOLK, person, &Townsman::npc);
    return known == TOWNSFOLK.end() ? nullptr : known;
}

// Others are laid out on a spiral: each next number turns by 2.4 radians, about 137.5 degrees, and
// goes 4 units further out, so neighbours in number do not become neighbours in space. Number 10
// lives 40 units from the middle, at about (17, -36).
Vec2 home(int person) {
    if (const Townsman* known = townsman(person)) return known->at;
    const auto number = static_cast<float>(person - FIRST_PERSON);  // the others live far away
    return Vec2(std::cos(number * 2.4f), std::sin(number * 2.4f)) * number * 4.0f;
}

constexpr Vec2 BOGLINGS{-64, -14};  // where the road ends

// With `count` at zero the step asks for no items: quests() then writes no goals and ignores
// `item`.
struct Step {
    int number;
    Vec2 at;
    Words title, story, target;
    int item = 0, count = 0;
};
struct Quest {
    int id, lowest, highest, giver;
    Words name, intro;
    std::vector<Step> steps;
};

// Sorted by the lowest level, not by id; quests() uses the id as the key. home() runs while this
// list is being initialised, so the data it reads has to be ready by then. Marla, FIRST_PERSON +
// 21, is not among PERSONS: her name has to come from TOWNSFOLK, or the npc will be called
// something other than what her quest says.
const std::vector<Quest> QUESTS{
    {1,
     1,
     10,
     FIRST_PERSON,
     {"Масло для маяка", "Oil for the Lighthouse"},
     {"Смотритель Радомир не спит третью ночь: масла осталось на одну.",
      "Keeper Radomir has not slept for three nights. He has oil for one more."},
     {{1,
       home(FIRST_PERSON + 7),
       {"Купить масло", "Buy the Oil"},
       {"Травница Ундина давит масло из всего, что не убежало.",
        "Undina the herbalist presses oil from everything that did not run away."},
       {"Травница Ундина", "Undina the herbalist"}},
      {2,
       home(FIRST_PERSON),
       {"Отнести масло", "Carry It Up"},
       {"Двести ступеней. Радомир говорит, что сто.",
        "Two hundred steps. Radomir says one hundred."},
       {"Смотритель Радомир", "Keeper Radomir"},
       7101,
       5}}},
    {7,
     2,
     12,
     FIRST_PERSON + 21,
     {"Лучший половник", "The Best Ladle"},
     {"Болотники унесли половник Марлы. Обратно он ей не нужен.",
      "The boglings have taken Marla's ladle. She doesn't want it back."},
     {{1,
       BOGLINGS,
       {"Внушить сожаление", "Make Them Regret It"},
       {"Через мост и дальше на запах. Сожалеют они громко.",
        "Over the bridge, then follow the smell. They regret things loudly."},
       {"Болотник", "Bogling"},
       7125,
       5},
      {2,
       home(FIRST_PERSON + 21),
       {"Передать сожаления", "Pass It On"},
       {"Марла хочет услышать всё, по порядку.", "Marla wants to hear all of it, in order."},
       {"Трактирщица Марла", "Marla the innkeeper"}}}},
    {2,
     4,
     15,
     FIRST_PERSON + 3,
     {"Колокол без языка", "A Bell Without a Tongue"},
     {"Портовый колокол молчит с утра. Мирта подозревает крабов.",
      "The harbour bell has been silent since morning. Mirta suspects crabs."},
     {{1,
       {28, 15},
       {"Расспросить крабов", "Question the Crabs"},
       {"Крабы отвечают уклончиво и больно.", "The crabs answer evasively, and it hurts."},
       {"Краб", "Crab"},
       7102,
       10},
      {2,
       home(FIRST_PERSON + 3),
       {"Доложить Мирте", "Report to Mirta"},
       {"Все десять крабов показывают на соседа. Десятому показывать не на кого.",
        "All ten crabs point at their neighbour. The tenth has nobody left to point at."},
       {"Капитан порта Мирта", "Harbour Master Mirta"}}}},
    {3,
     6,
     25,
     FIRST_PERSON + 6,
     {"Паромщик и зима", "The Ferryman and the Winter"},
     {"Тихон возит людей через залив, пока залив не против. Залив ворчит.",
      "Tikhon takes people across the bay for as long as the bay agrees. It has begun to grumble."},
     {{1,
       home(FIRST_PERSON + 2),
       {"Раздобыть янтарь", "Find Amber"},
       {"Залив принимает янтарь. Чаевые - тоже янтарём.",
        "The bay takes amber. It takes tips in amber, too."},
       {"Ольх, янтарь", "Olkh the amber seller"}},
      {2,
       home(FIRST_PERSON + 6),
       {"Уговорить залив", "Reason with the Bay"},
       {"Говорит Тихон. Янтарь держите вы.", "Tikhon does the talking. You hold the amber."},
       {"Перевозчик Тихон", "Tikhon the ferryman"},
       7127,
       3}}},
    {4,
     9,
     40,
     FIRST_PERSON + 8,
     {"Погасшие фонари", "Spent Lanterns"},
     {"На Кривой улице гаснут фонари, и каждый раз на один дом ближе к площади.",
      "The lanterns of Crook Street go out, each night one house closer to the square."},
     {{1,
       {-14.6f, 1},
       {"Дождаться темноты", "Wait for the Dark"},
       {"Она не опаздывает.", "It is never late."},
       {"Кривая улица", "Crook Street"}},
      {2,
       {-16, -12.5f},
       {"Поймать темноту", "Catch the Dark"},
       {"Держать крепко, в глаза не смотреть.", "Hold tight. Do not look it in the eye."},
       {"Призрак Погасших Фонарей", "Ghost of the Spent Lanterns"},
       7103,
       7},
      {3,
       home(FIRST_PERSON + 8),
       {"Зажечь снова", "Light Them Again"},
       {"Корней даёт спички. Три.", "Kornei gives you matches. Three."},
       {"Фонарщик Корней", "Kornei the lamplighter"}}}},
    {5,
     12,
     60,
     FIRST_PERSON + 4,
     {"Руна, которой нет", "The Rune That Is Not"},
     {"В алфавите рунников двадцать четыре знака. Гордей насчитал двадцать пять.",
      "The runesmiths' alphabet has twenty-four signs. Gordey has counted twenty-five."},
     {{1,
       STONE_CIRCLE - Vec2(0, 12),
       {"Пересчитать", "Count Again"},
       {"На Плач-камнях стоял двадцать шестой знак. Камнееды его съели.",
        "The Weeping Stones had a twenty-sixth sign. The stone-eaters have eaten it."},
       {"Камнеед", "Stone-eater"},
       7126,
       6},
      {2,
       home(FIRST_PERSON + 4),
       {"Собрать знак", "Put It Together"},
       {"Гордей сложит осколки. Читать вслух он не советует.",
        "Gordey will join the pieces. He advises against reading it aloud."},
       {"Рунник Гордей", "Gordey the runesmith"}}}},
};

// Over the sea people stand on the pier, which is as high as the village.
Vec3i on_ground(Vec2 at) {
    // The y of a flat place is the z of the scene. Both the place and the height count from START,
    // so a spot under SEA gets the height of START itself rather than that of the sea bed.
    const float ground = height(at);
    return scene_to_server(START + Vec3(at.x, ground < SEA ? 0 : ground, at.y));
}

Value::List list_of(Vec3i place) { return {place.x, place.y, place.z}; }

}  // namespace

// Gives the same point that quests() writes as the giver's place, so whoever puts a person here
// puts them where the quest points.
Vec3i home_of(int person) { return on_ground(home(person)); }

Value::Map npcs(Tongue tongue) {
    Value::Map table;
    // Runs on through both loops below without a reset, so each origin continues where the one
    // before it stopped.
    int id = FIRST_BEAST;
    for (const Words& origin : ORIGINS)
        for (const Beast& beast : BEASTS)
            table.set(
                std::to_string(id++),
                Value::Map{{"name", whole_name(beast.name, origin, tongue)}, {"race", beast.race}});
    // Companions bring their own ids; `kind` is a position in COMPANION_NAMES and has to stay
    // below its length.
    for (const auto& [npc, kind] : COMPANIONS)
        table.set(std::to_string(npc), Value::Map{{"name", COMPANION_NAMES[kind].in(tongue)}});
    id = FIRST_PERSON;
    // Everyone in PERSONS comes once per round. The round shifts the titles by one, so a name
    // meets each title exactly once: the first name is Lighthouse Keeper in round 0 and Smith in
    // round 1. That makes NAMES * CALLINGS people with no pair repeated, apart from those whom
    // TOWNSFOLK names.
    for (std::size_t round = 0; round < CALLINGS; ++round)
        for (std::size_t i = 0; i < NAMES; ++i, ++id) {
            const Townsman* known = townsman(id);
            // A townsman may have a place but an empty English name; such a one keeps the name and
            // title from the lists. The name and the title are taken together, so a townsman with
            // a name needs a title too.
            const bool named = known && *known->name.english;
            const Words &name = named ? known->name : PERSONS[i],
                        &title = named ? known->title : TITLES[(i + round) % CALLINGS];
            table.set(std::to_string(id), Value::Map{{"name", name.in(tongue)},
                                                     {"title", title.in(tongue)},
                                                     {"title_color", TITLE_COLOUR}});
        }
    return table;
}

Value::Map quests(Tongue tongue) {
    Value::Map table;
    for (const Quest& quest : QUESTS) {
        Value::Map steps;
        // Gathers what all steps of the quest ask for, as bare item numbers; how many are needed
        // stands only in the goals of the step.
        Value::List items;
        for (const Step& step : quest.steps) {
            Value::Map entry{{"title", step.title.in(tongue)},
                             {"desc", step.story.in(tongue)},
                             {"target", step.target.in(tongue)},
                             {"loc", list_of(on_ground(step.at))}};
            if (step.count > 0) {
                // A list of pairs, even for one pair. The first step of quest 7 gives [[7125, 5]],
                // and 7125 also goes into the quest's items.
                entry.set("goals", Value::List{Value::List{step.item, step.count}});
                items.push_back(step.item);
            }
            steps.set(std::to_string(step.number), std::move(entry));
        }
        table.set(std::to_string(quest.id), Value::Map{{"name", quest.name.in(tongue)},
                                                       {"lvl_min", quest.lowest},
                                                       {"lvl_max", quest.highest},
                                                       {"npc", quest.giver},
                                                       {"npc_loc", list_of(home_of(quest.giver))},
                                                       {"intro", quest.intro.in(tongue)},
                                                       {"items", std::move(items)},
                                                       {"steps", std::move(steps)}});
    }
    return table;
}

Value::Map npc_skills() {
    Value::Map table;
    // Every third beast gets two skills, LAST_BEAST included if the stride lands on it. The + 1
    // keeps the numbers within 1 to SKILLS, as the remainder alone would start at 0. The first
    // beast gets skill 1 twice, since both remainders are 0.
    for (int i = 0; FIRST_BEAST + i <= LAST_BEAST; i += 3)
        table.set(std::to_string(FIRST_BEAST + i), Value::List{i % SKILLS + 1, i * 7 % SKILLS + 1});
    return table;
}

// By the summoned creature: action, skill and the level that it takes.
Value::Map pet_actions() {
    // Each creature takes two action numbers in a row, so no two share one: creature 3 has 1006
    // and 1007. Its skills are 3 * ARTS + 1 from level 1 and 3 * ARTS + 9 from level 40. The
    // creatures are the first ten ids of the beasts, so they share their names with npcs().
    constexpr int FIRST_ACTION = 1000, PETS = 10;
    Value::Map table;
    for (int pet = 0; pet < PETS; ++pet)
        table.set(std::to_string(FIRST_BEAST + pet),
                  Value::List{Value::List{FIRST_ACTION + pet * 2, pet * ARTS + 1, 1},
                              Value::List{FIRST_ACTION + pet * 2 + 1, pet * ARTS + 9, 40}});
    return table;
}

}  // namespace kv::sample
