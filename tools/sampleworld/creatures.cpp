/*
 * Builds the models, manifests and indexes of beasts, people and companions and writes them under
 * one folder. Two short tables of kinds are laid over long ranges of NPC numbers by remainders, so
 * the number alone decides the model, size and weapon of a beast or person. npc_index joins this
 * with the names from the table of NPCs, and height_of reckons the same sizes again through
 * size_of, so that the two agree. write_creatures gives each model a folder of its own under an
 * "npc_" name, the form the index uses too. Nothing is kept between calls.
 */
#include "sampleworld/creatures.h"

#include "sampleworld/output.h"
#include "sampleworld/pose.h"
#include "sampleworld/tables.h"

namespace kv::sample {
namespace {

// What the table of NPCs calls them, in its order.
struct Kind {
    // Without the "npc_" that entry puts before it; for people also without the "_m" or "_f" that
    // npc_index adds.
    const char* model;
    // Taken before scaling: height_of multiplies it by the size of the beast.
    int height = 55;  // of the model, in hundredths
    double scale = 1;
    // Zero stands for no weapon, and entry then writes no "rhand" at all.
    int weapon = 0;  // an item
};
// The order carries meaning: a beast takes the row at its distance from FIRST_BEAST, modulo
// BEAST_KINDS. A row put in the middle would change the model, size and weapon of the numbers
// after it. Fields left out take the defaults, so the wolf has a scale of 1 and no weapon.
constexpr Kind BEASTS[BEAST_KINDS]{
    {"crab", 14, 0.9},       {"wolf", 29},         {"drowned"},
    {"bogling", 55, 0.72},   {"raven", 16},        {"troll", 55, 1.65, 50},
    {"lanternfish", 35},     {"boar", 22},         {"ghost", 55, 1.05},
    {"gnawer", 15},          {"serpent", 34, 1.1}, {"stone_eater", 50, 1.4},
    {"marauder", 55, 1, 24}, {"spider", 20},       {"sentinel", 55, 1.25, 53}};
// Only the model and weapon count here: npc_index passes a scale of 1 for people, and height_of
// does not look into this table.
constexpr Kind CALLING_MODELS[CALLINGS]{
    {"keeper"},           {"smith"},    {"amber_seller"}, {"harbour_master"}, {"runesmith"},
    {"warehouse_keeper"}, {"ferryman"}, {"herbalist"},    {"lamplighter"},    {"guard", 55, 1, 53}};
// Indexed by the kind in COMPANIONS, so the order must follow that of Companion. The names are
// whole, with "npc_", because they do not pass through entry.
constexpr const char* COMPANION_MODELS[]{"npc_steed", "npc_greatwolf", "npc_familiar"};

// Those of some places are larger.
double size_of(int beast) {
    const int number = beast - FIRST_BEAST;
    // Whole-number division counts the full rounds through the kinds. Each round adds 0.06, and
    // the sixth starts again from the first, so the factors are 1, 1.06, 1.12, 1.18 and 1.24.
    const double grown = 1 + 0.06 * (number / BEAST_KINDS % 5);
    // Kept to hundredths: a troll of the second round has 1.65 * 1.06 = 1.749, which becomes 1.75.
    // In the first round a kind of scale 1 stays exactly 1, and the comparison in entry relies on
    // that.
    return std::round(BEASTS[number % BEAST_KINDS].scale * grown * 100) / 100;
}

// Writes only what differs from the defaults, so an unarmed creature of plain size has nothing but
// its model.
Value::Map entry(const Kind& kind, const std::string& model, double scale) {
    Value::Map entry{{"model", "npc_" + model}};
    if (scale != 1) entry.set("scale", scale);
    if (kind.weapon > 0) entry.set("rhand", kind.weapon);
    return entry;
}

}  // namespace

Value::Map npc_index() {
    Value::Map table;
    const Value::Map names = npcs(Tongue::russian);
    // Beasts, companions and people all get their names here, so the callers fill in only the
    // rest. The result of the search is used at once, so each id passed must be in the table of
    // names.
    const auto add = [&](int id, Value::Map who) {
        const Value* known = names.find(std::to_string(id));
        who.set("name", (*known)["name"]);
        table.set(std::to_string(id), std::move(who));
    };
    for (int i = 0; FIRST_BEAST + i <= LAST_BEAST; ++i) {
        const Kind& kind = BEASTS[i % BEAST_KINDS];
        add(FIRST_BEAST + i, entry(kind, kind.model, size_of(FIRST_BEAST + i)));
    }
    for (const auto& [npc, kind] : COMPANIONS) {
        Value::Map who{{"model", COMPANION_MODELS[kind]}};
        // Only the lantern kind carries this mark; for the others the key is absent rather than
        // false.
        if (kind == Companion::lantern) who.set("familiar", true);
        add(npc, std::move(who));
    }
    for (int i = 0; FIRST_PERSON + i <= LAST_PERSON; ++i) {
        // The second term moves the callings on by one after every NAMES people: i = 0 is a
        // keeper, and i = NAMES is a smith. Without it, two people NAMES apart would always share
        // a calling.
        const Kind& kind = CALLING_MODELS[(i % NAMES + i / NAMES) % CALLINGS];
        // Even distances from FIRST_PERSON are men and odd ones women; this one flag picks both
        // the ending of the model and the "humanoid" value, so they cannot disagree.
        const bool female = i % 2 == 1;
        Value::Map who = entry(kind, std::string(kind.model) + (female ? "_f" : "_m"), 1);
        who.set("humanoid", female ? "human_female_fighter" : "human_male_fighter");
        add(FIRST_PERSON + i, std::move(who));
    }
    return table;
}

double height_of(int npc) {
    // Whoever is not a beast gets the default of 55, which suits people, as they are not scaled.
    if (npc < FIRST_BEAST || npc > LAST_BEAST) return Kind().height;
    // For a troll of the second round this is 55 * 1.75 = 96.25.
    return BEASTS[(npc - FIRST_BEAST) % BEAST_KINDS].height * size_of(npc);
}

void write_creatures(const std::filesystem::path& folder) {
    // The same manifest is written beside every model, so what it says of the feet and the clips
    // has to hold for all of them.
    const Value manifest = Value::Map{{"mesh_space", Value::Map{{"feet_y_ondel", FLOOR}}},
                                      {"basic", Value::Map{{"wait", "Wait"},
                                                           {"run", "Run"},
                                                           {"walk", "Walk"},
                                                           {"death", "Death"},
                                                           {"atk", "Atk01"},
                                                           {"atkwait", "AtkWait"}}}};
    // Each list is made when its turn comes and dropped before the next is made, so the two are
    // not held in memory together.
    for (const auto make : {animals, people_and_monsters})
        for (const auto& [name, model] : make()) {
            const std::string full = "npc_" + name;
            write_file(folder / full / (full + ".glb"), write_glb(model), Form::packed);
            write_json(folder / full / (full + ".json"), manifest);
        }
    write_json(folder / "npc_index.json", npc_index());
    write_json(folder / "mounts.json",
               Value::Map{{"1", Value::Map{{"bone", "Seat"}, {"pose", "Ride"}}}});
}

}  // namespace kv::sample
