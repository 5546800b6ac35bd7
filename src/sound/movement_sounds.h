#pragma once

#include <set>
#include <string>
#include <tuple>

#include "engine/base/errand.h"
#include "engine/base/node.h"
#include "sound/clip_sounds.h"

namespace kv {

class Audio;
class Footing;
class World;
struct Actor;

// Lets those near the player be heard as they move: their steps, and what belongs to the moments of
// their clips.
class MovementSounds : public Node {
public:
    MovementSounds(Audio& audio, World& world, Footing& footing);

    bool has_sound(Actor& actor, const std::string& clip) const;  // other than steps

    void ready() override;
    void update(double dt) override;

private:
    const ClipSounds::Model* model_of(Actor& actor) const;
    const ClipSounds::Marks* marks_of(Actor& actor, const std::string& clip) const;
    void walk(Actor& actor, bool runs);
    void follow(Actor& actor);
    void prefetch(const Actor& actor, const ClipSounds::Model& model);
    void play(Actor& actor, const std::string& clip, const ClipSound& mark);

    Audio& audio_;
    World& world_;
    Footing& footing_;
    ClipSounds sounds_;
    Errand<ClipSounds> reading_;
    std::set<std::tuple<const ClipSounds::Model*, std::string, std::string>> read_ahead_;
    int look_ = 0;                   // one a frame
    int noted_ = 0, own_noted_ = 0;  // in the log
};

}  // namespace kv
