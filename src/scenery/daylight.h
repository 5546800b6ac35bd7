#pragma once

#include "engine/base/colour.h"
#include "engine/base/geometry.h"

namespace kv {

// What light there is at some time of the day.
struct Daylight {
    Vec3 to_light{0, 1, 0};  // the sun, or the moon at night
    Vec3 light{0}, ambient{0};
    Vec3 zenith{0}, horizon{0};  // of the sky; the fog has the colour of the horizon
    float stars = 0;             // from 0 to 1
    float cover = 0;             // of the sky by clouds, likewise

    static Daylight at(double hour);  // of a clear day

    Daylight mixed(const Daylight& other, float share) const;
    // Under a closed cover of clouds, by a share from 0 to 1.
    Daylight overcast(float share) const;
};

}  // namespace kv
