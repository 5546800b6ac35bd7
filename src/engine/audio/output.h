#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/audio/device.h"
#include "engine/audio/mixer.h"
#include "engine/audio/player.h"
#include "engine/base/errand.h"
#include "engine/base/schedule.h"

namespace kv {

// The ears of the player.
struct Listener {
    Vec3 at{0};
    Vec3 right{1, 0, 0};  // of length 1
};

// Lets players be heard. Until a device is open the clock drives the mixer and the samples are
// thrown away, so that sounds advance and end all the same. Main thread.
class AudioOutput {
public:
    explicit AudioOutput(Schedule& schedule) : schedule_(schedule) {}
    ~AudioOutput();

    // May take half a second, and nobody waits for it. Whenever there is none, or it is lost, the
    // next one that appears serves.
    void open_device(Workers& workers);
    void set_paused(bool paused);  // everything holds

    // Set in each frame by the owner of the camera. Without one, places are not heard.
    std::optional<Listener> listener;

    void update(double real_seconds);  // once a frame, after the listener was set

    // For tests: the next samples, left and right in turns. Only without a device.
    std::vector<float> render(double ms);

private:
    friend class Player;

    std::shared_ptr<Source> source(const SoundPtr& sound, std::int64_t start, Loop loop);
    void mix_next(double seconds, std::vector<float>& samples);
    void watch_device(double real_seconds);
    void start_opening();

    Schedule& schedule_;
    std::vector<Player*> players_;
    std::vector<std::unique_ptr<Playback>> stopping_;  // until the mixer lets go of them
    Mixer mixer_;
    Streams streams_;
    std::unique_ptr<AudioDevice> device_, lost_;
    using Opened = Result<std::unique_ptr<AudioDevice>>;
    std::optional<Errand<Opened>> opening_;  // after the lost one has closed
    double next_try_ = 0, pause_ = 0;        // seconds
    bool paused_ = false;
    std::vector<float> unheard_;
};

}  // namespace kv
