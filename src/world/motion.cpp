/*
 * Moves actors in the scene between the server's messages. The server's calls set a target, a
 * destination, somebody to follow or a correction in the actor's way; step() then works these off
 * every frame: first the correction, then following, which may change the target, then the walk
 * itself. Heights come from ground(), which also decides who swims. Walkers look for the floor now
 * and then, while resnap() goes round the idle ones in portions.
 */
#include "world/motion.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/frame_prof.h"
#include "core/hang_watch.h"
#include "engine/scene/camera.h"
#include "faces/coordinates.h"
#include "net/lag.h"
#include "world/entities.h"
#include "world/gait.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {

Vec3 Motion::ground(Actor& actor, Vec3 point, Terrain::By by) {
    const Terrain& terrain = world_.terrain;
    if (by == Terrain::By::server) actor.way.server = point;
    // Taken off here and added again at the end; otherwise he would rise by his hover with each
    // call that finds no floor.
    if (by == Terrain::By::client) point.y -= actor.hover;  // such a point is where he hovers
    // Whoever runs off a ledge falls to where he is going.
    float fall = Terrain::USUAL_FALL;
    // At height 10 with a target at 4, the floor is searched 6 deeper than usual.
    if (by == Terrain::By::client && actor.moving)
        fall += std::max(0.0f, point.y - actor.way.target.y);
    const auto top = terrain.swim_top(point, actor.height, fall);
    gait::set_swimming(actor, top.has_value());
    if (top) return {point.x, Terrain::float_feet_y(*top, actor.height), point.z};

    float y = terrain.floor_at(point, by, fall);
    // floor_at() hands the height back unchanged when it finds nothing.
    const bool has_none = y == point.y;
    if (has_none && by == Terrain::By::client)  // a steep way has led into the ground
        y = terrain.floor_at(point, Terrain::By::server);
    else if (has_none && actor.npc && actor.hover == 0)
        y = terrain.floor_at(point, Terrain::By::client, 5);
    return {point.x, y + actor.hover, point.z};
}

void Motion::place(Actor& actor, Vec3 point) {
    actor.way.correction = Vec3(0);
    actor.body->set_position(ground(actor, point, Terrain::By::server));
}

void Motion::correct(Actor& actor, Vec3 point) {
    if (gait::correct(actor.way, actor.at(), point) > gait::JUMP) place(actor, point);
}

void Motion::move(Actor& actor, Vec3 from, Vec3 to) {
    // By now he has come further than the packet says.
    const Vec3 way = level(to - from);
    if (const float length = glm::length(way); length > 0.001f) {
        const auto age = std::min<std::int64_t>(world_.service<Lag>().packet_age_ms, 3000);
        // Half the reply time plus the packet's age, capped at 3 s: with 0.2 s and 400 ms he is
        // 0.5 s ahead, which is 1 unit at speed 2. The min() below keeps him from passing the end
        // of the way.
        const float late = world_.walker.reply_time() / 2 + static_cast<float>(age) / 1000;
        from += way / length * std::min(length, actor.speed() * late);
    }
    correct(actor, from);
    start(actor, to);
    // After start(), which clears it.
    actor.way.destination = to;
}

void Motion::start(Actor& actor, Vec3 target) {
    if (actor.dead) return;
    actor.way.target = target;
    actor.way.follow.reset();
    actor.way.destination.reset();
    actor.sitting = false;
    set_out(actor);
}

void Motion::stop(Actor& actor) {
    actor.moving = false;
    actor.way.follow.reset();
    carry_on(actor);
}

void Motion::follow(Actor& actor, Actor& whom, float distance) {
    start(actor, whom.at());
    if (actor.dead) return;
    // Set after start(), which drops whomever he followed before. The 0 is no deadline yet:
    // keep_following() sets it once he has come near enough.
    actor.way.follow = {whom, distance, 0};
    actor.way.target = gait::place_beside(*actor.way.follow, actor.at(), 0).value_or(actor.at());
}

void Motion::set_running(Actor& actor, bool running) {
    actor.running = running;
    carry_on(actor);
}

bool Motion::keep_following(Actor& actor) {
    auto& follow = *actor.way.follow;
    if (actor.dead || !gait::can_follow(follow)) return false;
    const std::int64_t now = world_.tree().clock().ms();
    // Two limits keep him from starting and stopping all the time: with a stop distance of 1 he
    // sets out beyond 1.3 and goes on until 1.02.
    const auto place =
        gait::place_beside(follow, actor.at(), actor.moving ? gait::ARRIVED : gait::SLACK);
    if (actor.moving) {
        // Near enough, his own place becomes the target, so walk() arrives in this same step.
        actor.way.target = place.value_or(actor.at());
        if (!place) follow.until = now + gait::FOLLOW_MS;
        return true;
    }
    if (now > follow.until) return false;
    if (place && !actor.until) {
        actor.way.target = *place;
        set_out(actor);
    }
    return true;
}

