/*
 * Turns volume, pitch and place into the two gains and the step that the mixer reads. `play` hands
 * a new playback to the mixer, `steer` updates it through atomics on each change and in each
 * frame, and `stop` or `end` gives it up. A playback that may still be in the mixer is not freed
 * here but moved to the output's `stopping_`.
 */
#include "engine/audio/player.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/audio/output.h"

namespace kv {
namespace {

constexpr float FADE = 4;  // before the end of a sound's reach

// With near 2 and reach 20, a source at 18 gets 2 / 18 times 2 / 4, about 0.06. Infinite near and
// reach give 1.
float gain_at(const Hearing& hearing, float distance) {
    return std::min(1.0f, hearing.near / distance) *
           std::clamp((hearing.reach - distance) / FADE, 0.0f, 1.0f);
}

float gain_of(double db) { return db <= -80 ? 0 : static_cast<float>(std::pow(10, db / 20)); }

}  // namespace

Player::Player(AudioOutput& output, Hearing hearing) : output_(output), hearing_(hearing) {
    output_.players_.push_back(this);
}

Player::~Player() {
    stop();
    std::erase(output_.players_, this);
}

void Player::play(SoundPtr sound, Loop loop, double offset_seconds) {
    stop();
    sound_ = std::move(sound);
    loop_ = loop;
    start_ = std::clamp(offset_seconds, 0.0, sound_->length());
    playback_ = std::make_unique<Playback>();
    playback_->channels = sound_->channels();
    playback_->folded = hearing_.panning > 0;
    playback_->source = output_.source(sound_, std::llround(start_ * sound_->rate()), loop);
    // The gains and the step must be set before `add`, after which the mixer may use the playback
    // at once.
    steer();
    output_.mixer_.add(*playback_);
}

void Player::stop() {
    if (!playback_) return;
    playback_->stop = true;
    playback_->source->unwanted = true;
    output_.stopping_.push_back(std::move(playback_));
}

bool Player::playing() const { return playback_ && !playback_->over; }

double Player::position() const {
    if (!playback_) return 0;
    const double at = start_ + static_cast<double>(playback_->played) / sound_->rate();
    return loop_ == Loop::yes ? std::fmod(at, sound_->length()) : at;
}

void Player::set_volume(double db) {
    volume_ = db;
    steer();
}

void Player::set_pitch(double scale) {
    pitch_ = std::clamp(scale, 0.3, 3.0);
    steer();
}

void Player::set_place(Vec3 place) {
    place_ = place;
    steer();
}

// For a source straight to the right at 5 metres with panning 1, `side` is 1: the left gain
// becomes 0 and the right one stays whole. The nearer ear is not raised above `gain`.
void Player::steer() {
    if (!playback_) return;
    float gain = gain_of(volume_), side = 0;
    if (output_.listener && hearing_.panning > 0) {
        const Vec3 way = place_ - output_.listener->at;
        const float distance = glm::length(way);
        gain *= gain_at(hearing_, distance);
        // Within the last metre the side fades, or a step past the source would swap the ears.
        side = hearing_.panning * glm::dot(way, output_.listener->right) / std::max(1.0f, distance);
    }
    playback_->left = gain * std::min(1.0f, 1 - side);
    playback_->right = gain * std::min(1.0f, 1 + side);
    playback_->step = pitch_ * sound_->rate() / Mixer::RATE;
}

void Player::end() {
    if (!playback_ || !playback_->over) return;  // something new plays by now
    // Let go before the signal, so that a handler may call `play` and its new playback stays.
    playback_.reset();
    finished.emit();
}

}  // namespace kv
