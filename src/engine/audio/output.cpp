/*
 * Runs playback once a frame on the main thread: it steers the players, defers the end of those
 * whose playback is over, and frees stopped playbacks after the mixer has let go. Samples are
 * pulled by the device's callback while one is open, else by the clock through `mix_next`. Devices
 * are opened, and lost ones closed, in an errand whose result `watch_device` picks up.
 */
#include "engine/audio/output.h"

#include <algorithm>
#include <cassert>
#include <cmath>

#include "engine/base/log.h"

namespace kv {
namespace {

constexpr double FIRST_PAUSE = 1, LONGEST_PAUSE = 60;  // seconds between tries to find a device
constexpr int BUFFER = 60 * Mixer::RATE / 1000;  // frames; a busy machine leaves gaps with less

}  // namespace

// Players keep a reference to this object and take themselves off `players_` when destroyed, so
// they must all go first.
AudioOutput::~AudioOutput() { assert(players_.empty()); }

void AudioOutput::open_device(Workers& workers) {
    opening_.emplace(workers);
    start_opening();
}

// The pause doubles with each try in a row: 1, 2, 4 and so on to 32, then 60 seconds. A device
// that opens sets it back to 0.
void AudioOutput::start_opening() {
    next_try_ = pause_ = std::clamp(2 * pause_, FIRST_PAUSE, LONGEST_PAUSE);
    opening_->start("sound device", [this](StopFlag) {
        lost_.reset();
        return AudioDevice::open(Mixer::RATE, BUFFER,
                                 [this](std::span<float> out) { mixer_.mix(out); });
    });
}

// While it is open the device asks for samples, and not the clock.
void AudioOutput::watch_device(double real_seconds) {
    if (auto opened = opening_->take()) {
        if (*opened) {
            if (!streams_.started()) streams_.start();
            device_ = std::move(**opened);
            device_->set_paused(paused_);
            pause_ = 0;
        } else if (pause_ == FIRST_PAUSE) {
            log::print("[sound] no device: {}", opened->error());
        }
    }
    if (device_ && device_->lost()) {
        log::print("[sound] the device is lost");
        device_->set_paused(true);
        lost_ = std::move(device_);
        next_try_ = 0;
    }
    // The pause counts down only between tries, as the subtraction is skipped while one is
    // running.
    if (!device_ && !opening_->running() && (next_try_ -= real_seconds) <= 0) start_opening();
}

void AudioOutput::set_paused(bool paused) {
    paused_ = paused;
    if (device_) device_->set_paused(paused);
}

void AudioOutput::update(double real_seconds) {
    if (opening_) watch_device(real_seconds);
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
    // The mixer links playbacks by raw pointer, so they may be freed only after it has set `over`.
    std::erase_if(stopping_, [](const auto& playback) { return playback->over.load(); });
}

std::vector<float> AudioOutput::render(double ms) {
    std::vector<float> samples;
    mix_next(ms / 1000, samples);
    return samples;
}

// A catch-up of 10 seconds is 480,000 frames, far more than a stream holds ready, so without a
// decoding thread the streams are refilled before each block.
void AudioOutput::mix_next(double seconds, std::vector<float>& samples) {
    samples.resize(2 * std::llround(seconds * Mixer::RATE));
    for (std::span<float> rest = samples; !rest.empty();) {
        const auto block = rest.first(std::min<std::size_t>(rest.size(), 2 * Mixer::BLOCK));
        if (!streams_.started()) streams_.fill();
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
