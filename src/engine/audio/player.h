#pragma once

#include <limits>
#include <memory>

#include "engine/audio/sound.h"
#include "engine/base/geometry.h"
#include "engine/base/object.h"
#include "engine/base/signal.h"

namespace kv {

class AudioOutput;
struct Playback;

// How the place of a sound is heard. Without panning a sound is flat and keeps its two sides.
struct Hearing {
    float panning = 0;                                     // 1: from the side only one ear hears it
    float near = std::numeric_limits<float>::infinity();   // full volume up to here, then near / d
    float reach = std::numeric_limits<float>::infinity();  // silent from here on
};

enum class Loop { no, yes };

// Plays one sound at a time, in real time. Main thread.
class Player : public Object {
public:
    explicit Player(AudioOutput& output, Hearing hearing = {});
    ~Player() override;

    // A sound that still plays is cut off.
    void play(SoundPtr sound, Loop loop = Loop::no, double offset_seconds = 0);
    void stop();

    bool playing() const;
    double position() const;                          // seconds into the sound
    const SoundPtr& sound() const { return sound_; }  // the last one, whether it plays or not

    double volume() const { return volume_; }
    void set_volume(double db);    // silent from -80 dB down, but it plays on
    void set_pitch(double scale);  // 0.3 to 3
    void set_place(Vec3 place);

    Signal<> finished;  // at the end of a frame; neither after `stop` nor for loops

private:
    friend class AudioOutput;

    void steer();  // tells the mixer how loud and how fast
    void end();

    AudioOutput& output_;
    const Hearing hearing_;
    SoundPtr sound_;
    std::unique_ptr<Playback> playback_;
    double start_ = 0;  // seconds
    Loop loop_ = Loop::no;
    double volume_ = 0;
    double pitch_ = 1;
    Vec3 place_{0};
};

}  // namespace kv
