#pragma once

#include <array>
#include <string>

#include "engine/audio/output.h"
#include "engine/base/chance.h"
#include "engine/base/errand.h"
#include "sound/audio_index.h"
#include "sound/music_zones.h"
#include "sound/sound_cache.h"

namespace kv {

double to_db(double volume);  // of a volume from 0 to 1

// One track at a time, on two players that cross-fade. Who asked for a track is its source:
// "login", "charselect", "create", "server" or "zone:" with the zone's key.
class Music : public Object {
public:
    Music(AudioOutput& output, SoundCache& sounds, Workers& workers, Chance& chance,
          const AudioIndex& index);

    // An unknown or empty track ends the music. The running one starts anew only when told so.
    enum class Restart { no, yes };
    void play(std::string_view track, Loop loop = Loop::no, std::string source = "",
              Restart restart = Restart::no);
    std::string current() const;  // "" while nothing plays

    double volume() const { return volume_; }
    void set_volume(double volume);  // 0 stops the track, but it is remembered

    void update(double real_seconds);  // in each frame, after the cache has collected
    // Follows the own character, whose place is in server units, through the world's music zones.
    void update_zone(Vec3 place, double seconds);

    bool debug = false;

private:
    struct Voice {
        explicit Voice(AudioOutput& output) : player(output) {}

        Player player;
        bool fading = false;
        double target = 0;  // dB
        double speed = 0;   // dB a second
    };

    std::string path_of(std::string_view track) const;
    void load_wanted();
    void start(const SoundPtr& sound);
    void stop();
    void ended();
    void fade(Voice& voice, double target);
    void enter_zone(const MusicZone* zone, std::string key);
    void play_zone();
    bool from_zone() const { return source_.starts_with("zone:"); }

    SoundCache& sounds_;
    Chance& chance_;
    const AudioIndex& index_;
    std::array<Voice, 2> voices_;
    Voice* current_ = &voices_[0];
    double volume_ = 0.6;

    std::string track_;
    Loop loop_ = Loop::no;
    std::string source_;

    std::string wanted_;  // the path of the track, while it is being loaded
    Errand<std::pair<std::string, SoundPtr>> loading_;

    MusicZones zones_;
    std::string zone_key_;
    Value::List zone_tracks_;
    Loop zone_loop_ = Loop::no;
    double pause_ = 0;  // seconds before the zone's next track
};

}  // namespace kv
