/*
 * Steers a camera that circles the player's character. Input only changes the wishes `yaw`,
 * `pitch` and `distance`; `follow` turns them into a position by smoothing the centre, adding lift
 * over obstacles and shortening the distance at walls. Pointer events keep `touches_` current: one
 * finger turns, two pinch, and a short press by a lone finger becomes a tap on the world.
 */
#include "world/play_camera.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/scene/camera.h"
#include "engine/ui/ui.h"
#include "faces/shortcuts.h"
#include "kit/module.h"
#include "kit/settings_ui.h"
#include "scenery/gfx.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr float STEEPEST = 1.3f;  // radians

// The share of the remaining gap to close in this frame, so that the speed does not depend on the
// frame rate. With `dt` equal to `seconds` it is 1 - 1/e, about 0.63.
float glided(double dt, double seconds) { return static_cast<float>(1 - std::exp(-dt / seconds)); }

}  // namespace

PlayCamera::PlayCamera(World& world) : lens(make<Camera>()), world_(world) {
    lens.lens.far = world.gfx.far_distance();
    lens.lens.field = glm::radians(60.0f);
}

void PlayCamera::ready() {
    lens.make_current();
    service<Ui>().input.listen_unhandled(*this, [this](Event& event) { hear(event); });
}

Vec3 PlayCamera::forward() const { return {-std::sin(yaw), 0, -std::cos(yaw)}; }

// The inverse of `forward`: the way (0, 0, -1) gives yaw 0, and yaw 0 looks along (0, 0, -1).
float PlayCamera::yaw_along(Vec3 way) { return std::atan2(-way.x, -way.z); }

void PlayCamera::zoom(float factor) { distance = std::clamp(distance * factor, 0.6f, 6.0f); }

void PlayCamera::turn(Vec2 by) {
    by *= static_cast<float>(service<SettingsUi>().value("cam_sens").as_real()) / 100;
    yaw -= by.x * 0.008f;
    pitch = std::clamp(pitch + by.y * 0.005f, -0.9f, STEEPEST);
}

void PlayCamera::follow(Vec3 character, double dt) {
    constexpr float FAR_OFF = 4, CLOSEST = 0.35f;
    const Vec3 look = character + Vec3(0, 0.3f, 0);
    // The centre must be set before `needed_lift` and `free_distance`, which both dereference it.
    // The first call, a recentring or a jump of more than 4 units places it at once.
    if (!centre_ || glm::distance(*centre_, look) > FAR_OFF) centre_ = look;
    // Only the height glides, which softens steps and slopes; sideways the centre stays exactly on
    // the character.
    centre_ = Vec3(look.x, centre_->y + (look.y - centre_->y) * glided(dt, 0.12), look.z);

    const float needed = needed_lift();
    // Moving away from the wished pitch is quicker than coming back to it.
    lift_ += (needed - lift_) * glided(dt, std::abs(needed) > std::abs(lift_) ? 0.08 : 0.25);
    const float steep = std::min(pitch + lift_, STEEPEST);
    // A wall 0.1 away would give -0.05 and put the camera on the wrong side of the centre, hence
    // the lower bound.
    const float free = std::max(CLOSEST, free_distance(steep));
    // In at once, out slowly.
    if (!shown_distance_ || free < *shown_distance_)
        shown_distance_ = free;
    else
        *shown_distance_ += (free - *shown_distance_) * glided(dt, 0.25);
    lens.set_position(*centre_ + way_back(steep) * *shown_distance_);
    lens.look_at(*centre_);
}

// It rises over what stands right behind the character, and stays below a roof close above him.
float PlayCamera::needed_lift() const {
    // Tries pitches in steps of 0.1, first upwards and then downwards, and stops as soon as one
    // has ROOM behind it. If none has, the one with the most space wins, and among equals the
    // first tried. A pitch of -0.5 fails the LOWEST bound in both directions and gets no lift.
    constexpr float ROOM = 0.5f, STEP = 0.1f, LOWEST = -0.2f;
    float best = 0, most = free_distance(pitch);
    for (const float step : {STEP, -STEP})
        for (float lift = step; most < ROOM && pitch + lift < STEEPEST && pitch + lift > LOWEST;
             lift += step)
            if (const float free = free_distance(pitch + lift); free > most)
                best = lift, most = free;
    return best;
}

