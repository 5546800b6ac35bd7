/*
 * Runs Audio with a real index and small encoded files, and reaches it through the services that
 * screens use: Volumes for the two loudness settings and SoundBoard for clicks, events and themes.
 * Volume changes are saved to a config file after a pause, or at once when the program may be
 * about to go. Music and samples are prepared in the background, so the tests draw frames until
 * they are ready.
 */
#include "sound/audio.h"

#include "engine/files/config_file.h"
#include "sampleworld/ogg_writer.h"
#include "support/test_client.h"
#include "support/tones.h"
#include "support/wait_until.h"
#include "support/world_files.h"

namespace kv {
namespace {

class AudioTest : public testing::Test {
protected:
    TestClient client;
    WorldFiles content{client.files};
    Ref<Audio> audio;

    AudioTest() {
        // The index is written before open(), because without one Audio does not offer its
        // services.
        content.write("audio/index.json", R"({
            "ui": {"click": "click"}, "events": {"levelup": "cheer"},
            "music": {"login": "calm", "create": {"elf": "woods"},
                      "tracks": {"calm": "music/calm.ogg", "woods": "music/woods.ogg"}}})");
        for (const char* path : {"sfx/click", "sfx/cheer", "music/calm", "music/woods"})
            content.write(fmt::format("audio/{}.ogg", path),
                          text_of(encode_ogg(tone(440, 0.5, 8000))));
        open();
    }
    // Called again by the test that frees Audio, to see that a new one reads back what was saved.
    void open() { audio = client.tree.root().make<Audio>(client.tree); }
    void wait_for(std::string_view track) {
        wait_until([&] {
            client.frame(1);
            return audio->music.current() == track;
        });
    }
    Volumes& volumes() { return client.tree.root().service<Volumes>(); }
    SoundBoard& board() { return client.tree.root().service<SoundBoard>(); }
    // Loads the file anew at each call, so it shows what is stored and not what Audio has in
    // memory.
    ConfigFile saved() {
        ConfigFile file;
        file.load(client.files, "user:/audio.cfg");
        return file;
    }
};

TEST_F(AudioTest, the_volumes_are_saved_once_the_player_lets_go) {
    EXPECT_FLOAT_EQ(volumes().music_volume(), 0.6f);
    EXPECT_FLOAT_EQ(volumes().sfx_volume(), 0.8f);
    volumes().set_music_volume(0.25f);
    client.advance(400);
    // The second change starts the wait afresh: 800 ms after the first one nothing is saved yet,
    // but 600 ms after the last one it is. The value 2 is cut to 1.
    volumes().set_music_volume(0.5f);
    volumes().set_sfx_volume(2);
    client.advance(400);
    EXPECT_FALSE(saved().has("audio", "music"));
    client.advance(200);
    EXPECT_EQ(saved().get("audio", "music").as_real(), 0.5);
    EXPECT_EQ(saved().get("audio", "sfx").as_real(), 1);

    // Somebody else writes the same file meanwhile. A later change of the music must then write
    // the music alone; saving both would put the 1 from memory back over the 0.3.
    ConfigFile of_another_game = saved();
    of_another_game.set("audio", "sfx", 0.3);
    of_another_game.save_soon(client.files, "user:/audio.cfg");
    volumes().set_music_volume(0.7f);
    client.advance(600);
    EXPECT_EQ(saved().get("audio", "sfx").as_real(), 0.3);
}

TEST_F(AudioTest, nothing_is_lost_when_the_screen_or_the_program_goes) {
    // In none of these cases does the waiting time pass, so what is found in the file was saved by
    // the end itself.
    const std::function<void()> ends[] = {
        [&] { client.tree.leaving.emit(); },
        [&] { client.window.input.push(Notice::paused), client.frame(0); },
        [&] { audio->free_now(), open(); },
    };
    float volume = 0.1f;
    for (const auto& end : ends) {
        // The service is looked up each time, since the last of the ends replaces the Audio behind
        // it.
        volumes().set_music_volume(volume);
        end();
        EXPECT_FLOAT_EQ(static_cast<float>(saved().get("audio", "music").as_real()), volume);
        volume += 0.1f;
    }
    EXPECT_FLOAT_EQ(volumes().music_volume(), 0.3f);
}

TEST_F(AudioTest, screens_have_their_music) {
    board().play_theme("login");
    wait_for("calm");
    board().play_theme("create", "elf");
    wait_for("woods");
    board().play_theme("charselect");  // the index has none, so it goes on
    EXPECT_EQ(audio->music.current(), "woods");
}

TEST_F(AudioTest, without_effects_the_music_plays_on) {
    board().click();
    board().play_event("levelup");
    wait_until([&] {
        client.frame(1);
        return audio->effects.playing() == 2;
    });
    // This is longer than the half-second sounds, so that they do not confuse the count after the
    // next click.
    client.advance(600);
    volumes().set_sfx_volume(0);
    board().play_theme("login");
    board().click();
    EXPECT_EQ(audio->effects.playing(), 0);
    wait_for("calm");
}

TEST_F(AudioTest, short_memory_empties_the_samples_once) {
    PcmCache& samples = audio->effects.pcm;
    const auto play = [&](const char* path) {
        // The sample is prepared in the background, and the cache grows some frames later; hence
        // the wait for its first bytes.
        samples.twin(path, *Sound::from_ogg(encode_ogg(tone(440, 0.1, 8000))));
        wait_until([&] {
            client.frame(1);
            return samples.bytes() > 0;
        });
    };
    play("step");
    client.core.device.set_memory_low(true);
    client.frame();
    EXPECT_EQ(samples.bytes(), 0);
    play("stone");
    // Memory is still low, but the cache was already emptied for it. Doing so at each repeated
    // sweep would throw away samples that have just been prepared.
    MemoryWatch::Sweep repeated;
    client.core.memory.sweep.emit(repeated);
    EXPECT_GT(samples.bytes(), 0);
}

TEST(Audio, without_an_index_nobody_finds_it) {
    TestClient client;
    // The missing index must be reported with one warning, and the frame below must still run
    // without the services.
    client.expected_warnings = 1;
    client.tree.root().make<Audio>(client.tree);
    EXPECT_FALSE(client.tree.find_service<Volumes>());
    client.frame();
}

}  // namespace
}  // namespace kv
