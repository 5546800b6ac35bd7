#pragma once

#include "kit/window_module.h"

namespace kv {

class Audio;
class Slider;
struct Volumes;

// All that is heard in the world but the rain, and a small window for how loud
// it is.
class AudioModule : public WindowModule {
public:
    static constexpr std::string_view MODULE = "95_audio";

    AudioModule();

    void ready() override;
    void open() override;

private:
    void hear_buttons();
    void follow_music_zones();
    Slider& add_slider(const char* title, void (Volumes::*set)(float));

    Slider &music_, &effects_;
    Audio* audio_ = nullptr;
};

}  // namespace kv
