#pragma once

#include <optional>

// What the governor decides, as functions of what it sees.
namespace kv {

struct FrameCapCase {
    int wanted = 60;  // by the player's settings
    bool idle = false, loading = false, background = false;
    int thermal_cap = 0;  // 0: cool enough
};
int frame_cap(const FrameCapCase& now);  // frames a second

struct Scale3dCase {
    std::optional<int> percent;  // none: the player never chose
    bool allowed = true;
    int gfx_quality = 1;
    float short_side = 0;  // of the window, in pixels
};
float scale_3d(const Scale3dCase& now);  // 0.7 to 1, in whole percents

// The cap for a phone that grows hot. It comes at once and goes after a while of cooler readings.
class ThermalCap {
public:
    static constexpr int PERIOD = 10;  // seconds between readings

    bool update(int status);  // 0, cool, to 6; whether the cap has changed
    int cap() const { return cap_of(status_); }
    int status() const { return status_; }

private:
    static int cap_of(int status);

    int status_ = 0;
    int cooling_ = 0;  // seconds
};

}  // namespace kv
