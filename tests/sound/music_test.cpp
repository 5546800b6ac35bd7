/*
 * Plays tracks through Music and checks which one is current and how loud it sounds. The fixture
 * writes the tracks as pure tones, and the index maps track names to files and zones to track
 * names. Requests come from play() or from walk_to(), which reports a place in the world; files
 * are loaded by workers, so a test either waits for a track or stores its sound in the cache
 * first. Playing time passes in steps of advance().
 */
#include "sound/music.h"

#include <complex>

#include "engine/base/json.h"
#include "support/sound_engine.h"

namespace kv {
namespace {

// Zones in the world: "harbour" with one track around x = 0, "cave" with another around x = 1000,
// "ruins" with a track whose file is missing around x = 2000.
constexpr std::string_view INDEX = R"({"music": {
    "tracks": {"calm": "music/a.ogg", "dark": "music/b.ogg", "lost": "music/lost.ogg"},
    "zones": {"20_18": [
        {"name": "harbour", "vol": 1, "aabb": [[0, 0, 0], [100, 9, 9]], "tracks": ["calm"]},
        {"name": "cave", "vol": 1, "aabb": [[1000, 0, 0], [1100, 9, 9]], "tracks": ["dark"]},
        {"name": "ruins", "vol": 1, "aabb": [[2000, 0, 0], [2100, 9, 9]], "tracks": ["lost", "calm"]}
    ]}}})";

class MusicTest : public testing::Test {
protected:
    // Each member uses those above it, so the order of declaration matters: music is made last and
    // destroyed first.
    SoundEngine engine;
    SoundCache sounds{engine.files, engine.workers, engine.folder};
    AudioIndex index{std::make_shared<const Value>(parse_json(INDEX, "index"))};
    Music music{engine.audio, sounds, engine.workers, engine.chance, index};

    MusicTest() {
        // The pitches, 200 and 500, let heard() tell the tracks apart, and tests of a track's end
        // count on the length of 4 seconds.
        engine.write("music/a.ogg", 200, 4);
        engine.write("music/b.ogg", 500, 4);
        engine.write("music/night song.ogg", 300, 4);
    }

    // Moves in whole steps of 16 ms and rounds up: advance(1) passes 16 ms, advance(750) passes 47
    // steps or 752 ms.
    void advance(double ms) {
        for (; ms > 0; ms -= 16) {
            music.update(0.016);
            engine.frame(16);
        }
    }
    // Gives the workers real time to load. Each try also plays 16 ms, so the track may have run
    // for a while when this returns.
    void wait_for(std::string_view track) {
        wait_until([&] {
            advance(1);
            return music.current() == track;
        });
    }
    // The seconds are only reported to the zones; nothing is played meanwhile. That lets a test
    // skip a long pause in one call.
    void walk_to(float x, double seconds = 1) { music.update_zone({x, 1, 1}, seconds); }
    // How loud each of the two test tracks is now, from 0 to about 0.5.
    std::pair<double, double> heard() {
        const auto samples = engine.audio.render(100);
        // Correlates one channel with a wave of the given pitch. Samples of both channels
        // alternate, so i is twice the frame number and the angle has pi instead of two pi. A sine
        // of amplitude A sums up to A * size / 4, hence the factor 4.
        const auto level = [&](double hertz) {
            std::complex<double> sum;
            for (std::size_t i = 0; i < samples.size(); i += 2)
                sum += std::polar(1.0, std::numbers::pi * hertz * i / Mixer::RATE) *
                       static_cast<double>(samples[i]);
            return 4 * std::abs(sum) / samples.size();
        };
        return {level(200), level(500)};
    }
};

TEST_F(MusicTest, tracks_cross_fade) {
    // With both files in the cache no loading time blurs the fades measured below.
    for (const char* path : {"music/a.ogg", "music/b.ogg"}) sounds.store(path, sounds.load(path));
    music.set_volume(1);
    music.play("calm", Loop::yes);
    advance(1600);
    EXPECT_NEAR(heard().first, 0.5, 0.05);

    music.play("dark", Loop::yes);
    advance(750);
    const auto [old_track, new_track] = heard();  // half-way: -40 and -20 dB
    // From 0.5, -40 dB is a factor of 0.01 and leaves 0.005; -20 dB is a factor of 0.1 and leaves
    // 0.05.
    EXPECT_NEAR(old_track, 0.005, 0.003);
    EXPECT_NEAR(new_track, 0.05, 0.02);
    advance(800);
    EXPECT_LT(heard().first, 1e-3);
    EXPECT_NEAR(heard().second, 0.5, 0.05);
}

