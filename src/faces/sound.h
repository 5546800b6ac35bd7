#pragma once

namespace kv {

// How loud the game is, from 0 to 1. A service of the tree while there is something to be heard:
// `tree().provide<Volumes>(*this)`.
struct Volumes {
    virtual float music_volume() const = 0;
    virtual float sfx_volume() const = 0;
    virtual void set_volumes(float music, float sfx) = 0;  // for good

protected:
    ~Volumes() = default;
};

}  // namespace kv
