#pragma once

#include "engine/base/node.h"
#include "engine/render/mesh.h"
#include "scenery/daylight.h"

namespace kv {

struct ClientSetTime;
struct Surroundings;

// The game's clock, and the light of its hours. It stands still while it is not updating.
class DayNight : public Node {
public:
    // What follows the light; the materials are those of the sky and the water.
    DayNight(Surroundings& world, MaterialPtr sky, MaterialPtr water);

    double minutes = 12 * 60;  // of the game's day
    double rate = 6;           // game minutes in a real one
    double hour() const { return minutes / 60; }

    float clouds = 0;          // from 0, a clear day, to 1, a closed cover
    bool under_water = false;  // the eye
    // In clear weather, in scene units ahead.
    struct {
        float begin = 90, end = 175;
    } fog;

    Daylight target() const;  // for now
    const Daylight& shown() const { return shown_; }
    void apply(const Daylight& light);  // at once

    // Groups of nodes: lights of the night, and batches with lit windows or lanterns.
    static constexpr const char *LANTERNS = "lanterns", *SHINING = "shining";

    void enter() override;
    void update(double dt) override;

private:
    void take_time(const ClientSetTime& time);
    void light_lanterns();

    Surroundings& world_;
    const MaterialPtr sky_, water_;
    Daylight shown_;
    bool pinned_ = false;  // by a test hook
    double since_ = 0;     // seconds since the light changed last
};

}  // namespace kv
