/*
 * Moves the player's character frame by frame along a straight way to `way_.target`, and finds his
 * height on floors, in water or in the air. `move_to` and `approach` end in `start`, which sets
 * the target; `update` then takes the steps through `walk` until he arrives. Two offsets hide
 * jumps: `way_.correction` is a level shift still to be glided, and `above_` is how much higher
 * the body is shown than he stands, so calculations start from `base()`. After the walker sets the
 * body's position it must also renew `last_`, or `absorb_outside_move` takes the difference for a
 * shove by somebody else.
 */
#include "world/walker.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/config.h"
#include "core/frame_prof.h"
#include "core/hang_watch.h"
#include "engine/base/log.h"
#include "faces/coordinates.h"
#include "net/game_client.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/dest_marker.h"
#include "world/entities.h"
#include "world/gait.h"
#include "world/own_character.h"
#include "world/play_camera.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr float DEEPEST_FALL = 100;  // scene units, off a cliff into the sea
constexpr int NO_ANSWER_MS = 1200;   // to a wish: then nobody waits for it any more

}  // namespace

// Prediction stays on unless its hook says "0", while the log needs some text in its hook.
Walker::Walker(World& world)
    : world_(world),
      me_(world.entities.own),
      way_(me_.way),
      predicts_(world.scene.service<Config>().hook("TYV_PREDICT") != "0"),
      logs_(!world.scene.service<Config>().hook("TYV_MOVE_LOG").empty()) {
    set_updating(true);
}

void Walker::ready() {
    auto& net = service<Net>();
    service<OwnCharacter>().renewed.connect(*this, &Walker::take_info);
    net.on(*this, &Walker::take_move);
    net.on(*this, &Walker::take_place);
    net.on(*this, &Walker::take_stop);
    net.on(*this, &Walker::take_flight);
    net.on(*this, &Walker::take_refusal);
    net.on(*this, &Walker::take_teleport);
    // The next session has a world of its own, and must not hear from him.
    net.connection_lost.connect(*this, [this](const std::string&) {
        // Halting comes first because `look_on` then notes where he stands, and from there on
        // `update` returns early.
        halt();
        look_on();
    });
}

// --- where he stands ---

Vec3 Walker::base() const { return me_.at() - Vec3(0, above_, 0); }

bool Walker::is_free_height() const { return flying || me_.swimming; }

// Server speeds are hundredths of a scene unit: a run speed of 120 gives 1.2 a second. Anything
// below 20 counts as 20, so he keeps moving at 0.2 at least. A swimmer without a swim speed goes
// at the speeds for land.
float Walker::pace() const {
    constexpr float OFFLINE = 1.2f, LEAST = 20;
    if (!world_.is_online()) return OFFLINE;
    const ActorInfo& info = me_.info;
    const bool swims = me_.swimming && info.swim_speed > 0;
    const float speed = swims         ? me_.running ? info.swim_speed : info.swim_walk
                        : me_.running ? info.run_speed
                                      : info.walk_speed;
    return std::max(speed, LEAST) * 0.01f;
}

// More than a lookup: it also switches swimming on or off, and with `By::server` it records the
// point as the server's place for him. So it is called for where he really goes, not to probe some
// other spot.
Vec3 Walker::ground(Vec3 point, Terrain::By by) {
    const Terrain& terrain = world_.terrain;
    if (by == Terrain::By::server) way_.server = point;
    if (flying) {
        gait::set_swimming(me_, false);
        return point;
    }
    const float fall = by == Terrain::By::client ? DEEPEST_FALL : Terrain::USUAL_FALL;
    const auto top = terrain.swim_top(point, me_.stature(), fall);
    gait::set_swimming(me_, top.has_value());
    if (!top) return {point.x, terrain.floor_at(point, by), point.z};

    const float floats = Terrain::float_feet_y(*top, me_.stature());
    // Whoever is near the surface is drawn to floating height, and whoever is clearly below stays
    // down. With swimming feet at 4.0, feet at 3.9 float, and feet at 3.8 count as diving.
    const bool dives = point.y < Terrain::swim_feet_y(*top, me_.stature()) - 0.15f;
    if (!dives) return {point.x, floats, point.z};
    const auto bottom = terrain.water_bottom(point, *top, 1);
    // A diver is kept 0.05 over the bottom, but the floating height is applied last, so in shallow
    // water it wins.
    return {point.x, std::min(floats, bottom ? std::max(point.y, *bottom + 0.05f) : point.y),
            point.z};
}

// Both offsets are dropped, so that he appears there at once and nothing glides afterwards. While
// his player looks on, the place to come back to moves along.
void Walker::place(Vec3 feet) {
    if (left_at_) left_at_ = feet;
    way_.correction = Vec3(0);
    above_ = 0;
    me_.body->set_position(ground(feet, Terrain::By::server));
    last_ = me_.at();
    world_.view.recentre();
}

