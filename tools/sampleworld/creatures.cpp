#include "sampleworld/creatures.h"

#include "sampleworld/output.h"
#include "sampleworld/pose.h"
#include "sampleworld/tables.h"

namespace kv::sample {
namespace {

// What the table of NPCs calls them, in its order.
struct Kind {
    const char* model;
    double scale = 1;
    int weapon = 0;  // an item
};
constexpr Kind BEASTS[BEAST_KINDS]{{"crab", 0.9},       {"wolf"},         {"drowned"},
                                   {"bogling", 0.72},   {"raven"},        {"troll", 1.65, 50},
                                   {"lanternfish"},     {"boar"},         {"ghost", 1.05},
                                   {"gnawer"},          {"serpent", 1.1}, {"stone_eater", 1.4},
                                   {"marauder", 1, 24}, {"spider"},       {"sentinel", 1.25, 53}};
constexpr Kind CALLING_MODELS[CALLINGS]{
    {"keeper"},           {"smith"},    {"amber_seller"}, {"harbour_master"}, {"runesmith"},
    {"warehouse_keeper"}, {"ferryman"}, {"herbalist"},    {"lamplighter"},    {"guard", 1, 53}};
constexpr const char* COMPANION_MODELS[]{"npc_steed", "npc_greatwolf", "npc_familiar"};

Value::Map entry(const Kind& kind, const std::string& model, double scale) {
    Value::Map entry{{"model", "npc_" + model}};
    if (scale != 1) entry.set("scale", scale);
    if (kind.weapon > 0) entry.set("rhand", kind.weapon);
    return entry;
}

Value::Map index() {
    Value::Map table;
    const Value::Map names = npcs(Tongue::russian);
    const auto add = [&](int id, Value::Map who) {
        const Value* known = names.find(std::to_string(id));
        who.set("name", (*known)["name"]);
        table.set(std::to_string(id), std::move(who));
    };
    for (int i = 0; FIRST_BEAST + i <= LAST_BEAST; ++i) {
        const Kind& kind = BEASTS[i % BEAST_KINDS];
        const double grown = 1 + 0.06 * (i / BEAST_KINDS % 5);  // those of some places are larger
        add(FIRST_BEAST + i, entry(kind, kind.model, std::round(kind.scale * grown * 100) / 100));
    }
    for (const auto& [npc, kind] : COMPANIONS) {
        Value::Map who{{"model", COMPANION_MODELS[kind]}};
        if (kind == Companion::lantern) who.set("familiar", true);
        add(npc, std::move(who));
    }
    for (int i = 0; FIRST_PERSON + i <= LAST_PERSON; ++i) {
        const Kind& kind = CALLING_MODELS[(i % NAMES + i / NAMES) % CALLINGS];
        const bool female = i % 2 == 1;
        Value::Map who = entry(kind, std::string(kind.model) + (female ? "_f" : "_m"), 1);
        who.set("humanoid", female ? "human_female_fighter" : "human_male_fighter");
        add(FIRST_PERSON + i, std::move(who));
    }
    return table;
}

}  // namespace

void write_creatures(const std::filesystem::path& folder) {
    const Value manifest = Value::Map{{"mesh_space", Value::Map{{"feet_y_ondel", FLOOR}}},
                                      {"basic", Value::Map{{"wait", "Wait"},
                                                           {"run", "Run"},
                                                           {"walk", "Walk"},
                                                           {"death", "Death"},
                                                           {"atk", "Atk01"},
                                                           {"atkwait", "AtkWait"}}}};
    for (const auto make : {animals, people_and_monsters})
        for (const auto& [name, model] : make()) {
            const std::string full = "npc_" + name;
            write_file(folder / full / (full + ".glb"), write_glb(model), Form::packed);
            write_json(folder / full / (full + ".json"), manifest);
        }
    write_json(folder / "npc_index.json", index());
    write_json(folder / "mounts.json",
               Value::Map{{"1", Value::Map{{"bone", "Seat"}, {"pose", "Ride"}}}});
}

}  // namespace kv::sample
