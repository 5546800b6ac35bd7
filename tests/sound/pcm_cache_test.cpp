/*
 * Checks which sounds PcmCache decodes to samples and when it drops them. twin() returns the sound
 * it was given until a worker's decoded copy has been collected, so comparing the two pointers
 * tells whether a copy exists.
 */
#include "sound/pcm_cache.h"

#include "support/sound_engine.h"

namespace kv {
namespace {

class ShortSounds : public testing::Test {
protected:
    TestEngine engine;
    PcmCache cache{engine.workers};

    static SoundPtr ogg(double seconds, int rate = 8000) {
        const Pcm side = tone(440, seconds, rate);
        return *Sound::from_ogg(encode_ogg(stereo(side, side)));
    }
    // Played once and then decoded, if it is at all: what is asked for later is ready later.
    bool decodes(const std::string& path, const SoundPtr& sound) {
        EXPECT_EQ(cache.twin(path, sound), sound);
        // A fresh tiny sound serves as a marker: once its copy is there, the request made before
        // it has been dealt with too. The name must be new each time, or an old copy would end the
        // wait at once.
        const std::string next = fmt::format("next {}", ++asked_);
        wait_until([&] {
            cache.collect();
            return cache.twin(next, tiny_) != tiny_;
        });
        return cache.twin(path, sound) != sound;
    }

private:
    const SoundPtr tiny_ = ogg(0.01);
    int asked_ = 0;
};

TEST_F(ShortSounds, are_decoded_after_their_first_use) {
    const SoundPtr sound = ogg(3);
    ASSERT_TRUE(decodes("a", sound));
    EXPECT_EQ(cache.twin("a", sound)->pcm()->channels, 1);
    // 3 seconds * 8000 samples * 4 bytes are 96,000, in one channel as both sides are equal. The
    // division drops the few bytes of the marker.
    EXPECT_EQ(cache.bytes() / (3 * 8000 * 4), 1);
    EXPECT_FALSE(decodes("long", ogg(3.01)));
}

TEST_F(ShortSounds, the_oldest_leave_when_the_budget_is_used_up) {
    const SoundPtr sound = ogg(3, 48'000);  // 576,000 bytes as samples
    cache.memory_low = true;
    for (int i = 0; i < 10; ++i) ASSERT_TRUE(decodes(std::to_string(i), sound));
    EXPECT_NE(cache.twin("0", sound), sound);  // now it is the newest
    ASSERT_TRUE(decodes("one too many", sound));
    // Eleven were decoded and eight remain. "0" was asked for last and stays, while "1" had become
    // the oldest.
    EXPECT_EQ(cache.bytes() / 576'000, 8);
    EXPECT_NE(cache.twin("0", sound), sound);
    EXPECT_TRUE(decodes("1", sound));  // again

    cache.trim();
    EXPECT_EQ(cache.bytes(), 0);
    // The marker is still decoded, or the wait would not end, but the longer sound is not.
    EXPECT_FALSE(decodes("1", sound));
}

}  // namespace
}  // namespace kv