// Leaves a walking character alone, since `walk` finds his height in each step.
void Walker::resnap() {
    if (!me_.body || me_.moving) return;
    const Vec3 at = base();
    const auto [point, by] = gait::idle_place(way_, at);
    const Vec3 there = ground(point, by);
    const float rise = at.y - there.y;
    if (std::abs(rise) <= 0.01f) return;
    // The body stays where it was seen and sinks or rises from there. If the ground turns out 0.2
    // lower, `above_` grows by 0.2 and `update` lets it fade. From 0.6 on he is put there at once.
    above_ = std::abs(rise) < 0.6f ? std::clamp(above_ + rise, -0.6f, 0.6f) : 0;
    me_.body->set_position({at.x, there.y + above_, at.z});
    last_ = me_.at();
}

// --- what the player wants ---

void Walker::move_to(Vec3 target, bool by_click) {
    stick_stop_until_ = 0;
    world_.marker.dismiss();
    world_.entities.targeting.call_off_attack();
    if (!me_.body || looks_on()) return;
    if (world_.is_online()) {
        const Vec3i to = scene_to_server(target);
        if (logs_) log::print("[move] запрос -> {} {} {}", to.x, to.y, to.z);
        service<Net>().game()->move_to(to, scene_to_server(base()), by_click);
        const std::int64_t now = tree().clock().ms();
        // The oldest wish keeps its time, so that repeated wishes do not make the server look
        // faster. With wishes at 1000 and 1300 ms, an answer at 1400 counts as 400 ms. After 1200
        // ms without an answer the next wish starts the count anew.
        if (now - asked_at_ > NO_ANSWER_MS) asked_at_ = now;
        predict(target);
        return;
    }
    // Offline nobody gives heights for the way, so the floor alone decides them.
    path_start_.reset();
    start(target);
}

// While his player looks on he does not walk: the target simply becomes the place where he will
// stand on return. Following is cleared here, so a caller that wants it must set it afterwards.
void Walker::start(Vec3 target) {
    if (left_at_) {
        left_at_ = target;
        return;
    }
    way_.follow.reset();
    way_.target = target;
    set_out(me_);
}

void Walker::approach(Vec3 ground, Actor* whom, float distance) {
    prediction_.reset();
    // Taking the time also clears it: one wish explains one approach. If it was made less than
    // 1200 ms ago, the player's marker still fits and stays.
    const bool wishes = tree().clock().ms() - std::exchange(asked_at_, 0) < NO_ANSWER_MS;
    path_start_.reset();
    stick_stop_until_ = 0;
    steer_.reset();
    replaced_.reset();
    me_.sitting = false;
    start(ground);
    if (!whom) return;
    way_.follow = {*whom, distance, 0};
    if (!wishes) world_.marker.dismiss();  // he goes somewhere else now
}

// The report must go out before `moving` is cleared, as it is sent for a walking character alone.
// Following ends here too; `update` saves it first where he should go on later.
void Walker::halt() {
    if (me_.moving && world_.is_online()) report_position();
    me_.moving = false;
    way_.follow.reset();
    carry_on(me_);
}

// Unlike `halt` this tells the server nothing. A call without `until_told` does not lift an
// earlier refusal; `stand_up`, a new path or a teleport does.
void Walker::stand_still(bool until_told) {
    way_.follow.reset();
    steer_.reset();
    prediction_.reset();
    me_.moving = false;
    refused_ |= until_told;
}

// Whatever the occasion of a report, the next one in a walk is put off by half a second.
void Walker::report_position() {
    constexpr double EVERY_S = 0.5;
    report_in_ = EVERY_S;
    service<Net>().send(
        write(PositionReport{scene_to_server(base()), yaw_to_heading(me_.body->yaw())}));
}

void Walker::look_on() {
    // A second call must not overwrite the place, because by then the body may have gone with the
    // camera.
    if (left_at_) return;
    left_at_ = base();
    stand_still();
}

void Walker::come_back() {
    // Cleared before `place` is called, so that he no longer counts as looking on.
    const auto there = std::exchange(left_at_, {});
    if (!there || !me_.body) return;
    place(*there);
    carry_on(me_);
}

// --- following somebody ---

// False when he has come as near as he wants.
bool Walker::follows_on(Vec3 base) {
    // With nobody to follow, or nobody who can be followed any more, he goes on to the last target
    // as on a plain walk.
    if (!way_.follow || !gait::can_follow(*way_.follow)) {
        way_.follow.reset();
        return true;
    }
    const auto place = gait::place_beside(*way_.follow, base, gait::ARRIVED);
    if (place) way_.target = *place;
    return place.has_value();
}

