/*
 * Checks which effects may sound at the same time, how loud they are at their place, and that the
 * sum of them stays smooth. The sounds are tones stored in the cache beforehand, and the output is
 * rendered and measured by pitch or by peak. Effects with a place have a limit that shrinks in a
 * fight, and there the player's own sounds push out those of others. Flat effects, started by
 * play(), are counted by playing() too but do not take up those places.
 */
#include "sound/effect_players.h"

#include "engine/audio/output.h"
#include "sound/sound_cache.h"
#include "support/test_client.h"
#include "support/tones.h"

namespace kv {
namespace {

// Sounds that are stored already, so there are no files.
class EffectPlayersTest : public testing::Test {
protected:
    TestClient client;
    SoundCache sounds{client.files, client.workers, "user:/audio/"};
    // Uses the client and the cache above, so it must be declared after them and is destroyed
    // before them.
    EffectPlayers effects{client.tree, sounds};

    // Each call another sound, so that their number does not matter.
    std::string fresh(double hertz = 440) {
        const std::string ref = fmt::format("sound {}", ++made_);
        // Five seconds outlast the tests, so that a sound disappears because it was pushed out and
        // not because it ended.
        sounds.store(SoundCache::path_of(ref), std::make_shared<Sound>(tone(hertz, 5)));
        return ref;
    }
    // Measures how strong one pitch is in the left channel, whatever its phase, by comparing the
    // samples with a sine and a cosine.
    double loudness_of(double hertz) {
        const auto samples = client.audio.render(100);
        double sine = 0, cosine = 0;
        for (std::size_t i = 0; i < samples.size(); i += 2) {
            // The samples of the two channels alternate, so i is twice the frame number and pi * i
            // stands for 2 * pi * frame.
            const double angle = std::numbers::pi * hertz * i / Mixer::RATE;
            sine += samples[i] * std::sin(angle);
            cosine += samples[i] * std::cos(angle);
        }
        // A sine of amplitude A sums up to A / 2 per frame. There are size / 2 frames, hence the
        // factor 4.
        return 4 * std::hypot(sine, cosine) / samples.size();
    }

private:
    int made_ = 0;
};

TEST_F(EffectPlayersTest, the_same_sound_is_heard_three_times_at_most) {
    const std::string ref = fresh();
    for (int i = 0; i < 4; ++i) effects.play_at(ref, {}, {});
    EXPECT_EQ(effects.playing(), 3);
}

TEST_F(EffectPlayersTest, the_oldest_makes_room_while_it_is_calm) {
    for (int i = 0; i < 20; ++i) {
        effects.play_at(fresh(i == 3 ? 1500 : 440), {}, {.jitter = 0});
        if (i == 3) client.frame(500);  // the first four are the oldest, and the lowest counts
    }
    // All 20 places are taken. The tone of 1500 Hz is the fourth to go, so it is still heard
    // before each of the four calls, the last of which replaces it.
    for (int i = 0; i < 4; ++i) {
        EXPECT_GT(loudness_of(1500), 0.01);
        effects.play_at(fresh(3000), {}, {.jitter = 0});
    }
    EXPECT_GT(loudness_of(3000), 0.01);
    // Lets the replaced tone fade out before it is measured again.
    client.audio.render(20);
    EXPECT_LT(loudness_of(1500), 0.01);
}

TEST_F(EffectPlayersTest, in_a_fight_the_player_is_heard_before_others) {
    // At level 1 there is room for 12, at level 2 for 8. When it is full, another's sound is
    // refused, while the player's own takes the place of another's; if all 12 are the player's
    // own, even that is refused.
    const struct {
        int level, others, own;
        bool hears_other, hears_own;
    } cases[] = {{1, 11, 0, true, true},
                 {1, 12, 0, false, true},
                 {1, 0, 12, false, false},
                 {2, 7, 0, true, true},
                 {2, 4, 4, false, true}};
    for (const auto& c : cases)
        for (const bool own : {false, true}) {
            // New players for each case, so that no sounds of the case before are counted.
            EffectPlayers players(client.tree, sounds);
            players.fight_level = c.level;
            for (int i = 0; i < c.others + c.own; ++i)
                players.play_at(fresh(), {}, {.own = i >= c.others});
            client.frame();
            // The others are tones of 440 Hz, so whatever is heard at 3000 Hz is the probe.
            const std::string probe = fresh(3000);
            players.play_at(probe, {}, {.jitter = 0, .own = own});
            EXPECT_EQ(loudness_of(3000) > 0.01, own ? c.hears_own : c.hears_other)
                << c.level << " " << c.others << " " << c.own << " " << own;
        }
}

TEST_F(EffectPlayersTest, what_is_too_far_is_not_even_loaded) {
    client.audio.listener = Listener{};
    effects.play_at("far", {0, 0, 22.5f}, {});
    EXPECT_EQ(sounds.pending(), 0);
    // Without a listener there is no distance to judge by, so the same call now starts loading.
    client.audio.listener.reset();
    effects.play_at("far", {0, 0, 22.5f}, {});
    EXPECT_EQ(sounds.pending(), 1);
}

TEST_F(EffectPlayersTest, a_sound_that_must_be_loaded_first_is_heard_unless_that_takes_too_long) {
    for (const bool slow : {false, true}) {
        const std::string ref = slow ? "slow" : "quick";
        effects.play_at(ref, {}, {});
        effects.play(ref);
        // The sound arrives after this frame. Both calls still play it after 100 ms, and neither
        // does after 400.
        client.frame(slow ? 400 : 100);
        sounds.store(SoundCache::path_of(ref), std::make_shared<Sound>(tone(440, 0.2)));
        EXPECT_EQ(effects.playing(), slow ? 0 : 2);
        // Long enough for the two sounds of the quick round to end, so that they are not counted
        // in the slow one.
        client.frame(1000);
    }
}

TEST_F(EffectPlayersTest, a_place_is_heard_on_its_side_and_softer_from_afar) {
    client.audio.listener = Listener{};
    // Returns the peaks of the left and right channels for one sound at the place.
    const auto sides = [&](Vec3 place) {
        EffectPlayers players(client.tree, sounds);
        players.volume = 1;
        client.audio.render(10);  // the last ones fall silent
        players.play_at(fresh(), place, {});
        double left = 0, right = 0;
        const auto samples = client.audio.render(200);
        for (std::size_t i = 0; i < samples.size(); i += 2) {
            left = std::max<double>(left, std::abs(samples[i]));
            right = std::max<double>(right, std::abs(samples[i + 1]));
        }
        return std::pair(left, right);
    };
    const auto [left, right] = sides({2, 0, 0});
    EXPECT_GT(right, 2 * left);
    const auto near = sides({0, 0, -3}), far = sides({0, 0, -12});
    EXPECT_NEAR(near.first, 0.5, 0.02);
    // Four times the distance, 12 instead of 3, leaves a quarter of the loudness: 0.125 instead of
    // 0.5.
    EXPECT_NEAR(far.first, near.first / 4, 0.02);
}

// 20 at places, 6 flat ones, 6 ambient ones and 2 of music would be the most.
TEST_F(EffectPlayersTest, many_loud_sounds_neither_clip_nor_click) {
    effects.volume = 1;
    // These stand for the ambient sounds and the music. A deque can grow without moving the
    // players that are already in it.
    std::deque<Player> others;
    for (int i = 0; i < 8; ++i)
        others.emplace_back(client.audio).play(std::make_shared<Sound>(tone(200 + i, 5)));
    // The pitches differ a little, so that the waves drift against each other and their crests
    // meet at some time.
    for (int i = 0; i < 6; ++i) effects.play(fresh(300 + i));
    for (int i = 0; i < 20; ++i) effects.play_at(fresh(250 + i), {}, {});
    EXPECT_EQ(effects.playing(), 26);
    auto samples = client.audio.render(300);
    for (int i = 0; i < 10; ++i) {  // each cuts off another one
        effects.play_at(fresh(350), {}, {});
        std::ranges::copy(client.audio.render(20), std::back_inserter(samples));
    }
    float loudest = 0, steepest = 0;
    for (std::size_t i = 2; i < samples.size(); ++i) {
        loudest = std::max(loudest, std::abs(samples[i]));
        // Two samples back is the frame before in the same channel; a cut without a fade would
        // show as a jump here.
        steepest = std::max(steepest, std::abs(samples[i] - samples[i - 2]));
    }
    // The sum has to come near the limit, or the check for clipping would prove nothing.
    EXPECT_GT(loudest, 0.9f);
    EXPECT_LT(loudest, 1.0f);
    EXPECT_LT(steepest, 0.1f);  // a full wave of 350 Hz rises by 0.046 in a frame
}

}  // namespace
}  // namespace kv
