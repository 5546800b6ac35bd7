#pragma once

#include <deque>
#include <string>

#include "engine/audio/player.h"
#include "engine/base/tree.h"
#include "sound/pcm_cache.h"
#include "sound/sound_cache.h"

namespace kv {

class Chance;
class FrameProf;

// Plays the sounds of what happens: 20 at places in the world and 6 flat ones. Decides who is heard
// when there are too many. Main thread.
class EffectPlayers {
public:
    EffectPlayers(Tree& tree, SoundCache& sounds);

    struct How {
        double volume = 1;
        double jitter = 0.04;  // of the pitch, either way
        bool own = false;      // the player's character does it, who is heard before others
    };
    void play_at(const std::string& ref, Vec3 place, const How& how);
    void play(const std::string& ref, double volume = 1);

    double volume = 0.8;  // of all, from 0 to 1
    int fight_level = 0;  // from 0 to 2: how few may sound at once
    PcmCache pcm;
    bool debug = false;

    int playing() const;

private:
    struct Placed {
        explicit Placed(AudioOutput& output);

        Player player;
        std::string path;
        bool own = false;
    };

    void fetch(const std::string& ref, SoundCache::Use use);
    void begin_at(const std::string& ref, Vec3 place, const How& how, const SoundPtr& sound);
    Placed* choose(const std::string& path, bool own);  // null: this one is not heard
    void note(const std::string& ref);

    AudioOutput& output_;
    SoundCache& sounds_;
    Chance& chance_;
    FrameProf& frames_;
    const Clock& clock_;
    std::deque<Placed> placed_;
    std::deque<Player> flat_;
    int played_ = 0;
};

}  // namespace kv