void Motion::step(Actor& actor, double dt) {
    if (actor.way.correction != Vec3(0)) {
        constexpr double SECONDS = 0.08;
        // The exponential makes the pace independent of the frame rate: a frame of 16 ms takes
        // about 18 percent of what is left.
        const Vec3 at =
            actor.at() +
            gait::take_part(actor.way.correction, static_cast<float>(1 - std::exp(-dt / SECONDS)));
        actor.body->set_position(actor.moving ? at : ground(actor, at, Terrain::By::client));
    }
    if (actor.way.follow && !keep_following(actor)) actor.way.follow.reset();
    if (actor.moving) walk(actor, dt);
}

void Motion::walk(Actor& actor, double dt) {
    const Vec3 way = level(actor.way.target - actor.at());
    const float distance = glm::length(way);
    if (distance < gait::ARRIVED) return arrive(actor);

    turn_towards(*actor.body, way, dt);
    const float step = std::min(actor.speed() * static_cast<float>(dt), distance);
    const Vec3 at = actor.at() + way * (step / distance);
    if (actor.crowd_hidden || actor.way.frames_to_floor > 0) {
        // Until the count runs out he keeps his height: 6 means a search in every seventh frame, 0
        // in each. For the hidden ones it stands still, and no floor is searched.
        if (!actor.crowd_hidden) --actor.way.frames_to_floor;
        actor.body->set_position(at);
    } else {
        actor.body->set_position(ground(actor, at, Terrain::By::client));
        actor.way.frames_to_floor = frames_to_floor(actor);
    }
}

void Motion::arrive(Actor& actor) {
    actor.moving = false;
    if (const auto there = std::exchange(actor.way.destination, std::nullopt)) {
        // What he has reached counts as the server's point from now on, so idle_place() can use it
        // and an old correction does not pull him away.
        actor.way.server = there;
        actor.way.correction = Vec3(0);
    }
    carry_on(actor);
}

int Motion::frames_to_floor(const Actor& actor) const {
    constexpr float FAR_AWAY = 30;
    if (actor.lite || !actor.seen) return 6;
    return glm::distance(world_.camera().position(), actor.at()) > FAR_AWAY ? 2 : 0;
}

void Motion::resnap() {
    constexpr int EVERY_MS = 1000, MOST = 20;
    const std::int64_t now = world_.tree().clock().ms();
    if (unsnapped_.empty()) {
        if (now < resnap_at_) return;
        resnap_at_ = now + EVERY_MS;
        for (const auto& [obj, actor] : entities_.objects()) unsnapped_.emplace_back(*actor);
        // Taken from the back, the reversed list keeps the order of objects().
        std::ranges::reverse(unsnapped_);
    }
    world_.service<HangWatch>().at(HangWatch::PHASE_GROUND_SNAP);
    const FrameProf::Section timing(world_.service<FrameProf>(), "npc snap");
    for (int done = 0; done < MOST && !unsnapped_.empty();) {
        Actor* actor = unsnapped_.back().get();
        unsnapped_.pop_back();
        // Those skipped do not count towards MOST. With 50 idle ones a pass takes three frames:
        // 20, 20 and 10.
        if (!actor || actor->moving || !actor->body->in_tree()) continue;
        ++done;
        const auto [point, by] = gait::idle_place(actor->way, actor->at());
        const Vec3 at = ground(*actor, point, by);
        // Just the height is changed; tiny differences are left alone.
        if (std::abs(at.y - actor->at().y) > 0.01f)
            actor->body->set_position({actor->at().x, at.y, actor->at().z});
    }
}

void turn_towards(Node3D& body, Vec3 way, double dt) {
    constexpr double SPEED = 5 * std::numbers::pi;  // radians a second
    const auto most = static_cast<float>(SPEED * dt);
    // Yaw 0 looks along +x and a quarter turn along -z, hence the minus. At this speed half a turn
    // takes 0.2 s.
    const float turn = turn_between(body.yaw(), std::atan2(-way.z, way.x));
    body.set_yaw(body.yaw() + std::clamp(turn, -most, most));
}

}  // namespace kv
