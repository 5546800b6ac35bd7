/*
 * Writes the noises of the sample world and two JSON files that say when each is heard.
 * write_sounds gathers the index from small functions, one for each subject, and then writes the
 * marks in the animations beside it. Several tables refer to each other by position or by name:
 * weapons and npcs hold places in lists of sets, and the music holds names of tracks. Such pairs
 * have to be changed together.
 */
#include "sampleworld/sounds.h"

#include <fmt/format.h>

#include <algorithm>
#include <string>
#include <string_view>

#include "sampleworld/clips.h"
#include "sampleworld/item_kinds.h"
#include "sampleworld/land.h"
#include "sampleworld/noises.h"
#include "sampleworld/output.h"
#include "sampleworld/tables.h"

namespace kv::sample {
namespace {

Value::Map steps() {
    Value::Map table;
    for (const char* ground : {"default", "dirt", "grass", "sand", "stone", "wood", "water"}) {
        // The default ground borrows the sounds of dirt. The comparison goes through std::string
        // because two plain pointers would be compared by address.
        const Value sounds =
            takes(std::string("step/") + (ground == std::string("default") ? "dirt" : ground));
        table.set(ground, Value::Map{{"walk", sounds}, {"run", sounds}});
    }
    return table;
}

// How those who hold a kind of weapon are heard.
struct Arm {
    std::string_view icon;
    const char* blow;
    int type, hands;
};
// The icon has to match that of a Kind, and the position is the number that add_weapons writes for
// each item.
constexpr Arm ARMS[]{
    {"sword", "blade", 1, 1}, {"dagger", "blade", 3, 1}, {"greatsword", "blade", 1, 2},
    {"duals", "blade", 8, 2}, {"spear", "blade", 4, 2},  {"mace", "blunt", 2, 1},
    {"staff", "blunt", 2, 2}, {"rod", "blunt", 2, 1},    {"orb", "blunt", 2, 1},
    {"fists", "fist", 5, 2},  {"bow", "arrow", 6, 2}};

// The sets are written in the order of ARMS, so arm - ARMS points at the right one: an item with
// the icon bow gets 10, the last set. Items without a kind, or with one that is no weapon here,
// are left out.
void add_weapons(Value::Map& index) {
    Value::List sets;
    for (const Arm& arm : ARMS)
        sets.push_back(Value::Map{
            {"hit", takes(std::string("blow/") + arm.blow)}, {"t", arm.type}, {"h", arm.hands}});
    Value::Map weapons;
    for (int id = 1; id <= LAST_ITEM; ++id) {
        const Kind* kind = sort_of(id).kind;
        const auto* arm = kind ? std::ranges::find(ARMS, kind->icon, &Arm::icon) : std::end(ARMS);
        if (arm != std::end(ARMS)) weapons.set(std::to_string(id), arm - ARMS);
    }
    index.set("weapons", std::move(weapons));
    index.set("weapon_sets", std::move(sets));
}

// The keys put the sex before the people, as in mfighter or fdwarf. clip_sounds takes their first
// letter for the model, so it has to stay in front.
Value::Map kinds_of_players() {
    Value::Map kinds;
    for (const char* people : {"fighter", "magic", "elf", "darkelf", "orc", "shaman", "dwarf"})
        for (const char* sex : {"m", "f"}) {
            const std::string voice = *sex == 'm' ? "voice/man_" : "voice/woman_";
            Value::Map shouts;
            // The voice does not depend on the weapon, but each kind of weapon needs its own key.
            for (const char* weapon : {"hand", "fist", "dual", "pole", "bow", "2hs", "1hs"})
                shouts.set(weapon, takes(voice + "strikes"));
            kinds.set(std::string(sex) + people, Value::Map{{"voice", std::move(shouts)},
                                                            {"attack", takes("blow/fist")},
                                                            {"defense", takes("blow/parry")},
                                                            {"damage", takes(voice + "hurt")},
                                                            {"death", voice + "dies"}});
        }
    return kinds;
}

void add_npcs(Value::Map& index) {
    const auto set = [](const std::string& voice, const char* blow) {
        return Value::Map{{"atk", takes(voice + "strikes")},
                          {"def", takes(std::string("blow/") + blow)},
                          {"dmg", takes(voice + "hurt")}};
    };
    // The order is fixed by the numbers given out below: 0 for beasts, 1 for men, 2 for women.
    index.set("npc_sets", Value::List{set("voice/beast_", "fist"), set("voice/man_", "fist"),
                                      set("voice/woman_", "fist")});
    Value::Map npcs;
    for (int id = FIRST_BEAST; id <= LAST_BEAST; ++id) npcs.set(std::to_string(id), 0);
    // Even ids get the voice of a man and odd ones that of a woman.
    for (int id = FIRST_PERSON; id <= LAST_PERSON; ++id) npcs.set(std::to_string(id), 1 + id % 2);
    index.set("npcs", std::move(npcs));
}

// Feet come down twice in each round of a walk.
Value::Map steps_of(const std::vector<Clip>& clips) {
    constexpr int STEP = -1, RADIUS = 6;
    Value::Map marks;
    for (const Clip& clip : clips) {
        if (!clip.name.starts_with("Walk") && !clip.name.starts_with("Run")) continue;
        // Takes a share of the clip, so the marks fit a clip of any length: one of 1.2 gets them
        // at 0.3 and 0.9.
        const auto step = [&](float share) {
            return Value::List{clip.length * share, STEP, 1, RADIUS, 0};
        };
        // Half a round apart, also from the last step to the first of the next round, so a
        // repeated clip keeps an even beat.
        marks.set(clip.name, Value::List{step(0.25f), step(0.75f)});
    }
    return marks;
}

// The names given to npcs and players have to be among the keys of models. Beasts are not listed
// and so get no steps from here.
Value::Map clip_sounds() {
    Value::Map npcs, players;
    for (int id = FIRST_PERSON; id <= LAST_PERSON; ++id) npcs.set(std::to_string(id), "villager");
    for (const auto& [kind, sounds] : kinds_of_players()) players.set(kind, kind.substr(0, 1));
    return {{"models", Value::Map{{"m", steps_of(player_clips(false))},
                                  {"f", steps_of(player_clips(true))},
                                  {"villager", steps_of(villager_clips())}}},
            {"npcs", std::move(npcs)},
            {"pc", std::move(players)},
            {"sounds", Value::List{}}};
}

// By the pictures that they have.
Value::Map skills() {
    const std::pair<std::string_view, std::string_view> SCHOOLS[]{
        {"flame", "fire"}, {"frost", "frost"}, {"storm", "storm"},    {"mend", "light"},
        {"song", "light"}, {"dance", "light"}, {"blessing", "light"}, {"ward", "light"},
        {"curse", "dark"}, {"sleep", "dark"},  {"root", "dark"},      {"summon", "dark"}};
    Value::Map table;
    // Only the icon and the way of use are read, and these are the same in both languages.
    for (const auto& [id, skill] : skills_index(Tongue::russian)) {
        if (skill["operate"].text() != "active") continue;
        std::string school = "art";
        // Compares whole file names, so the pattern has to stay like that of Skill::icon. Knacks
        // with such a picture are found too: 1036 shows skill_ward.png and sounds like light.
        // Strike, volley, dash and roar are not in the list and keep art.
        for (const auto& [icon, name] : SCHOOLS)
            if (skill["icon"].text() == fmt::format("skill_{}.png", icon)) school = name;
        table.set(id, Value::Map{{"se", Value::List{"spell/" + school + "_cast",
                                                    "spell/" + school + "_hit"}}});
    }
    return table;
}

// A part of the land around where players enter it, so many scene units to each side.
Value zone(const char* name, float reach, Value::List tracks) {
    // Two opposite corners of a cube around START, turned into server coordinates, while vol keeps
    // the reach in scene units.
    const Vec3i low = scene_to_server(START - Vec3(reach)),
                high = scene_to_server(START + Vec3(reach));
    return Value::Map{{"name", name},
                      {"vol", reach},
                      {"aabb", Value::List{Value::List{low.x, low.y, low.z},
                                           Value::List{high.x, high.y, high.z}}},
                      {"tracks", std::move(tracks)}};
}

Value::Map music() {
    Value::Map tracks;
    // The other entries name their music by these keys, so a new track has to be added here first.
    for (const char* track : {"lanterns", "harbour", "amber_coast", "old_stones"})
        tracks.set(track, fmt::format("music/{}.ogg", track));
    // Both zones have START at their centre, so the village, 90 units wide, lies wholly within the
    // land.
    return {{"login", "amber_coast"},
            {"charselect", "lanterns"},
            {"create", Value::Map{{"human", "harbour"},
                                  {"elf", "amber_coast"},
                                  {"darkelf", "old_stones"},
                                  {"orc", "old_stones"},
                                  {"dwarf", "harbour"}}},
            {"tracks", std::move(tracks)},
            {"zones", Value::Map{{square_under(START).name(),
                                  Value::List{zone("village", 45, {"harbour", "lanterns"}),
                                              zone("land", 400, {"amber_coast", "old_stones"})}}}}};
}

}  // namespace

void write_sounds(const std::filesystem::path& folder) {
    write_noises(folder / "audio/sfx");
    Value::Map index{{"ui", Value::Map{{"click", "ui/click"}}},
                     {"events", Value::Map{{"levelup", "event/level_up"},
                                           {"death_fall_light", "event/fall"},
                                           {"sys_battle_start", "event/start"},
                                           {"sys_battle_count", "event/count"},
                                           {"sys_fishing_success", "event/success"},
                                           {"sys_fishing_failed", "event/failure"},
                                           {"sys_siege_start", "event/horn"}}},
                     {"steps", steps()},
                     {"skills", skills()},
                     {"music", music()}};
    // These calls add their keys to the index, so they have to come before it is written.
    add_weapons(index);
    index.set("chars", kinds_of_players());
    add_npcs(index);
    write_json(folder / "audio/index.json", index);
    write_json(folder / "audio/notifies.json", clip_sounds());
}

}  // namespace kv::sample
