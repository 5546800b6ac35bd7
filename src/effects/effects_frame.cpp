/*
 * Moves the live effects once a frame and writes what is drawn of them. update() marks the start
 * of the time budget and calls step_all(), which takes the camera's view and walks through a list
 * of references. For each effect step_fx() finds its place, asks time_for() how many seconds it
 * may move, steps its emitters and writes their instances. Time that is held back gathers in lag
 * and is given out later, up to a limit. place_followers() runs apart from this, before drawing.
 */
#include <algorithm>
#include <array>

#include "core/config.h"
#include "core/frame_prof.h"
#include "core/hang_watch.h"
#include "effects/effects.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "engine/scene/camera.h"
#include "engine/scene/turns.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

// By the level of the fight: up to where effects move in every frame, and what all of them may
// take.
constexpr std::array NEAR_RADIUS{16.0f, 8.0f, 0.0f};
// In microseconds from frame_start_us_, so 2500 is 2.5 ms. This and NEAR_RADIUS are indexed by the
// fight level, so a new level needs an entry in both.
constexpr std::array STEP_BUDGET_US{2500, 2000, 1500};

}  // namespace

void Effects::update(double dt) {
    constexpr double LONGEST_STEP = 0.1;
    auto& hang_watch = service<HangWatch>();
    hang_watch.at(HangWatch::PHASE_EFFECTS);
    world.entities.fight.fx = static_cast<int>(children().size());
    if (children().empty()) {
        // step_all() does not run without children, so its last sum has to be cleared here.
        particles_.transient_particles = 0;
    } else {
        hang_watch.at(HangWatch::PHASE_FX_PARTICLES);
        auto& prof = service<FrameProf>();
        const FrameProf::Section timing(prof, "fx process");
        // Before step_all(), as time_for() measures the budget from here.
        frame_start_us_ = tree().clock().us();
        // After a halt of 0.5 s the effects move on by 0.1 s only.
        step_all(static_cast<float>(std::min(dt, LONGEST_STEP)));
        if (prof.on()) count_frame(dt, tree().clock().us() - frame_start_us_);
    }
    hang_watch.at(HangWatch::PHASE_AFTER_FX);
}

// An effect may end others, and begin new ones.
void Effects::step_all(float dt) {
    const Camera& camera = world.camera();
    sight_ = {camera.world_position(), camera.world_turn(), camera.planes()};
    particles_.budget.fight_level = world.entities.fight.level();
    ++frame_no_;
    statistics_.culled = 0;
    walk_.clear();
    // The references become empty when an effect is gone, and the loop below skips those. One that
    // begins during the walk is not in the list and first moves in the next frame.
    for (const auto& child : children()) walk_.emplace_back(fx(child));
    for (std::size_t i = 0; i < walk_.size(); ++i)
        if (Fx* fx = walk_[i].get()) step_fx(*fx, dt, static_cast<int>(i));
    // Summed after the walk, so that it covers the effects that are left and those that have just
    // begun.
    particles_.transient_particles = 0;
    for (const auto& child : children())
        if (!fx(child).persistent) particles_.transient_particles += fx(child).particles();
}

void Effects::step_fx(Fx& fx, float dt, int number) {
    // Age grows in each frame, even when time_for() gives nothing, so fading and the end of
    // spawning keep to real time.
    fx.age += dt;
    // An effect with neither a set end nor persistence stops spawning after SPAWN_WINDOW.
    if (fx.stop_at < 0 && fx.age > SPAWN_WINDOW && !fx.persistent) {
        fx.stop();
        for (Emitter& emitter : fx.emitters) emitter.let_start_late();
    }
    // On false the effect has ended itself and must not be touched again.
    if (!place(fx, dt)) return;
    if (fx.fade_from >= 0 && fx.age - fx.fade_from >= Fx::FADE_TIME) return fx.end();

    const float seconds = time_for(fx, dt, number);
    if (seconds <= 0) return;
    if (!step_emitters(fx, seconds)) return fx.end();
    // An unseen effect has still been stepped, so that it can come to its end, but needs no
    // instances.
    if (fx.hidden) return;
    const FrameProf::Section timing(service<FrameProf>(), "fx render");
    fx.centre = fx.world_position();
    for (Emitter& emitter : fx.emitters) emitter.write_instances(sight_.turn);
}

bool Effects::step_emitters(Fx& fx, float seconds) const {
    const FrameProf::Section timing(service<FrameProf>(), "fx step");
    bool lives = false;
    for (Emitter& emitter : fx.emitters) {
        emitter.step(seconds);
        // No early way out: each emitter has to be stepped, even when one is already known to
        // live. Without emitters the result is false and the effect ends.
        lives |= !emitter.done();
    }
    return lives;
}

// --- places ---

bool Effects::place(Fx& fx, float dt) {
    if (fx.flying) return fly(fx, dt);
    if (fx.follow != nullptr) {
        if (!fx.follow_update()) stop_fx(fx);
    } else if (fx.owner != nullptr) {
        if (const Actor* owner = present(fx.owner)) {
            fx.set_position(attach_point(*owner, fx.act));
        } else {
            // It stays where the owner was last seen while its remaining particles live out.
            fx.owner = nullptr;
            stop_fx(fx);
        }
    }
    return true;
}

