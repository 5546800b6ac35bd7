#pragma once

#include <map>

#include "effects/effects.h"

namespace kv {

struct Die;
struct FishingEnd;
struct FishingFightUpdate;
struct FishingStart;
struct TeleportNotice;

// Air that swimmers let out, and the floats of those who fish.
class WaterFx : public Node {
public:
    explicit WaterFx(Effects& effects);

    void ready() override;

private:
    struct Bobber {
        HeldFx glow;  // at night
        Vec3 at;
    };

    void pass();
    void bubble(Actor& actor);
    void take_start(const FishingStart& start);
    void take_end(const FishingEnd& end);
    void take_death(const Die& death);
    void take_teleport(const TeleportNotice& notice);
    void take_fight(const FishingFightUpdate& fight);

    Effects& effects_;
    std::map<std::int32_t, Bobber> bobbers_;  // by who fishes
    std::map<Id, std::int64_t> bubble_next_;  // ms, by actor
};

}  // namespace kv
