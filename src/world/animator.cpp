/*
 * Spreads the animation of figures over frames: step() gathers time and advances the clips by all
 * of it once the countdown of the actor runs out. begin() comes first in a frame, since the
 * intervals rest on the view and load it stores.
 */
#include "world/animator.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/scene/camera.h"

namespace kv {

void Animator::begin(const Camera& camera, int load, bool crowded) {
    constexpr float SAME_VIEW = 0.9945f;  // cosine of some 6 degrees
    const Transform3 place = camera.world_place();
    const Vec3 forward = -place.basis[2];
    // Measured from the last direction that counted as a turn, so a slow turn adds up too.
    turned_ = glm::dot(forward, forward_) < SAME_VIEW;
    if (turned_) forward_ = forward;
    eye_ = place.origin;
    planes_ = camera.planes();
    load_ = load;
    crowded_ = crowded;
}

int Animator::interval(Actor& actor) const {
    const Vec3 centre = actor.centre();
    const float margin = actor.height + 1;
    // Set before the early return, so it is fresh for the target and the player too.
    actor.seen = std::ranges::all_of(
        planes_, [&](const Plane& plane) { return plane.distance(centre) <= margin; });
    if (actor.prio || actor.self) return 1;

    // By distance: in sight, out of sight, and out of sight without a shadow.
    struct Row {
        float distance;
        int seen, unseen, gone;
    };
    constexpr std::array ROWS{Row{15, 1, 2, 4}, Row{30, 2, 4, 8}, Row{INFINITY, 4, 8, 12}};
    constexpr float CLOSE = 6;
    const float distance = glm::distance(eye_, centre);
    const Row& row = *std::find_if(ROWS.begin(), ROWS.end() - 1,
                                   [&](const Row& r) { return distance < r.distance; });
    const int frames = actor.seen ? row.seen : actor.no_shadow ? row.gone : row.unseen;
    // Seen at distance 20 under load 2, he moves every 2 * 3 = 6 frames.
    return frames * std::max(distance < CLOSE ? 1 : 1 + load_, crowded_ ? 2 : 1);
}

void Animator::step(Actor& actor, double dt) {
    constexpr double MOST_GATHERED = 5;  // seconds
    AnimationPlayer* player = actor.player.get();
    if (!player) return;
    auto& [frames_left, seconds] = actor.stepping;
    if (actor.crowd_hidden) {
        seconds = std::min(seconds + dt, MOST_GATHERED);
        return;
    }
    if (!player->playing() || (actor.vis_frozen && !actor.dead)) {
        actor.stepping = {};
        return;
    }
    --frames_left;
    seconds += dt;
    // After a turn the unseen are moved at once, as they may now be in view.
    if (frames_left > 0 && !(turned_ && !actor.seen)) return;
    const double passed = std::exchange(seconds, 0);
    player->advance(passed);
    if (actor.rider) actor.rider->advance(passed);
    frames_left = interval(actor);
}

}  // namespace kv