// Called while he stands beside somebody, with `way_.follow` set. He sets out again if the other
// has moved off, until the time set on arrival runs out or something holds him.
void Walker::resume_follow(Vec3 base) {
    const std::int64_t now = tree().clock().ms();
    if (now > way_.follow->until || !gait::can_follow(*way_.follow) || me_.dead ||
        me_.until > now || is_immobile())
        way_.follow.reset();
    else if (const auto place = gait::place_beside(*way_.follow, base, gait::SLACK)) {
        way_.target = *place;
        set_out(me_);
    }
}

// --- every frame ---

void Walker::update(double dt) {
    service<HangWatch>().at(HangWatch::PHASE_WORLD);
    if (!me_.body || looks_on()) return;
    const FrameProf::Section timing(service<FrameProf>(), "world move");
    constexpr int HELD_MS = 1200;
    // Predictions and replaced paths are timed with `awake_ms`, the other times with `ms`; the two
    // must not be compared with each other.
    const std::int64_t now = tree().clock().ms(), awake = tree().clock().awake_ms();

    // Has to come before `base()` is read, since it may put the body back and change both offsets.
    absorb_outside_move();
    if (prediction_ && awake - prediction_->since > NO_ANSWER_MS)
        cancel_prediction("нет ответа на движение");
    if (replaced_ && awake - replaced_->since > HELD_MS) restore_server_path();

    Vec3 at = base();
    float glided = 0;
    if (way_.correction != Vec3(0)) {
        const Vec3 part = gait::take_part(way_.correction, bleed_factor(dt));
        at += part;
        glided = glm::length(part);
    }
    // `halt` forgets whom he follows, so that is kept aside and put back with a time limit. The
    // correction is dropped because he is near enough already.
    if (me_.moving && !follows_on(at)) {
        const auto whom = way_.follow;
        halt();
        way_.correction = Vec3(0);
        way_.follow = whom;
        way_.follow->until = now + gait::FOLLOW_MS;
    } else if (!me_.moving && way_.follow) {
        resume_follow(at);
    }
    if (me_.moving)
        at = walk(at, dt, glided);
    else if (glided > 0)
        at = settle(at, ground(at, Terrain::By::client), glided);

    constexpr double SMOOTH_S = 0.07;
    // After 0.07 s about 37 % is left, whatever the frame rate: 0.2 becomes 0.074. The tiny rest
    // is cut off, so that it comes to an end.
    above_ = std::abs(above_) < 0.001f ? 0 : above_ * static_cast<float>(std::exp(-dt / SMOOTH_S));
    me_.body->set_position(at + Vec3(0, above_, 0));
    last_ = me_.at();
    if (me_.moving && world_.is_online() && (report_in_ -= dt) <= 0) report_position();
    world_.view.follow(me_.origin(), dt);
    print_statistics(dt);
}

// Returns the new standing place without touching the body. `glided` is what the correction has
// already moved him in this frame; `settle` needs it to tell a slope from a step.
Vec3 Walker::walk(Vec3 at, double dt, float glided) {
    const Vec3 way = level(way_.target - at);
    const float distance = glm::length(way);
    // The server stops him at the same place: what it has corrected on the way counts no more.
    if (distance < gait::ARRIVED) {
        const auto by = path_start_ ? Terrain::By::server : Terrain::By::client;
        at = settle(at, ground(way_.target, by), 0);
        way_.correction = Vec3(0);
        halt();
        return at;
    }
    // Where a stick was let go, or a path of the server ends, he does not turn back.
    const Vec3 facing{std::cos(me_.body->yaw()), 0, -std::sin(me_.body->yaw())};
    // For a while after `mark_stick_move`, a target less than 1.5 away that lies behind him counts
    // as reached.
    const bool overshot =
        tree().clock().ms() < stick_stop_until_ && distance < 1.5f && glm::dot(way, facing) < 0;
    // The rest of the way becomes a correction, so he slides the last bit while standing instead
    // of turning round.
    if (passed_end(at) || overshot) {
        way_.correction = way;
        halt();
        return at;
    }

    const auto seconds = static_cast<float>(dt);
    const float speed = pace() * speed_factor();
    const Vec3 dir = way / distance;
    float step = std::min(speed * seconds, distance);
    if (distance > 0.1f) turn_towards(*me_.body, way, dt);
    keep_pace(me_);
    const auto height = path_height(at + way_.correction);
    if (is_free_height() && height) {
        // The way through air or water is sloped.
        const float whole = std::hypot(distance, way_.target.y - *height);
        // Speed holds along the slope, so the level step is shorter. With 3 to go level and 4 in
        // height the way is 5 long, and 0.12 of travel gives 0.072 level.
        step = std::min(step, speed * seconds * distance / std::max(whole, 0.001f));
        at += dir * step;
        const Vec3 there{at.x, path_height(at + way_.correction).value_or(at.y), at.z};
        return settle(at, ground(there, Terrain::By::client), speed * seconds + glided);
    }
    // Offline there is no server to keep him out of walls. The ray starts 0.35 over his feet, to
    // pass over low sills, and reaches 0.08 beyond the step.
    if (!world_.is_online() && world_.terrain.cast(at + Vec3(0, 0.35f, 0), dir * (step + 0.08f))) {
        halt();
        return at;
    }
    at += dir * step;
    return settle(at, tread(at), step + glided);
}

