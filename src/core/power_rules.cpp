/*
 * Works out the frame cap and the 3D scale from plain values; ThermalCap alone remembers something
 * between calls.
 */
#include "core/power_rules.h"

#include <algorithm>
#include <cmath>

namespace kv {

int frame_cap(const FrameCapCase& now) {
    constexpr int IDLE = 30, LOADING = 60, BACKGROUND = 10;
    if (now.background) return BACKGROUND;
    int cap = now.wanted;
    if (now.idle) cap = std::min(cap, IDLE);
    // After idle, so that loading lifts the cap again: 120 wanted becomes 30, then 60, and a
    // thermal cap of 45 still wins.
    if (now.loading) cap = std::max(cap, LOADING);
    return now.thermal_cap > 0 ? std::min(cap, now.thermal_cap) : cap;
}

float scale_3d(const Scale3dCase& now) {
    constexpr float LEAST = 0.7f, ENOUGH_PIXELS = 1080;
    if (!now.allowed) return 1;
    const int percent = now.percent.value_or(100);
    float scale = percent > 0 ? std::clamp(percent / 100.0f, LEAST, 1.0f) : 1;
    // A short side of 1440 gives 1080 / 1440 = 0.75; 2160 gives 0.5, raised to 0.7.
    if (!now.percent && now.gfx_quality < 2 && now.short_side > ENOUGH_PIXELS)
        scale = std::max(ENOUGH_PIXELS / now.short_side, LEAST);
    return std::round(scale * 100) / 100;
}

int ThermalCap::cap_of(int status) {
    constexpr int SEVERE = 3, CAPS[] = {60, 45, 30};
    return status < SEVERE ? 0 : CAPS[std::min(status - SEVERE, 2)];
}

bool ThermalCap::update(int status) {
    constexpr int COOL_FOR = 120;
    const int old_cap = cap();
    const bool same = cap_of(status) == old_cap;
    // From status 4 to 3 the cap stays 45 for eleven readings and becomes 60 at the twelfth, when
    // 12 * 10 reaches 120. A reading that fits the old cap starts the count anew.
    if (!same && status < status_ && (cooling_ += PERIOD) < COOL_FOR) return false;
    cooling_ = 0;
    status_ = status;
    return !same;
}

}  // namespace kv