TEST_F(MusicTest, only_the_last_of_several_requests_starts) {
    music.play("calm");
    music.play("dark", Loop::yes);
    wait_for("dark");
    music.play("dark", Loop::yes, "server");  // goes on
    EXPECT_EQ(music.current(), "dark");
    // An empty name stops the music. No track is current from then on, though the sound still
    // needs time to fade.
    music.play("");
    EXPECT_EQ(music.current(), "");
    advance(1600);
    EXPECT_LT(heard().second, 1e-3);
}

TEST_F(MusicTest, a_track_without_an_entry_is_a_file_with_a_plain_name) {
    // Lies outside the music folder, where "../secret" would lead if names were used as paths
    // unchecked.
    engine.write("secret.ogg");
    music.play("Night Song");
    wait_for("Night Song");
    for (const char* track : {"../secret", "/a", "a/", "a.b", "no such file"}) {
        // Gives each bad name something to stop; otherwise the silence left by the one before
        // would pass the check.
        music.play("Night Song");
        music.play(track);
        EXPECT_EQ(music.current(), "") << track;
    }
}

TEST_F(MusicTest, no_volume_stops_a_track_and_remembers_it) {
    music.play("calm", Loop::yes);
    wait_for("calm");
    music.set_volume(0);
    EXPECT_EQ(music.current(), "");
    advance(50);
    // Nobody calls play() again: the volume alone has to bring the track back.
    music.set_volume(0.5);
    EXPECT_EQ(music.current(), "calm");
}

TEST_F(MusicTest, follows_the_zones) {
    walk_to(0);
    wait_for("calm");
    walk_to(500);  // outside: fades out
    EXPECT_EQ(music.current(), "");

    music.play("dark", Loop::no, "server");
    wait_for("dark");
    // The harbour doesn't list "dark", so entering it replaces the server's track.
    walk_to(0);
    wait_for("calm");
    // Now the server's track begins inside the zone, and leaving the zone must not end it.
    music.play("dark", Loop::no, "server");
    walk_to(500);
    EXPECT_EQ(music.current(), "dark");  // the server's track goes on
    walk_to(1050);
    walk_to(500);  // the cave lists it, so it has become the cave's
    EXPECT_EQ(music.current(), "");
}

TEST_F(MusicTest, a_pause_follows_the_end_of_a_track) {
    for (const char* path : {"music/a.ogg", "music/b.ogg"}) sounds.store(path, sounds.load(path));
    walk_to(0);
    wait_for("calm");
    advance(4200);
    EXPECT_EQ(music.current(), "");
    // Brackets the length of the pause: still quiet after 19 seconds, over after 19 + 41 = 60.
    walk_to(0, 19);
    EXPECT_EQ(music.current(), "");
    walk_to(0, 41);
    EXPECT_EQ(music.current(), "calm");

    music.play("dark", Loop::no, "server");
    wait_for("dark");
    advance(4200);
    // After a track of the server the pause is shorter: quiet at 2.9 seconds, over at 2.9 + 7.1 =
    // 10.
    walk_to(0, 2.9);
    EXPECT_EQ(music.current(), "");
    walk_to(0, 7.1);
    EXPECT_EQ(music.current(), "calm");
}

TEST_F(MusicTest, a_track_that_ends_while_the_next_one_loads_does_not_take_it_along) {
    sounds.store("music/a.ogg", sounds.load("music/a.ogg"));
    music.play("calm");
    // 249 steps make 3984 ms, just short of the track's end at 4000.
    advance(3980);
    music.play("dark", Loop::yes, "server");
    engine.advance(100);  // the end comes before the loaded track is taken
    advance(100);
    wait_until([&] {
        advance(1);
        // While the file is not loaded, find() returns an empty optional, which equals no pointer,
        // not even a null one.
        return sounds.music == sounds.find("music/b.ogg");
    });
    EXPECT_EQ(music.current(), "dark");
}

TEST_F(MusicTest, a_missing_track_does_not_silence_its_zone) {
    for (int seed = 0; seed < 8; ++seed) {  // some begin with the missing one
        engine.chance.seed(seed);
        // Leaves the zone first, so that each seed enters it anew.
        walk_to(500);
        wait_until([&] {
            advance(1);
            // A minute per try outlasts any pause between tracks.
            walk_to(2050, 60);
            return music.current() == "calm";
        });
    }
}

}  // namespace
}  // namespace kv