Vec3 PlayCamera::way_back(float steep) const {
    return {std::sin(yaw) * std::cos(steep), std::sin(steep), std::cos(yaw) * std::cos(steep)};
}

float PlayCamera::free_distance(float steep) const {
    constexpr float WALL = 0.15f;  // as near as it comes to one
    // `way_back` has length 1, so the ray reaches WALL beyond the wished place. At distance 1.55
    // it is 1.7 long: a wall at 1.6 is still hit and brings the camera in to 1.45.
    const auto wall = world_.terrain.cast(*centre_, way_back(steep) * (distance + WALL));
    return wall ? glm::distance(*centre_, wall->point) - WALL : distance;
}

// --- input ---

bool PlayCamera::near_combat_button(Vec2 screen) const {
    const auto* bar = module<ShortcutsFace>(world_);
    return bar && (bar->near_button(screen) || bar->near_button(touch_start_));
}

void PlayCamera::hear(Event& event) {
    if (auto* pointer = std::get_if<PointerEvent>(&event)) hear(*pointer);
    // A finger whose release never arrives would stay in `touches_` and make the next single
    // finger count as a second one.
    if (const auto* notice = std::get_if<Notice>(&event); notice && *notice == Notice::focus_lost) {
        touches_.clear();
        pinch_ = 0;
    }
}

void PlayCamera::hear(PointerEvent& event) {
    using Kind = PointerEvent::Kind;
    // One notch forward multiplies the distance by 0.81, one notch back by 1.21, since the
    // negative amount inverts the fraction.
    if (event.kind == Kind::wheel)
        zoom(std::pow(event.amount > 0 ? 0.81f : 1 / 1.21f, event.amount));
    if (event.kind == Kind::magnify && event.amount > 0) zoom(1 / event.amount);
    if (event.kind == Kind::pan) zoom(std::exp(std::clamp(event.relative.y, -3.0f, 3.0f) * 0.15f));
    if (event.kind == Kind::move && event.pointer == PointerEvent::RIGHT) turn(event.relative);
    if (!event.presses()) return;
    if (event.kind == Kind::down) press(event);
    if (event.kind == Kind::move) drag(event);
    if (event.kind == Kind::up) release(event);
}

void PlayCamera::press(const PointerEvent& event) {
    touches_[event.pointer] = event.screen;
    // With the old gap forgotten, the next two-finger move only measures and does not zoom by a
    // stale ratio.
    pinch_ = 0;
    // Only the first finger starts a new drag; a further one must not wipe out what has been
    // dragged so far.
    if (touches_.size() > 1) return;
    drag_px = 0;
    touch_start_ = event.screen;
}

void PlayCamera::drag(const PointerEvent& event) {
    const auto touch = touches_.find(event.pointer);
    if (touch == touches_.end()) return;
    touch->second = event.screen;
    if (touches_.size() == 1) {
        drag_px += glm::length(event.relative);
        turn(event.relative);
    } else if (touches_.size() == 2) {
        const float apart =
            glm::distance(touches_.begin()->second, std::next(touches_.begin())->second);
        // Fingers moving from 100 to 200 apart halve the distance.
        if (apart > 1 && pinch_ > 0) zoom(pinch_ / apart);
        pinch_ = apart;
        // The finger that stays down after a pinch must not end as a tap. The next first press
        // sets this back to 0.
        drag_px = NO_TAP;
    }
}

void PlayCamera::release(const PointerEvent& event) {
    constexpr float TAP_PX = 14;
    // Has to be asked before the finger is erased below.
    const bool only = touches_.size() == 1 && touches_.contains(event.pointer);
    touches_.erase(event.pointer);
    if (only && !event.cancelled && drag_px < TAP_PX && !near_combat_button(event.screen))
        world_.tap(event.screen);
}

}  // namespace kv
