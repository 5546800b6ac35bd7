/*
 * Starts walks before the server has answered, and fits its messages into the walk that is already
 * going on. `predict` notes where he set out; `take_move` replaces that guess with the server's
 * path, while a refusal or a timeout leads through `cancel_prediction` back to the start.
 * Differences in position go through `correct`, which jumps when they are large and otherwise
 * leaves offsets that `update` bleeds away. The times and distances of the replies also yield
 * `reply_time_` and a speed factor, which the walk and the stick use.
 */
#include <algorithm>
#include <glm/geometric.hpp>

#include "core/frame_prof.h"
#include "engine/base/log.h"
#include "faces/coordinates.h"
#include "net/game_client.h"
#include "net/input_modifiers.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/dest_marker.h"
#include "world/entities.h"
#include "world/gait.h"
#include "world/own_character.h"
#include "world/play_camera.h"
#include "world/square_stream.h"
#include "world/walker.h"
#include "world/world.h"

// The player's wishes run ahead of the server's word, and what it says then is folded in.
namespace kv {
namespace {

constexpr int PAUSE_MS = 700;       // without predictions after a refusal
constexpr int REPLIES_MS = 600;     // longer apart, replies tell nothing about the speed
constexpr float SHORT_PATH = 0.5f;  // the server has not let him go far
constexpr float MOST_REPLY_S = 0.6f;

// Effects that hold a character where he is.
constexpr std::int32_t IMMOBILE_MASK = 0xE0EC0;

}  // namespace

float Walker::reply_time() const { return std::clamp(reply_time_, 0.0f, MOST_REPLY_S); }

bool Walker::is_immobile() const {
    return refused_ || (service<OwnCharacter>().info.abnormal & IMMOBILE_MASK);
}

void Walker::no_predict() { no_predict_until_ = tree().clock().ms() + PAUSE_MS; }

void Walker::take_info(const UserInfo& info) {
    constexpr int FLYING_MOUNT = 2;
    // Without an open prediction this does nothing; a path that the server has granted goes on.
    if (info.abnormal & IMMOBILE_MASK) cancel_prediction("обездвижен");
    flying = info.mount_type == FLYING_MOUNT || info.flying;
    const bool running = info.running != 0;
    if (std::exchange(me_.running, running) != running) carry_on(me_);
}

// --- ahead of the server ---

void Walker::predict(Vec3 target) {
    constexpr float NEAREST = 0.3f, FARTHEST_WALL = 4;
    const std::int64_t now = tree().clock().ms();
    // While he is walking, a new target waits for the server's path; only a standing character
    // sets out early.
    if (!predicts_ || me_.moving || me_.dead || me_.sitting || me_.until > now || is_immobile() ||
        now < no_predict_until_)
        return;
    const Vec3 feet = base();
    const float distance = level_distance(feet, target);
    // Also keeps the division by the distance below away from zero.
    if (distance < NEAREST) return;
    if (!is_free_height()) {
        const Vec3 way = level(target - feet) / distance;
        const float reach = std::min(distance, FARTHEST_WALL);
        const float free = world_.terrain.wall_free(feet, me_.stature(), way, reach);
        // The walk ends at the wall instead of running into it: with the target 6 away and a wall
        // at 2.5 he goes 2.5. A wall at 5 is beyond the 4 that are searched and changes nothing.
        if (free < reach) {
            if (free < NEAREST) return;
            target = feet + way * free;
        }
    }
    prediction_ = {feet, tree().clock().awake_ms()};
    // In air or water the height must run evenly from here to the target. On foot the floor gives
    // it, so there is no path yet.
    path_start_ = is_free_height() ? std::optional(feet) : std::nullopt;
    start(target);
}

void Walker::cancel_prediction(const char* reason) {
    if (!prediction_) return;
    const Vec3 from = std::exchange(prediction_, {})->from;
    // Cleared before `halt`, which would otherwise report to the server a place that it never sent
    // him to.
    me_.moving = false;
    halt();
    correct(from, reason);
}

// --- what the server says ---

void Walker::correct(Vec3 feet, const char* reason) {
    constexpr float BIG = 0.5f;
    // While his player looks on, the body is not his place, so just the remembered one changes.
    if (left_at_) {
        left_at_ = feet;
        return;
    }
    const float size = gait::correct(way_, base(), feet);
    if (logs_ && size > gait::NEGLIGIBLE)
        log::print("[move] коррекция {}: {:.0f} ед. Zr{}", reason, size * 100,
                   size > gait::JUMP ? " - перенос" : "");
    if (size > gait::JUMP) {
        ++statistics_.snaps;
        place(feet);
        return;
    }
    if (size > gait::NEGLIGIBLE) {
        ++statistics_.small;
        statistics_.big += size > BIG;
        statistics_.sum += size;
        statistics_.most = std::max(statistics_.most, size);
    }
    // A walking character gets his height in the next step, and on foot the floor decides.
    // Somebody idle in air or water has to be given it here.
    if (!is_free_height() || me_.moving) return;
    const float rise = base().y - ground(feet, Terrain::By::server).y;
    if (std::abs(rise) <= 0.01f) return;
    const Vec3 at = base();
    above_ = std::abs(rise) < 0.6f ? std::clamp(above_ + rise, -0.6f, 0.6f) : 0;
    // `at.y - rise` is the new standing height. From 4.0 to 3.7 the rise is 0.3, `above_` takes
    // it, and the body is still drawn at 4.0 before it sinks. This sum needs `above_` from before
    // the change to be outside `at`, as `base()` has it.
    me_.body->set_position({at.x, at.y - rise + above_, at.z});
    last_ = me_.at();
}

void Walker::take_move(const MoveToLocation& move) {
    if (move.obj_id != world_.entities.my_obj_id() || !me_.body) return;
    const std::int64_t now = tree().clock().ms();
    const Vec3 target = standing(move.target);
    Vec3 at = standing(move.pos);
    if (logs_)
        log::print("MoveToLocation: {} {} {} -> {} {} {}", move.pos.x, move.pos.y, move.pos.z,
                   move.target.x, move.target.y, move.target.z);
    prediction_.reset();
    // A path that no wish asked for tells nothing about the delay. A quarter of the difference is
    // taken over: from 0.1 s, an answer after 0.5 s leads to 0.2. Answers of a second or more are
    // ignored.
    if (const auto asked = std::exchange(asked_at_, 0)) {
        const auto seconds = static_cast<float>(now - asked) / 1000;
        if (seconds < 1) reply_time_ += 0.25f * (seconds - reply_time_);
    }
    const Vec3 way = level(target - at);
    const float length = glm::length(way);
    ++replies_.paths;
    replies_.length = length;
    if (length < SHORT_PATH) no_predict();
    // Must see `moving` as it was before this path; `start` sets him out below.
    adapt_speed(at, me_.moving);
    refused_ = false;

    // The path begins where the server put it, before the point is moved on for the delay; heights
    // are measured from here.
    path_start_ = at;
    // By now the server has moved him on.
    if (length > 0.001f)
        at += way / length * std::min(length, pace() * speed_factor() * reply_time() / 2);
    // The place is now ahead by half the reply time: at 1.2 units a second and 0.2 s that is 0.12,
    // though not beyond the target.
    correct(at, "MoveToLocation");
    replaced_.reset();
    // Comes before the steering, which needs a walking character and then bends this new target.
    start(target);
    if (length < SHORT_PATH)
        steer_.reset();
    else
        apply_steer();
}

void Walker::take_place(const ValidateLocation& place) {
    if (place.obj_id == world_.entities.my_obj_id() && me_.body)
        correct(standing(place.pos), "ValidateLocation");
}

void Walker::take_stop(const StopMove& stop) {
    if (stop.obj_id != world_.entities.my_obj_id() || !me_.body) return;
    // Dropped rather than cancelled: the message brings a place of its own, so he must not be sent
    // back to the start.
    prediction_.reset();
    replaced_.reset();
    steer_.reset();
    correct(server_to_scene(stop.pos), "StopMove");
    halt();
}

void Walker::take_flight(const FlyToLocation& flight) {
    if (flight.obj_id != world_.entities.my_obj_id() || !me_.body || !flight.rest) return;
    prediction_.reset();
    replaced_.reset();
    steer_.reset();
    correct(server_to_scene(flight.pos), "FlyToLocation");
    halt();
}

void Walker::take_refusal(const ActionRefused&) {
    // Without a waiting wish the refusal is not about walking. The wish is forgotten in either
    // case, so that a later path is not timed by it.
    if (std::exchange(asked_at_, 0) == 0) return;
    // It may have been the action that was refused.
    const std::int64_t now = tree().clock().ms();
    if (service<InputModifiers>().acted_recently() || me_.until > now) return;
    ++replies_.refusals;
    // On a granted path he may walk on. If he stands, or goes on a guess alone, the server does
    // not move him, and he is held until it does. This has to look at `prediction_` before it is
    // cancelled below.
    refused_ |= !me_.moving || prediction_;
    no_predict();
    cancel_prediction("отказ движения");
    restore_server_path();
}

// --- speed ---

void Walker::adapt_speed(Vec3 at, bool was_moving) {
    constexpr int SHORTEST_MS = 60;
    constexpr std::size_t MOST = 8, ENOUGH = 3;
    const std::int64_t now = tree().clock().ms(), gap = now - last_reply_at_;
    // A sample is the way between two of the server's places over the time between them, taken
    // from replies close together within one walk.
    if (was_moving && last_reply_at_ > 0 && gap >= SHORTEST_MS && gap <= REPLIES_MS) {
        samples_.push_back({level_distance(at, last_reply_), static_cast<float>(gap) / 1000});
        if (samples_.size() > MOST) samples_.pop_front();
        if (samples_.size() >= ENOUGH) {
            float distance = 0, seconds = 0;
            for (const Sample& sample : samples_)
                distance += sample.distance, seconds += sample.seconds;
            // Sums weigh long samples more than short ones. With 1.5 units in 1.0 s at a pace of
            // 1.2 the factor is 1.25; the limits keep odd replies from making him crawl or race.
            last_factor_ = std::clamp(distance / seconds / pace(), 0.85f, 1.35f);
        }
        // `last_factor_` outlives the samples, so that a new walk uses the earlier result from its
        // second timely reply on, before three samples are there.
        factor_ = last_factor_;
    } else if (gap > REPLIES_MS || !was_moving) {
        samples_.clear();
        factor_ = 1;
    }
    last_reply_ = at;
    last_reply_at_ = now;
}

// Reading it may reset it: when replies have stopped for 600 ms, he goes at his nominal speed
// again.
float Walker::speed_factor() {
    if (factor_ != 1 && tree().clock().ms() - last_reply_at_ > REPLIES_MS) {
        factor_ = 1;
        samples_.clear();
    }
    return factor_;
}

// Walking hides small corrections; large ones have to hurry.
float Walker::bleed_factor(double dt) const {
    // The share of the correction to take in this frame. It must not be zero when he walks, since
    // its size is divided by; `update` asks only when there is some. With 0.5 left and a pace of
    // 1.2 the speed is 1.2 * (0.12 + 0.25 * 4), about 1.34 units a second.
    constexpr float LARGE = 0.25f;
    const float size = glm::length(way_.correction);
    if (!me_.moving) return static_cast<float>(1 - std::exp(-dt / (size > LARGE ? 0.08 : 0.18)));
    const float speed = pace() * (0.12f + std::max(0.0f, size - LARGE) * 4);
    return std::min(1.0f, speed * static_cast<float>(dt) / size);
}

// --- teleports ---

void Walker::take_teleport(const TeleportNotice& notice) {
    if (notice.obj_id != world_.entities.my_obj_id() || !me_.body) return;
    prediction_.reset();
    replaced_.reset();
    steer_.reset();
    refused_ = false;
    // Nobody tells him that he casts, sits or feigns death no longer.
    me_.cast_end = 0;
    me_.fake_dead = me_.sitting = false;
    ++teleports_;
    world_.squares.begin_teleport();
    // Read before he is placed, for the distance that the ground loading is told about.
    const Vec3 from = me_.at();
    world_.entities.clear_for_teleport();
    const Vec3 to = standing(notice.pos);
    // Comes before `halt`, so that a report sent there already names the new place.
    place(to);
    halt();
    world_.marker.dismiss();
    finish_teleport(to, level_distance(from, me_.at()));
}

// Runs on after two drawn frames. The number tells whether another teleport has begun meanwhile,
// whose own call then finishes the work; the place tells whether he has moved and must not be put
// back.
Flow Walker::finish_teleport(Vec3 to, float distance) {
    const auto number = teleports_;
    const Vec3 arrived = me_.at();
    co_await frames_drawn(2);
    if (number != teleports_) co_return;
    world_.squares.end_teleport(square_under(to), distance);
    // Only now there may be a floor under him.
    if (!me_.moving && level_distance(me_.at(), arrived) < 0.01f) place(to);
}

// --- for the log ---

void Walker::print_statistics(double dt) {
    constexpr double PERIOD_S = 10;
    if (!logs_ && !service<FrameProf>().on()) return;
    auto& now = statistics_;
    if ((now.seconds += dt) < PERIOD_S) return;
    if (now.small + now.snaps + now.shoves > 0)
        log::print(
            "[move] 10 с: коррекций {} (средняя {:.0f}, макс {:.0f} ед. Zr, > 50 ед. {}), "
            "переносов "
            "{}, сдвигов модулями {}, ступенек {}, задержка {:.0f} мс",
            now.small, now.sum * 100 / static_cast<float>(std::max(1, now.small)), now.most * 100,
            now.big, now.snaps, now.shoves, now.steps, reply_time_ * 1000);
    // A period with nothing to tell is cleared as well, so each line covers its own ten seconds.
    now = {};
}

}  // namespace kv
