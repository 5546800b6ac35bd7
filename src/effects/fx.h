#pragma once

#include <deque>
#include <memory>
#include <string>

#include "effects/emitter.h"
#include "engine/base/schedule.h"
#include "engine/scene/node3d.h"
#include "world/actor.h"

namespace kv {

// Where an effect is placed, and how. Skills have theirs in files.
struct FxAction {
    enum Attach : std::uint8_t {
        world,  // where it began
        right_hand,
        left_hand,
        bone,
        other_bone,  // the same
        body,
    };
    std::string fx;  // its name
    Attach attach = world;
    std::string bone_name;
    std::optional<Vec3> off;  // from the middle of the body; in radii and half heights of the body
    bool abs = false;         // or in hundredths of a scene unit
    bool x_up = false;        // its x axis points upwards
    bool char_rot = false;    // turned as its owner is, and not towards the other one
    bool size_scale = false;  // grows with its owner

    // --- in skills ---

    std::optional<bool> target;  // placed on the target, not on the caster
    bool multi = false;          // on further targets too
    float delay = 0;             // seconds
};

// Whoever cannot be shown any more is null.
Actor* present(const Ref<Actor>& actor);

// One effect while it plays. Its emitters follow its place.
struct Fx : Node3D {
    std::shared_ptr<const EffectData> data;
    FxAction act;
    Ref<Actor> owner;   // whom it follows
    Ref<Actor> bearer;  // nobody sees it while he is hidden
    Id caster = 0;      // of the spell that it belongs to
    bool prio = false;
    bool persistent = false;  // until it is stopped

    // In seconds; -1: never.
    float age = 0, stop_at = -1, fade_from = -1;
    // Of everything; of sprites and beams; of meshes.
    float scale = 1, sprite_scale = 1, msh = 1;
    float density = 1, alpha = 1;

    // A shot on its way.
    bool flying = false;
    Ref<Actor> target;
    float speed = 0, accel = 0;
    Task on_arrive;

    Ref<Node3D> follow;  // in place of an owner
    Transform3 follow_xf;

    bool hidden = false;  // out of sight
    float lag = 0;        // seconds that it has not been given yet

    std::deque<Emitter> emitters;
    Vec3 centre{0};  // what blended emitters are sorted by

    static constexpr float FADE_TIME = 0.25f;
    float fade() const;
    bool stopped() const { return stop_at >= 0 && age >= stop_at; }
    void stop() { stop_at = age; }
    bool follow_update();  // false: there is nothing to follow any more
    int particles() const;
    void end();  // at once
};

// An effect that ends with whoever holds this.
class HeldFx {
public:
    HeldFx(Fx* fx = nullptr) : fx_(fx) {}
    HeldFx(HeldFx&& other) noexcept : fx_(std::exchange(other.fx_, nullptr)) {}
    HeldFx& operator=(HeldFx&& other) noexcept {
        std::swap(fx_, other.fx_);
        return *this;
    }
    ~HeldFx() {
        if (fx_) fx_->end();
    }

    Fx* operator->() const { return fx_.get(); }
    explicit operator bool() const { return bool(fx_); }  // it is live

private:
    Ref<Fx> fx_;
};

}  // namespace kv
