#pragma once

#include <deque>

#include "engine/scene/clip.h"

namespace kv {

struct PlayMode {
    float blend = 0;  // seconds, from the pose as it is
    float speed = 1;  // 0: frozen
    bool loop = false;
    bool from_start = false;  // even if the clip is running
};

// Plays the clips of a model, whose top is its parent. Goes on by itself unless it is `manual`. The
// pose follows from clip and position alone: bones without a track are at rest.
class AnimationPlayer : public Node, public Copyable {
public:
    explicit AnimationPlayer(ClipSetPtr clips) : clips_(std::move(clips)) {}

    const ClipSetPtr& clips() const { return clips_; }

    // A clip that is running goes on with the new speed and loop. False when there is none of that
    // name: nothing changes then.
    bool play(std::string_view clip, const PlayMode& how = {});
    // After the end of the one that is playing, and of those asked for before.
    bool queue(std::string_view clip, const PlayMode& how = {});

    bool manual = false;
    float speed = 1;
    bool loop = false;

    // Both pose the model at once.
    void seek(float position);
    void advance(double seconds);

    // A finished clip holds its last pose and is not playing.
    const Clip* clip() const { return clip_; }  // the last that was played
    float position() const { return position_; }
    bool playing() const { return playing_; }

    std::unique_ptr<Node> twin() const override;

    void enter() final;
    void exit() final;

private:
    friend class Worlds;

    struct Target {
        int bone = -1;
        Ref<Node3D> node;  // when it is none
        JointPlace rest;
    };
    struct Next {
        const Clip* clip;
        PlayMode how;
    };

    bool moves() const { return !manual && (playing_ || blended_ < blend_); }
    void start(const Clip& clip, const PlayMode& how);
    void run(float seconds);
    void bind();
    void pose();

    ClipSetPtr clips_;
    const Clip* clip_ = nullptr;
    float position_ = 0;
    bool playing_ = false;
    std::deque<Next> queue_;

    float blend_ = 0, blended_ = 0;       // seconds
    std::vector<JointPlace> from_, now_;  // of each target

    std::vector<Target> targets_;
    Ref<Skeleton> skeleton_;
};

}  // namespace kv
