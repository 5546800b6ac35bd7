/*
 * Fills the scene with its inhabitants and answers questions about their names. add_people() puts
 * in two sparring partners and then the townsfolk, and goes back to some of these through
 * resident() to give them words and walks. Since resident() returns the Person who already has an
 * id, or else adds one, a person can be fitted out from several places without being doubled. The
 * name lookups read tables that are loaded at first use and then kept.
 */
#include "realm/residents.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "realm/accounts.h"
#include "realm/world.h"
#include "sampleworld/tables.h"
#include "sampleworld/townsfolk.h"

namespace kv::realm {

namespace {

// An offset from VILLAGE, like the positions that resident() works out, so the two can be compared
// directly.
constexpr Vec3i FORD{32'480, -26'730, 0};  // the middle of the other town

// Height is left out; only x and y count.
double distance(Vec3i a, Vec3i b) { return std::hypot(a.x - b.x, a.y - b.y); }

std::string word_of(int npc_id, const char* word) {
    static const Value PEOPLE = sample::npcs(sample::Tongue::english);
    return PEOPLE[std::to_string(npc_id)][word].as_text();
}

}  // namespace

// Use the reference before asking for another id, since that call may append to scene.people.
Person& resident(Scene& scene, int npc_id) {
    const auto known = std::ranges::find(scene.people, npc_id, &Person::npc_id);
    if (known != scene.people.end()) return *known;
    Person& person = scene.people.emplace_back();
    person.npc_id = npc_id;
    // From here on {} is the village itself. Somebody at (30'000, -25'000) is about 3'000 from
    // FORD but 39'000 from {}, so the next line turns him towards FORD.
    person.who.pos = sample::home_of(npc_id) - VILLAGE;
    if (distance(person.who.pos, FORD) < distance(person.who.pos, {})) person.looks_at = FORD;
    person.who.max_hp = 1500;
    return person;
}

bool lives_here(World& world, std::string_view name) {
    constexpr std::string_view ELSEWHERE[]{"Corwin", "Edda",  "Elric", "Halvard", "Isbrand",
                                           "Maud",   "Oswin", "Piers", "Rorik",   "Thora"};
    static const std::array NPCS{sample::npcs(sample::Tongue::english),
                                 sample::npcs(sample::Tongue::russian)};
    // An actor without an npc_id goes by his own name, and only if he has no line. One with an
    // npc_id goes by his name in either language, unless he can be attacked.
    const auto is_called_so = [name](const Actor& one) {
        if (one.person.npc_id == 0) return !one.line && same_name(one.info.name, name);
        const std::string npc = std::to_string(one.person.npc_id);
        return !one.person.attackable && std::ranges::any_of(NPCS, [&](const Value& table) {
            return same_name(table[npc]["name"].as_text(), name);
        });
    };
    // The empty name is turned down first, so that it can't match an entry without a name.
    return !name.empty() &&
           (std::ranges::any_of(ELSEWHERE, [name](auto other) { return same_name(other, name); }) ||
            std::ranges::any_of(world.actors(), is_called_so));
}

std::string title_of(int npc_id) { return word_of(npc_id, "title"); }

std::string where_to(int npc_id) {
    return npc_id ? fmt::format("<br><br>The arrow leads to <font color=LEVEL>{}</font>, {}.",
                                word_of(npc_id, "name"), title_of(npc_id))
                  : "";
}

void add_people(Scene& scene) {
    const std::initializer_list<Person> people{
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
    // These two get no npc_id, so resident() can't be used to reach them; each names the other as
    // foe.
    scene.people.insert(scene.people.end(), people);

    for (const sample::Townsman& who : sample::TOWNSFOLK) resident(scene, who.npc);
    constexpr int LAMPLIGHTER = 30008, INNKEEPER = 30021, WATCHMAN = 30028, PATROL = 30066;
    // Out and back through the same middle points: the last, (320, 320), is next to the first,
    // (680, 350).
    resident(scene, LAMPLIGHTER).walk = {{680, 350, 0},  {320, 320, 0},  {0, 760, 0},
                                         {-320, 320, 0}, {-680, 350, 0}, {-320, 320, 0},
                                         {0, 760, 0},    {320, 320, 0}};
    resident(scene, INNKEEPER).says = {"Fish soup, still warm!",
                                       "Soup for the hungry. Soup for the others, too."};
    // Points near the other town must be given from FORD, because plain numbers count from the
    // village.
    resident(scene, PATROL).walk = {FORD, FORD + Vec3i(-820, 20, 0), FORD + Vec3i(860, -40, 0)};
    resident(scene, WATCHMAN).walk = {{-180, 140, 0}, {-180, -260, 0}, {240, -260, 0}};
    resident(scene, WATCHMAN).says = {"All is quiet."};
}

}  // namespace kv::realm