bool Effects::fly(Fx& fx, float dt) {
    constexpr float ARRIVED = 0.05f;
    const Actor* target = present(fx.target);
    // Without its target it stops where it is, and on_arrive is not called.
    if (!target) {
        fx.flying = false;
        fx.stop();
        return true;
    }
    const Vec3 way = target->centre() - fx.position();
    const float distance = glm::length(way);
    fx.speed += fx.accel * dt;
    // At speed 20 and dt 0.05 the step is 1, so a target 0.8 away counts as reached instead of
    // being overshot. The limit of 0.05 also keeps the division below away from a distance of 0.
    if (const float step = fx.speed * dt; distance > std::max(step, ARRIVED)) {
        fx.set_place({turned(std::atan2(-way.z, way.x)), fx.position() + way / distance * step});
        return true;
    }
    // Taken out first, since fx may be gone after end().
    const Task on_arrive = std::move(fx.on_arrive);
    fx.end();
    if (on_arrive) on_arrive();
    return false;
}

// Bones have moved since the effects were placed.
void Effects::place_followers() {
    for (const auto& child : children()) {
        Fx& fx = this->fx(child);
        // A follower whose node is gone is left to place(), which stops it.
        if (fx.hidden || !fx.follow_update()) continue;
        fx.centre = fx.world_position();
    }
}

// --- who moves in this frame ---

bool Effects::in_view(const Fx& fx) const {
    constexpr float MARGIN = 3;
    const Node3D* bearer = fx.bearer ? fx.bearer->body.get() : nullptr;
    // A hidden body hides its effects too, even those not fixed to it.
    if (!fx.visible() || (bearer && !bearer->shown())) return false;
    const Vec3 at = fx.world_position();
    // The margin grows with the effect but does not shrink: scale 2 gives 6, scale 0.5 still gives
    // 3.
    const float reach = MARGIN * std::max(fx.scale, 1.0f);
    return glm::distance(at, sight_.eye) <= particles_.budget.cull_distance(fx.prio) &&
           std::ranges::none_of(sight_.planes,
                                [&](const Plane& plane) { return plane.distance(at) > reach; });
}

float Effects::time_for(Fx& fx, float dt, int number) {
    constexpr int HIDDEN_PERIOD = 4, FAR_PERIOD = 2;
    constexpr float MOST_HIDDEN = 0.4f, MOST_FAR = 0.2f, LONGEST_WAIT = 0.08f;
    const int level = particles_.budget.fight_level;
    // What moves in fewer steps gets the time of several frames at once.
    const auto every = [&](int period, float most) {
        fx.lag += dt;
        // The number in the walk staggers the effects: with a period of 2 about half of them move
        // in each frame.
        if ((frame_no_ + number) % period != 0) return 0.0f;
        // Four frames of 0.016 s come out as one step of 0.064 s. Time beyond the limit is
        // dropped, not kept for later.
        return std::min(std::exchange(fx.lag, 0.0f), most);
    };
    float seconds = dt;
    if (in_view(fx)) {
        fx.hidden = false;
        const bool far = glm::distance(fx.world_position(), sight_.eye) > NEAR_RADIUS[level];
        // Flying effects move in each frame, as do those with priority once the fight level is
        // above 0.
        if (far && !fx.flying && !(fx.prio && level > 0)) seconds = every(FAR_PERIOD, MOST_FAR);
    } else {
        ++statistics_.culled;
        // The emitters are told only in the frame in which the effect drops out of sight.
        if (!std::exchange(fx.hidden, true))
            for (Emitter& emitter : fx.emitters) emitter.hide();
        // Unseen states stand still and save up no time, so they go on from where they were.
        if (fx.persistent) return 0;
        if (!fx.flying && step_saving_) seconds = every(HIDDEN_PERIOD, MOST_HIDDEN);
    }
    if (seconds == 0 || fx.prio || fx.flying || !step_saving_) return seconds;
    const bool over = tree().clock().us() - frame_start_us_ > STEP_BUDGET_US[level];
    // At 60 frames a second an effect can be put off four times running, to 0.067 s; the fifth
    // time would make 0.083 s, so it moves despite the budget. The walk goes from the oldest, so
    // the youngest are the first to wait.
    if (over && fx.lag + seconds < LONGEST_WAIT) {
        fx.lag += seconds;
        ++statistics_.skips;
        return 0;
    }
    // Adds what was saved while the effect was put off, or was far away before it came near.
    return std::min(seconds + std::exchange(fx.lag, 0.0f), MOST_HIDDEN);
}

// When profiling.
void Effects::count_frame(double dt, std::int64_t us) {
    constexpr double PERIOD = 10;
    Statistics& s = statistics_;
    ++s.frames;
    s.us += us;
    s.most_us = std::max(s.most_us, us);
    if ((s.seconds += dt) < PERIOD) return;
    const bool compares = service<Config>().hook("TYV_FX_OPT") == "ab";
    // The number culled is that of the latest frame, since step_all() resets it; the skips are
    // those of the whole period.
    log::print(
        "[fx] 10 с: fx process средний {:.2f} мс, макс {:.1f}, эффектов {} (отсечено {}), "
        "частиц {}, пропусков по бюджету {}{}",
        static_cast<double>(s.us) / s.frames / 1000, static_cast<double>(s.most_us) / 1000,
        children().size(), s.culled, particles_.particle_count, s.skips,
        compares ? fmt::format(", опт {}", int{step_saving_}) : "");
    // Switched after each report, so that neighbouring reports show the cost with and without the
    // saving.
    if (compares) step_saving_ = !step_saving_;
    s = {};
}

}  // namespace kv
