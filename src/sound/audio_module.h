#pragma once

#include "kit/module.h"

namespace kv {

class Audio;

// All that is heard in the world but the rain. How loud it is, the settings ask.
class AudioModule : public Module {
public:
    static constexpr std::string_view MODULE = "95_audio";

    void ready() override;

private:
    void hear_buttons();
    void follow_music_zones();

    Audio* audio_ = nullptr;
};

}  // namespace kv
