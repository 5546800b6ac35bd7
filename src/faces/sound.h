#pragma once

#include <string>
#include <string_view>

namespace kv {

// How loud the game is, from 0 to 1. A service of the tree while there is something to be heard:
// `tree().provide<Volumes>(*this)`.
struct Volumes {
    virtual float music_volume() const = 0;
    virtual float sfx_volume() const = 0;
    virtual void set_music_volume(float share) = 0;  // for good
    virtual void set_sfx_volume(float share) = 0;

protected:
    ~Volumes() = default;
};

// What others let be heard, by names that the content's index of sounds knows. A service, too.
struct SoundBoard {
    virtual void click() = 0;                              // a choice was taken
    virtual void play_event(const std::string& name) = 0;  // "sys_fishing_success"
    // The music of a screen, without an end: "login", "charselect", or "create" with the key of a
    // people.
    virtual void play_theme(std::string_view screen, std::string_view people = {}) = 0;

protected:
    ~SoundBoard() = default;
};

}  // namespace kv
