#pragma once

#include <array>

#include "engine/audio/player.h"
#include "engine/base/errand.h"
#include "engine/base/node.h"
#include "scenery/square_loader.h"

namespace kv {

class BatchNode;
class DayNight;
class World3D;

// Rain and snow around the camera, in the squares where they fall.
class Weather : public Node {
public:
    Weather(World3D& world, const SquareLoader& squares, DayNight& day_night);

    void apply_quality();  // after a change of it, or of the setting "weather"

    Fall fall() const { return fall_; }           // what falls, or fell last
    float strength() const { return strength_; }  // of it, from 0 to 1

    void enter() override;
    void update(double dt) override;

private:
    Fall due() const;
    void sound();
    const MaterialPtr& material() const { return fall_ == Fall::snow ? snow_ : rain_; }

    World3D& world_;
    const SquareLoader& squares_;
    DayNight& day_night_;
    const MaterialPtr rain_, snow_;
    BatchNode& drops_;
    int drops_wanted_ = 0, drops_made_ = 0;
    bool allowed_ = false;
    Fall forced_ = Fall::none;  // by a test hook
    Fall fall_ = Fall::none;
    float strength_ = 0;
    Player patter_;
    SoundPtr rain_loop_;
    bool asked_for_loop_ = false;
    Errand<SoundPtr> reading_;
};

}  // namespace kv
