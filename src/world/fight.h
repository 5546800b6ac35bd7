#pragma once

#include <array>
#include <optional>

namespace kv {

// How heavy fights are for this device, from 0 to 2. Others shed work by the level. It rises while
// frames stay slow with many players or effects in sight, and falls when they are fast again.
class Fight {
public:
    static constexpr int MAX_LEVEL = 2;

    explicit Fight(std::optional<int> forced_level = {});  // for tests of the heavy looks

    int players = 0;  // in sight; the crowd tells
    int fx = 0;       // live effects; their engine tells in every frame

    int level() const { return level_; }
    float fps() const { return frame_s_ > 0 ? 1 / frame_s_ : 0; }

    // For a cap of frames a second, 0 for none: below the first two the level leaves 0 and 1, above
    // the third it falls.
    static std::array<float, 3> fps_thresholds(int frame_cap);

    bool tick(float seconds, int frame_cap);  // whether the level has changed

private:
    bool rise(float seconds);
    bool fall(float seconds, bool loaded);

    static constexpr float HOLD_BASE_S = 8, HOLD_MAX_S = 64;

    const std::optional<int> forced_;
    int level_ = 0;
    float frame_s_ = 0;  // smoothed; 0: nothing measured
    float elapsed_ = 0;
    float up_s_ = 0, down_s_ = 0;    // how long it could have risen or fallen
    float down_hold_ = HOLD_BASE_S;  // how long it takes under load
    std::optional<float> since_fall_;
};

}  // namespace kv
