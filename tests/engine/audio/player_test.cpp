/*
 * Tests playback from the single voice up to a real device. Most tests use the Players fixture,
 * where nothing sounds until render() or advance() asks for it, so levels, positions and ends can
 * be checked to the millisecond. The last two open SDL devices chosen through environment
 * variables, and there they have to wait for real time to pass. Test sounds are tones or one
 * steady value, whose levels are easy to work out.
 */
#include "engine/audio/player.h"

#include <SDL_log.h>
#include <SDL_stdinc.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <list>
#include <thread>

#include "sampleworld/ogg_writer.h"
#include "support/test_engine.h"
#include "support/tones.h"
#include "support/wait_until.h"

namespace kv {
namespace {

// The side turned away keeps 1 - 0.7 = 0.3 of the level. Up to 3 away a sound is at its full
// level, and at 22 it is silent.
constexpr Hearing PLACED{.panning = 0.7f, .near = 3, .reach = 22};

SoundPtr sound(Pcm pcm) { return std::make_shared<Sound>(std::move(pcm)); }
SoundPtr steady(float level = 1, int channels = 1) {  // one value, so every jump is a click
    return sound({48'000, channels, std::vector<float>(4800 * channels, level)});
}
SoundPtr ogg(const Pcm& pcm) { return *Sound::from_ogg(encode_ogg(pcm)); }

struct Sides {
    float left, right;
};
// Samples lie in pairs, left then right, so the size must be even. Takes absolute values, as a
// steady negative level is just as loud.
Sides loudest(const std::vector<float>& samples) {
    Sides most{0, 0};
    for (std::size_t i = 0; i < samples.size(); i += 2) {
        most.left = std::max(most.left, std::abs(samples[i]));
        most.right = std::max(most.right, std::abs(samples[i + 1]));
    }
    return most;
}

class Players : public testing::Test {
protected:
    TestEngine engine;
    AudioOutput& output = engine.audio;
    Player player{output};
};

// Once the start has faded in.
Sides heard_at(AudioOutput& output, Vec3 place, const SoundPtr& what, Hearing hearing = PLACED) {
    // A new player for each call, so no place, volume or fade carries over from the last one. It
    // loops because the two renders are 40 ms together and must not meet the end of a sound.
    Player player(output, hearing);
    player.set_place(place);
    player.play(what, Loop::yes);
    output.render(20);
    return loudest(output.render(20));
}

TEST_F(Players, a_placed_sound_is_heard_from_its_side) {
    output.listener = Listener{.at = {10, 0, 0}, .right = {0, 0, 1}};
    const Sides left = heard_at(output, {10, 0, -3}, steady());
    EXPECT_NEAR(left.left, 0.99, 0.011);
    EXPECT_NEAR(left.right, 0.3, 0.004);
    const Sides ahead = heard_at(output, {12, 0, 0}, steady());
    EXPECT_EQ(ahead.left, ahead.right);

    // A stereo sound has a place as well: one that is loud on the right only is folded first.
    const Pcm loud = *steady()->pcm(), silent = *steady(0)->pcm();
    // Folding takes the mean of both sides: (0 + 1) / 2 = 0.5. Panned to the left, that stays 0.5
    // there and becomes 0.5 * 0.3 = 0.15 on the right.
    const Sides folded = heard_at(output, {10, 0, -3}, sound(stereo(silent, loud)));
    EXPECT_NEAR(folded.left, 0.5, 0.001);
    EXPECT_NEAR(folded.right, 0.15, 0.001);
    // A default Hearing gives the sound no place, so its two sides stay as they are.
    const Sides flat = heard_at(output, {10, 0, -3}, sound(stereo(silent, loud)), {});
    EXPECT_EQ(flat.left, 0);
    EXPECT_GT(flat.right, 0.9);
}

TEST_F(Players, a_placed_sound_fades_with_distance) {
    output.listener = Listener{};
    // Beyond 3 the gain is 3 / distance: at 6 half of 0.5 is left. From 18 to 22 a straight fade
    // to nothing comes on top, so at 20 it is 0.5 * 3 / 20 = 0.075, halved to 0.0375.
    const struct {
        float distance, gain;
    } cases[] = {{0, 0.5f}, {3, 0.5f}, {6, 0.25f}, {18, 0.5f / 6}, {20, 0.0375f}, {22, 0}, {90, 0}};
    for (const auto& [distance, gain] : cases)
        EXPECT_NEAR(heard_at(output, {0, 0, -distance}, steady(0.5f)).left, gain, 1e-4) << distance;
}

TEST_F(Players, nothing_clicks) {
    std::vector<float> all;
    const auto listen = [&](double ms) {
        const auto next = output.render(ms);
        all.insert(all.end(), next.begin(), next.end());
    };
    player.play(steady(0.9f), Loop::yes);
    listen(30);
    player.play(steady(-0.9f), Loop::yes);  // cuts the first one off
    listen(30);
    player.set_volume(-80);
    listen(30);
    // Turned all the way down, it still plays; silence must not count as an end.
    EXPECT_TRUE(player.playing());
    player.set_volume(0);
    listen(30);
    player.stop();
    listen(30);
    // Neighbours on the same side are two samples apart. Going from 0.9 to -0.9 is a step of 1.8,
    // so with 0.01 allowed at a time the change must be spread over at least 180 frames.
    float jump = 0;
    for (std::size_t i = 2; i < all.size(); ++i)
        jump = std::max(jump, std::abs(all[i] - all[i - 2]));
    EXPECT_LT(jump, 0.01);
    // Without this, a player that gives no sound at all would pass the test for clicks.
    EXPECT_GT(loudest(all).left, 0.85);
    EXPECT_EQ(all.back(), 0);
}

TEST_F(Players, pitch_and_sample_rate_set_the_speed) {
    // A pitch of 0.1 gives 120 Hz and not 40, as if it were 0.3: there is a lower limit. The rate
    // of the file alone must not change the tone.
    const struct {
        int rate;
        double pitch, hertz;
    } cases[] = {{48'000, 1, 400}, {48'000, 2, 800}, {22'050, 1, 400}, {44'100, 0.1, 120}};
    for (const auto& [rate, pitch, hertz] : cases) {
        player.set_pitch(pitch);
        player.play(sound(tone(400, 1, rate)), Loop::yes);
        const auto samples = output.render(500);
        int rises = 0;
        // Counts the waves on the left side by their rises through zero. In half a second there
        // are half as many as the hertz.
        for (std::size_t i = 2; i < samples.size(); i += 2)
            rises += samples[i - 2] < 0 && samples[i] >= 0;
        EXPECT_NEAR(rises, hertz / 2, 2) << rate << " at " << pitch;
    }
}

TEST_F(Players, looping_belongs_to_the_playback_and_only_a_natural_end_is_reported) {
    const SoundPtr shared = ogg(tone(440, 0.1));
    Player looping(output), stopped(output);
    std::string ends;
    player.finished.connect(player, [&] { ends += "once "; });
    looping.finished.connect(looping, [&] { ends += "loop "; });
    stopped.finished.connect(stopped, [&] { ends += "stopped "; });
    player.play(shared);
    // Starts at 0.05 in a sound of 0.1 seconds, so after 48 ms it is at 0.098, just before its
    // first return to the start. Nothing has ended by then, and the later 500 ms carry it round
    // several times.
    looping.play(shared, Loop::yes, 0.05);
    stopped.play(shared);
    engine.advance(48);
    EXPECT_EQ(ends, "");
    EXPECT_NEAR(player.position(), 0.048, 0.001);
    EXPECT_NEAR(looping.position(), 0.098, 0.001);
    stopped.stop();
    engine.advance(500);
    EXPECT_EQ(ends, "once ");
    EXPECT_FALSE(player.playing());
    EXPECT_TRUE(looping.playing());
    EXPECT_LT(looping.position(), 0.1);
}

TEST_F(Players, compressed_sounds_sound_like_decoded_ones) {
    const Bytes file = encode_ogg(stereo(tone(440, 0.7, 44'100), tone(300, 0.7, 44'100)));
    const auto listen = [&](SoundPtr what) {
        // From 0.3 on, 2 seconds of a 0.7 second sound pass its end three times, so both the jump
        // to the start position and the seams of the loop are compared.
        player.play(std::move(what), Loop::yes, 0.3);
        const auto samples = output.render(2000);
        player.stop();
        // Lets the stopped sound fade out completely, or its rest would mix into the second
        // recording and make the two differ.
        output.render(10);
        return samples;
    };
    const auto streamed = listen(*Sound::from_ogg(file));
    const auto decoded = listen(sound(*decode(file)));
    ASSERT_EQ(streamed.size(), decoded.size());
    float apart = 0;
    for (std::size_t i = 0; i < streamed.size(); ++i)
        apart = std::max(apart, std::abs(streamed[i] - decoded[i]));
    EXPECT_LT(apart, 0.001);
    EXPECT_GT(loudest(streamed).right, 0.4);
}

TEST_F(Players, many_loud_voices_are_turned_down_not_clipped) {
    std::list<Player> players;
    // The list never moves its players as it grows, so the reference that emplace_back returns and
    // the players already at work stay good.
    for (int i = 0; i < 34; ++i)
        players.emplace_back(output).play(sound(tone(100, 0.5, 48'000, 1)), Loop::yes);
    EXPECT_LE(loudest(output.render(100)).left, 1);
    const auto samples = output.render(100);  // whole waves
    double power = 0;
    // 100 ms hold ten whole waves of 100 Hz. A sine that reaches 1 has a mean power whose root is
    // about 0.707, while one clipped at 1 would be flatter and come out higher.
    for (const float s : samples) power += s * s;
    EXPECT_NEAR(std::sqrt(power / static_cast<double>(samples.size())), 0.7, 0.01);  // still a sine
}

TEST_F(Players, sounds_that_cut_each_other_off_at_once_take_no_memory) {
    const SoundPtr long_one = ogg(tone(440, 1));
    const auto allocated = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
    // Measured after the sound is made, so only the playbacks count. The 8 MiB allowed leave about
    // 8 KiB for each of the 1000, and nothing is rendered between them that could clear the old
    // ones away.
    const auto before = allocated();
    for (int i = 0; i < 1000; ++i) player.play(long_one);
    output.update(0.02);
    EXPECT_LT(allocated(), before + (8 << 20));
    EXPECT_TRUE(player.playing());
}

TEST_F(Players, everything_holds_while_paused) {
    Player stopped(output);
    player.play(steady(), Loop::no);
    stopped.play(steady(), Loop::yes);
    engine.advance(32);
    output.set_paused(true);
    const double at = player.position();
    stopped.stop();
    engine.advance(1000);
    EXPECT_EQ(player.position(), at);
    output.set_paused(false);
    // The sound lasts 0.1 seconds and had played 32 ms before the pause, so 200 ms are more than
    // enough for it to end once the pause is over.
    engine.advance(200);
    EXPECT_FALSE(player.playing());
}

// The first try finds none, as while the sound server starts again.
TEST(AudioOutput, a_device_plays_on_its_own_thread_once_there_is_one) {
    SDL_setenv("SDL_AUDIODRIVER", "none", 1);
    Clock clock;
    Schedule schedule(clock);
    Workers workers(1);
    AudioOutput output(schedule);
    output.open_device(workers);
    // Opening is handed to the worker, so it needs a moment to fail. The update(1) below then lets
    // a second go by for the output, after which it may try again with a driver that exists.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    output.update(0);
    SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
    output.update(1);
    Player first(output), second(output, PLACED);
    int ends = 0;
    first.finished.connect(first, [&] { ++ends; });
    first.play(ogg(tone(440, 0.3)));
    const auto start = clock.ms();
    for (int frame = 0; ends == 0 && clock.ms() - start < 10'000; ++frame) {
        // Every third frame cuts the second player off, in turn with a compressed sound and a
        // steady one, while the device's thread may be reading from it.
        if (frame % 3 == 0) second.play(frame % 2 ? steady() : ogg(tone(300, 0.2)), Loop::yes);
        second.set_pitch(1 + frame % 5);
        output.update(0);
        schedule.run_deferred_round();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_EQ(ends, 1);
    // The sound of 0.3 seconds has to take about that long in real time. The 50 ms less allow for
    // a device that fetches its samples ahead.
    EXPECT_GE(clock.ms() - start, 250);
}

// A full disk ends a device that writes to a file, as if its plug was pulled out.
TEST(AudioOutput, is_heard_on_the_next_device_when_one_is_lost) {
    const TestFolder folder;
    const auto heard = folder.path / "heard";
    // SDL's disk driver writes what it plays to this name. As a link to /dev/full each write
    // fails; once the link is removed, the next device can make a plain file of the same name.
    std::filesystem::create_symlink("/dev/full", heard);
    SDL_LogSetPriority(SDL_LOG_CATEGORY_AUDIO, SDL_NUM_LOG_PRIORITIES);  // none
    SDL_setenv("SDL_AUDIODRIVER", "disk", 1);
    SDL_setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1);
    bool lost = false;
    log::Catcher catcher([&](const log::Entry& entry) { lost |= entry.text.ends_with("is lost"); });

    Clock clock;
    Schedule schedule(clock);
    Workers workers(1);
    AudioOutput output(schedule);
    Player player(output);
    player.play(steady(), Loop::yes);
    output.open_device(workers);
    wait_until([&] {
        output.update(0);
        return lost;
    });
    std::filesystem::remove(heard);
    wait_until([&] {
        output.update(0);
        std::ifstream file(heard);
        // Any byte other than 0 is enough, as the steady sound is still looping and silence would
        // be all zeros.
        return std::any_of(std::istreambuf_iterator(file), {}, [](char c) { return c != 0; });
    });
    // The variable outlives this test, so the disk driver must not stay chosen for those that run
    // after it.
    SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
}

}  // namespace
}  // namespace kv
