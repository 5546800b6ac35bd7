#include "engine/audio/output.h"

#include <algorithm>
#include <cassert>
#include <cmath>

namespace kv {

AudioOutput::~AudioOutput() { assert(players_.empty()); }

void AudioOutput::open_device(Workers& workers) {
    opening_.emplace(workers).start("sound device", [this](StopFlag) {
        return AudioDevice::open(Mixer::RATE, Mixer::BLOCK,
                                 [this](std::span<float> out) { mixer_.mix(out); });
    });
}

// From now on the device asks for samples, and not the clock.
void AudioOutput::take_device(std::unique_ptr<AudioDevice> device) {
    if (!device) return;
    streams_.start();
    device_ = std::move(device);
    device_->set_paused(paused_);
}

void AudioOutput::set_paused(bool paused) {
    paused_ = paused;
    if (device_) device_->set_paused(paused);
}

void AudioOutput::update(double real_seconds) {
    if (opening_)
        if (auto device = opening_->take()) take_device(std::move(*device));
    for (Player* player : players_) {
        player->steer();
        if (player->playback_ && player->playback_->over)
            schedule_.defer(*player, [player] { player->end(); });
    }
    if (device_ && !streams_.started()) streams_.fill();  // the system refused a thread
    constexpr double LONGEST_CATCH_UP = 10;
    if (paused_)
        mixer_.mix({});  // lets go of what was stopped meanwhile
    else if (!device_)
        mix_next(std::min(real_seconds, LONGEST_CATCH_UP), unheard_);
    std::erase_if(stopping_, [](const auto& playback) { return playback->over.load(); });
}

std::vector<float> AudioOutput::render(double ms) {
    std::vector<float> samples;
    mix_next(ms / 1000, samples);
    return samples;
}

void AudioOutput::mix_next(double seconds, std::vector<float>& samples) {
    samples.resize(2 * std::llround(seconds * Mixer::RATE));
    for (std::span<float> rest = samples; !rest.empty();) {
        const auto block = rest.first(std::min<std::size_t>(rest.size(), 2 * Mixer::BLOCK));
        streams_.fill();
        mixer_.mix(block);
        rest = rest.subspan(block.size());
    }
}

std::shared_ptr<Source> AudioOutput::source(const SoundPtr& sound, std::int64_t start, Loop loop) {
    if (sound->pcm()) return std::make_shared<PcmSource>(sound, start, loop == Loop::yes);
    auto stream = std::make_shared<Stream>(sound, start, loop == Loop::yes);
    streams_.add(stream);
    return stream;
}

}  // namespace kv
