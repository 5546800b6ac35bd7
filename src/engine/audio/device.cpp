#include "engine/audio/device.h"

#include <SDL.h>

namespace kv {

Result<std::unique_ptr<AudioDevice>> AudioDevice::open(int rate, int block, Fill fill) {
    const auto failure = [] {
        const std::string error = SDL_GetError();
        SDL_TLSCleanup();  // else what the library keeps for this thread stays for ever
        return Failure{error};
    };
    // Who has begun nothing may end nothing: the window's events would go with it.
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return failure();
    std::unique_ptr<AudioDevice> device(new AudioDevice(std::move(fill)));
    SDL_AudioSpec spec{};
    spec.freq = rate;
    spec.format = AUDIO_F32SYS;
    spec.channels = 2;
    spec.samples = static_cast<Uint16>(block);
    spec.userdata = device.get();
    spec.callback = [](void* self, Uint8* bytes, int size) {
        static_cast<AudioDevice*>(self)->fill_(
            {reinterpret_cast<float*>(bytes), static_cast<std::size_t>(size) / sizeof(float)});
    };
    device->id_ = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
    if (device->id_ == 0) return failure();
    SDL_TLSCleanup();
    return device;
}

AudioDevice::~AudioDevice() {
    if (id_ != 0) SDL_CloseAudioDevice(id_);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void AudioDevice::set_paused(bool paused) { SDL_PauseAudioDevice(id_, paused); }

bool AudioDevice::lost() const { return SDL_GetAudioDeviceStatus(id_) == SDL_AUDIO_STOPPED; }

}  // namespace kv
