#pragma once

#include <deque>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/audio/player.h"
#include "engine/base/node.h"
#include "sound/ambient_emitters.h"
#include "sound/near_squares.h"

namespace kv {

class Audio;
class World;

// Lets the land around the player be heard: six of its sources at a time, others as soon as they
// matter more.
class Ambience : public Node {
public:
    Ambience(Audio& audio, World& world);

    std::string describe() const;  // what sounds now, for the log
    bool is_night() const;

    void ready() override;
    void update(double dt) override;

private:
    using Key = AmbientCandidate::Key;

    struct Voice {
        explicit Voice(AudioOutput& output);

        Player player;
        std::optional<Key> source;
        std::string sound;
        double target;  // dB
    };

    void step();
    void muffle(std::vector<AmbientCandidate>& sorted, Vec3 ear);
    float look(Vec3 from, Vec3 to) const;
    bool start(const AmbientCandidate& candidate, double volume);  // false: all voices are taken
    bool is_due(const AmbientCandidate& candidate, double length);
    Voice* free_voice();

    Audio& audio_;
    World& world_;
    std::deque<Voice> voices_;
    NearSquares<AmbientSquare> squares_;
    std::map<Key, std::int64_t> next_try_ms_;  // of those that sound by chance
    int notes_ = 0;                            // of starts, in the log
    struct Passage {
        float share;  // of the sound that comes through what lies between
        std::int64_t ms;
    };
    std::map<Key, Passage> passages_;
};

}  // namespace kv
