/*
 * Turns time into a position in the current clip, and that position into a place for each target,
 * which is a bone or a 3D node. `play` and `queue` only choose what runs; the model moves when
 * `advance` or `seek` reaches `pose`, which first has `bind` look up the targets below the parent.
 * `now_` keeps the last result, and `start` copies it to `from_` so that a new clip can blend out
 * of it.
 */
#include "engine/scene/animation_player.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/tree.h"
#include "engine/scene/world3d.h"

namespace kv {

void AnimationPlayer::enter() { service<Worlds>().players_.push_back(this); }
void AnimationPlayer::exit() { std::erase(service<Worlds>().players_, this); }

std::unique_ptr<Node> AnimationPlayer::twin() const {
    return std::make_unique<AnimationPlayer>(clips_);
}

bool AnimationPlayer::play(std::string_view name, const PlayMode& how) {
    const Clip* clip = clips_->find(name);
    if (!clip) return false;
    if (playing_ && clip == clip_ && !how.from_start) {
        speed = how.speed;
        loop = how.loop;
    } else {
        // A fresh start drops the clips that were waiting; the branch above leaves them in the
        // queue.
        queue_.clear();
        start(*clip, how);
    }
    return true;
}

bool AnimationPlayer::queue(std::string_view name, const PlayMode& how) {
    const Clip* clip = clips_->find(name);
    if (!clip) return false;
    if (playing_)
        queue_.push_back({clip, how});
    else
        start(*clip, how);
    return true;
}

void AnimationPlayer::start(const Clip& clip, const PlayMode& how) {
    clip_ = &clip;
    position_ = 0;
    playing_ = true;
    speed = how.speed;
    loop = how.loop;
    // This may be a half-finished blend, so interrupting one causes no jump. Before the first
    // `pose` it is empty, and the clip starts without a blend.
    from_ = now_;
    blend_ = from_.empty() ? 0 : how.blend;
    blended_ = 0;
}

void AnimationPlayer::seek(float position) {
    if (!clip_) return;
    position_ = std::clamp(position, 0.0f, clip_->length);
    pose();
}

void AnimationPlayer::advance(double seconds) {
    if (!clip_) return;
    run(static_cast<float>(seconds));
    pose();
}

void AnimationPlayer::run(float seconds) {
    blended_ += seconds;
    while (playing_) {
        position_ += seconds * speed;
        if (position_ < clip_->length) return;
        // A looping clip returns before the queue is looked at, so queued clips wait until `loop`
        // is off.
        if (loop) {
            position_ = clip_->length > 0 ? std::fmod(position_, clip_->length) : 0;
            return;
        }
        if (queue_.empty()) {
            position_ = clip_->length;
            playing_ = false;
            return;
        }
        // What is left of the time belongs to the next one.
        seconds = speed > 0 ? (position_ - clip_->length) / speed : 0;
        const Next next = queue_.front();
        queue_.pop_front();
        start(*next.clip, next.how);
        // `start` has just set this to 0, but the new blend has already run for the remainder.
        blended_ = seconds;
    }
}

void AnimationPlayer::bind() {
    // An id without an object means that the skeleton is gone, so the targets must be looked up
    // again.
    const bool lost = skeleton_.id() && !skeleton_;
    if ((!targets_.empty() && !lost) || !parent()) return;
    auto* skeleton = parent()->find_below<Skeleton>();
    skeleton_ = skeleton;
    targets_.clear();
    for (const std::string& name : clips_->targets) {
        Target& target = targets_.emplace_back();
        target.bone = skeleton ? skeleton->find(name) : -1;
        if (target.bone >= 0) {
            target.rest = skeleton->bones()[target.bone].rest;
        } else if (auto* node = dynamic_cast<Node3D*>(parent()->find_below(name))) {
            target.node = *node;
            target.rest = JointPlace::of(node->place());
        }
    }
}

void AnimationPlayer::pose() {
    bind();
    now_.clear();
    for (const Target& target : targets_) now_.push_back(target.rest);
    if (now_.empty()) return;
    for (const Track& track : clip_->tracks) track.apply(position_, now_[track.target]);
    // With 0.1 of 0.4 seconds gone, the mix stands at 0.25.
    if (blended_ < blend_)
        for (std::size_t i = 0; i < now_.size(); ++i)
            now_[i] = from_[i].mixed(now_[i], blended_ / blend_);

    Skeleton* skeleton = skeleton_.get();
    for (std::size_t i = 0; i < now_.size(); ++i) {
        const Target& target = targets_[i];
        if (target.bone >= 0)
            skeleton->set_pose(target.bone, now_[i]);
        else if (target.node)
            target.node->set_place(now_[i].whole());
    }
}

}  // namespace kv
