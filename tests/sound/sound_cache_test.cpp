/*
 * Checks how SoundCache turns refs into files, remembers failures and chooses what to drop. Loads
 * run on workers and arrive through collect(), which the helpers call until nothing is pending;
 * store() puts a sound in directly where only the bookkeeping matters.
 */
#include "sound/sound_cache.h"

#include "support/sound_engine.h"

namespace kv {
namespace {

class Sounds : public testing::Test {
protected:
    SoundEngine engine;
    SoundCache cache{engine.files, engine.workers, engine.folder};

    void prefetch(const Value& refs, SoundCache::Pin pin = SoundCache::Pin::no) {
        cache.prefetch(refs, pin);
        wait_until([this] {
            cache.collect();
            return cache.pending() == 0;
        });
    }
    // Prefetches nothing, only to wait. The callback writes to a local variable, so it has to run
    // before this returns; a null result means the sound was not found.
    SoundPtr get(const std::string& ref) {
        SoundPtr found;
        cache.fetch(ref, [&](const SoundPtr& sound) { found = sound; });
        prefetch({});
        return found;
    }
    // Looking counts as use and makes the entry the newest, which matters for what is dropped
    // next.
    bool cached(const std::string& path) { return cache.find(path).has_value(); }
    // Without files: what is stored is what a worker would have loaded.
    void store(const std::string& path) {
        cache.store(path, std::make_shared<Sound>(tone(440, 0.01)));
    }
};

TEST_F(Sounds, a_ref_names_an_effect_or_a_file) {
    engine.write("sfx/skill/hit.ogg");
    engine.write("voices/shout.ogg");
    // A ref without an ending is an effect below sfx/; one with .ogg is a path from the root.
    EXPECT_TRUE(get("skill/hit"));
    EXPECT_TRUE(get("voices/shout.ogg"));
    EXPECT_FALSE(get("../audio/sfx/skill/hit.ogg"));
}

TEST_F(Sounds, a_missing_sound_is_looked_for_once) {
    engine.write_text("sfx/broken.ogg", "no sound");
    EXPECT_FALSE(get("late"));
    EXPECT_FALSE(get("broken"));
    // The file now exists, but the first failure is remembered and the disk is not asked again.
    engine.write("sfx/late.ogg");
    EXPECT_FALSE(get("late"));
}

TEST_F(Sounds, refs_are_loaded_ahead_however_deep_they_lie) {
    for (int i = 0; i < 40; ++i) engine.write(fmt::format("sfx/{}.ogg", i));
    Value::List many;
    for (int i = 0; i < 38; ++i) many.push_back(std::to_string(i));
    cache.prefetch(Value::Map{{"steps", Value::Map{{"run", many}, {"walk", "38"}}}, {"x", 5}});
    // 38 in the list and one beside it; the number 5 is no ref. This is counted before collect()
    // takes in finished loads.
    EXPECT_EQ(cache.pending(), 39);
    prefetch(Value::List{"39", "39", "with blank", "", nullptr});
    EXPECT_TRUE(cached("sfx/38.ogg"));
    EXPECT_TRUE(cached("sfx/39.ogg"));
    EXPECT_FALSE(cached("sfx/with blank.ogg"));
}

TEST_F(Sounds, the_oldest_are_dropped_beyond_the_limit) {
    engine.write("sfx/pinned.ogg");
    store("sfx/pinned.ogg");
    // Pins a sound that is in the cache already.
    prefetch("pinned", SoundCache::Pin::yes);
    store("music/playing.ogg");
    cache.music = *cache.find("music/playing.ogg");
    // With the music these make 1200 that are not pinned, so the next one exceeds the limit.
    for (int i = 0; i < 1199; ++i) store(std::to_string(i));
    EXPECT_TRUE(cached("0"));  // now it is the newest
    store("one too many");
    int dropped = 0;
    for (int i = 0; i < 1199; ++i) dropped += !cached(std::to_string(i));
    // "0" was renewed, so "1" to "50" are the oldest that may go.
    EXPECT_EQ(dropped, 50);  // and the music, if it did not play
    EXPECT_TRUE(cached("0"));
    EXPECT_FALSE(cached("50"));
    EXPECT_TRUE(cached("51"));
    EXPECT_TRUE(cached("sfx/pinned.ogg"));
    EXPECT_TRUE(cached("music/playing.ogg"));
}

TEST_F(Sounds, music_is_not_kept_while_memory_is_low) {
    store("music/old.ogg");
    store("sfx/step.ogg");
    cache.trim();
    EXPECT_FALSE(cached("music/old.ogg"));
    EXPECT_TRUE(cached("sfx/step.ogg"));

    engine.write("music/new.ogg");
    cache.memory_low = true;
    // The caller gets the music all the same; it is just not kept.
    EXPECT_TRUE(get("music/new.ogg"));
    EXPECT_FALSE(cached("music/new.ogg"));
}

}  // namespace
}  // namespace kv
