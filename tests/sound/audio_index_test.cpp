/*
 * Checks how a ref for a sound is found: JsonCache reads the file, AudioIndex looks up sets in it,
 * and pick() settles on one ref. Whatever is missing or malformed on the way ends as a null value
 * or an empty string, so callers can chain lookups without checks.
 */
#include "sound/audio_index.h"

#include "sound/json_cache.h"
#include "support/sound_engine.h"

namespace kv {
namespace {

TEST(AudioIndex, finds_sets_by_their_position) {
    SoundEngine engine;
    // Npcs and weapons hold positions in the lists of sets. Npc 12 leads to the second set, whose
    // "atk" has two entries; 9 and -1 lie outside the list, and npc 15 is not mentioned.
    engine.write_text("index.json", R"({
        "npcs": {"12": 1, "13": 9, "14": -1}, "npc_sets": [{"atk": "a"}, {"atk": ["b", "c"]}],
        "weapons": {"7": 0}, "weapon_sets": [{"hit": ["x"]}],
        "skill_voices": [{"felf": "shout"}]})");
    JsonCache files(engine.files);
    const AudioIndex index(files.load(engine.folder + "index.json"));
    EXPECT_TRUE(index.loaded());
    EXPECT_EQ(index.npc_set(12)["atk"].list().size(), 2);
    for (const int npc : {13, 14, 15}) EXPECT_TRUE(index.npc_set(npc).is_null()) << npc;
    EXPECT_EQ(index.weapon_set(7)["hit"][0].text(), "x");
    EXPECT_EQ(index.skill_voice(0, "felf").text(), "shout");
    EXPECT_TRUE(index.skill_voice(nullptr, "felf").is_null());

    const AudioIndex none(files.load(engine.folder + "missing.json"));
    EXPECT_FALSE(none.loaded());
    EXPECT_TRUE(none["ui"]["click"].is_null());
}

TEST(AudioIndex, a_list_is_drawn_from_and_a_single_ref_taken) {
    Chance chance;
    std::set<std::string> drawn;
    // With even draws, the chance that 100 of them miss one of the three is below 1 in 10^16.
    for (int i = 0; i < 100; ++i) drawn.insert(pick(Value::List{"a", "b", "c"}, chance));
    EXPECT_EQ(drawn, (std::set<std::string>{"a", "b", "c"}));
    EXPECT_EQ(pick("one", chance), "one");
    EXPECT_EQ(pick(Value::List{}, chance), "");
    EXPECT_EQ(pick(5, chance), "");
}

TEST(JsonCache, reads_a_file_again_when_its_length_has_changed) {
    SoundEngine engine;
    JsonCache cache(engine.files);
    const auto load = [&](std::string_view text) {
        engine.write_text("x.json", text);
        return cache.load(engine.folder + "x.json");
    };
    const auto first = load(R"({"a": 1})");
    // Both texts have eight characters, so the cache returns the very same object, still with the
    // old 1; the ninth character of the next text makes it read again.
    EXPECT_EQ(load(R"({"a": 2})"), first);
    EXPECT_EQ((*load(R"({"a": 23})"))["a"].as_int(), 23);
    EXPECT_EQ(load(""), nullptr);
}

}  // namespace
}  // namespace kv
