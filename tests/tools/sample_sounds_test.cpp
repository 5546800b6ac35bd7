/*
 * Writes the sample world's sounds and tunes into a test folder and checks the files that the
 * index and the ambience of the land refer to. The references are gathered into a set first; then
 * each file is decoded once and its samples are measured for loudness, clipping and a jump between
 * end and start.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>

#include "engine/audio/sound.h"
#include "engine/base/json.h"
#include "sampleworld/hearing.h"
#include "sampleworld/land.h"
#include "sampleworld/sounds.h"
#include "sampleworld/tunes.h"
#include "sampleworld/village.h"
#include "support/test_folder.h"

namespace kv {
namespace {

namespace fs = std::filesystem;

Bytes contents(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

void collect_refs(const Value& value, std::set<std::string>& refs) {
    // Any text in the tree is taken for the name of a sound, keys are not. A text that names none
    // shows up later as a file that fails to decode.
    if (value.is_text()) refs.insert(value.text());
    for (const Value& item : value.list()) collect_refs(item, refs);
    for (const auto& [key, item] : value.map()) collect_refs(item, refs);
}

// From one frame to the next.
float steepest(const Pcm& pcm) {
    // The samples of the channels alternate, so the neighbour in time lies pcm.channels back: in
    // stereo, sample 5 is compared with sample 3. The first frame has none before it.
    float most = 0;
    for (std::size_t i = pcm.channels; i < pcm.samples.size(); ++i)
        most = std::max(most, std::abs(pcm.samples[i] - pcm.samples[i - pcm.channels]));
    return most;
}
float seam(const Pcm& pcm) {  // from the end back to the start
    return std::abs(pcm.samples[0] - pcm.samples[pcm.samples.size() - pcm.channels]);
}

TEST(SampleSounds, are_all_there_and_none_clips_or_clicks) {
    const TestFolder folder;
    const fs::path audio = fs::path(folder.path) / "audio";
    sample::write_sounds(folder.path);
    sample::write_tunes(folder.path);
    const Value index = parse_json(text_of(contents(audio / "index.json")), "the index");

    std::set<std::string> refs;
    for (const char* table :
         {"ui", "events", "steps", "skills", "chars", "npc_sets", "weapon_sets"})
        collect_refs(index[table], refs);
    const auto props = sample::props();
    for (int y = 0; y < sample::SQUARES; ++y)
        for (int x = 0; x < sample::SQUARES; ++x)
            collect_refs(Value(sample::ambience({sample::FIRST.x + x, sample::FIRST.y + y},
                                                props))["sounds"],
                         refs);
    EXPECT_GT(refs.size(), 60u);
    std::set<fs::path> files;
    for (const std::string& ref : refs) files.insert(audio / "sfx" / (ref + ".ogg"));
    for (const auto& [name, path] : index["music"]["tracks"].map())
        files.insert(audio / path.text());

    std::uintmax_t size = 0;
    for (const fs::path& file : files) {
        const Bytes ogg = contents(file);
        size += ogg.size();
        const auto pcm = decode(ogg);
        ASSERT_TRUE(pcm) << file;
        const auto [low, high] = std::ranges::minmax(pcm->samples);
        EXPECT_LT(std::max(-low, high), 1) << file;
        EXPECT_GT(high, 0.1f) << file;
        // A jump from the end to the start that is no larger than a step within the sound does not
        // stand out as a click when it loops.
        EXPECT_LE(seam(*pcm), steepest(*pcm)) << file;
    }
    EXPECT_LT(size, 10u << 20);
}

}  // namespace
}  // namespace kv