// Where he is after a step on his feet.
Vec3 Walker::tread(Vec3 at) {
    const Terrain& terrain = world_.terrain;
    Vec3 point{at.x, path_height(at).value_or(at.y), at.z};
    const Vec3 below = at - Vec3(0, 0.01f, 0);  // so that a level floor differs from none
    const float underfoot = terrain.floor_at(below);
    // `floor_at` gives back the height it was asked for when it finds no floor, so equality means
    // that nothing is underfoot.
    const bool falls = underfoot == below.y;
    // Over deep water the point keeps its height, and `ground` below decides where he swims.
    if (!falls || !terrain.swim_top(point, me_.stature(), DEEPEST_FALL)) {
        float floor =
            terrain.floor_at(point, path_start_ ? Terrain::By::server : Terrain::By::client);
        if (floor == point.y && !is_free_height())
            floor = terrain.floor_at(point, Terrain::By::client, 50);
        // The straight way may lead through what he walks on, such as a bridge or a quay.
        point.y = falls || !path_start_ ? floor : std::max(floor, underfoot);
    }
    return keep_on_path(ground(point, Terrain::By::client), at);
}

// The height of the straight way there, when the server has given one.
std::optional<float> Walker::path_height(Vec3 at) const {
    // Interpolated by the level distance covered: from height 2 to 6 over 10 units, 2.5 covered
    // gives 3. A path shorter than 0.01 has the target's height.
    if (!path_start_) return {};
    const float whole = level_distance(*path_start_, way_.target);
    const float share =
        whole < 0.01f ? 1 : std::clamp(level_distance(*path_start_, at) / whole, 0.0f, 1.0f);
    return path_start_->y + share * (way_.target.y - path_start_->y);
}

// True from the line across the target onwards, even if he passes beside it. Without a path from
// the server there is no such line.
bool Walker::passed_end(Vec3 at) const {
    return path_start_ && glm::dot(level(way_.target - at), level(way_.target - *path_start_)) <= 0;
}

// Under a bridge that the path leads over lies a floor, too.
Vec3 Walker::keep_on_path(Vec3 there, Vec3 at) const {
    const auto height = is_free_height() ? std::nullopt : path_height(at);
    // Small differences are left to the floor. With the path at 5.0, a floor at 2.0 and a deck at
    // 4.9, he is too far below and is lifted to 4.9.
    if (!height || there.y >= *height - 0.35f) return there;
    const float floor = world_.terrain.floor_at({at.x, *height, at.z});
    if (floor == *height || floor <= there.y + 0.1f) return there;
    return {at.x, floor, at.z};
}

// He takes the new height; a step that the way does not explain is glided over.
Vec3 Walker::settle(Vec3 at, Vec3 there, float moved) {
    const float rise = there.y - at.y;
    // What he moved explains a rise of 1.2 times that, plus 0.015: after a step of 0.02 up to
    // 0.039 is a slope and followed directly. For a sudden 0.2 upwards `above_` drops by 0.2, so
    // the body starts from its old height.
    if (std::abs(rise) > moved * 1.2f + 0.015f) {
        const float limit = is_free_height() ? 3.0f : 0.6f;
        const bool glides = std::abs(rise) < limit;
        above_ = glides ? std::clamp(above_ - rise, -limit, limit) : 0;
        statistics_.steps += glides;
    }
    return there;
}

// Somebody else has moved him since the last frame.
void Walker::absorb_outside_move() {
    // The exact comparison works because `last_` was read back from the same body after it was
    // set.
    if (!last_ || me_.at() == *last_) return;
    const Vec3 shove = me_.at() - *last_;
    if (glm::length(level(shove)) < 1.5f && std::abs(shove.y) < 0.6f) {
        way_.correction += level(shove);
        above_ = std::clamp(-shove.y, -0.6f, 0.6f);
        // He is shown where he was, while the shove is kept as offsets: sideways in the
        // correction, upwards in `above_`. Pushed up by 0.2, he stands 0.2 higher but is drawn at
        // the old height.
        me_.body->set_position({last_->x, me_.at().y + above_, last_->z});
        ++statistics_.shoves;
    } else {
        // Too far to glide: he stays where he was put, and older offsets no longer apply.
        way_.correction = Vec3(0);
        above_ = 0;
    }
    last_ = me_.at();
}

}  // namespace kv
