#pragma once

#include "engine/base/node.h"
#include "engine/files/config_file.h"
#include "faces/preparation.h"
#include "faces/sound.h"
#include "sound/audio_index.h"
#include "sound/effect_players.h"
#include "sound/music.h"
#include "sound/sound_cache.h"

namespace kv {

class JsonCache;

// What is heard in one screen of the program, and how loud. Without an index of sounds it stays
// silent, and nobody finds it by "faces/sound.h".
class Audio : public Node, public Volumes, public SoundBoard, public Preparation {
public:
    explicit Audio(Tree& tree);
    static void read_ahead(JsonCache& files);  // what it needs; any thread

    static constexpr auto FOLDER = "world:/audio/";

    const AudioIndex index;
    SoundCache sounds;
    EffectPlayers effects;
    Music music;
    const bool debug;  // tells in the log what it does

    float music_volume() const override { return static_cast<float>(music.volume()); }
    float sfx_volume() const override { return static_cast<float>(effects.volume); }
    void set_music_volume(float share) override;
    void set_sfx_volume(float share) override;

    void click() override;
    void play_event(const std::string& name) override;
    void play_theme(std::string_view screen, std::string_view people) override;

    // --- for the loading screen ---

    const char* what() const override;
    int waiting() const override { return sounds.pending(); }
    float progress() const override;
    void set_fast(bool) override {}

    void ready() override;
    void update(double dt) override;
    void exit() override;

private:
    void save_soon(const char* volume, double share);
    void save();
    void trim();

    ConfigFile settings_;
    Timer saving_;
    bool unsaved_ = false;
};

}  // namespace kv
