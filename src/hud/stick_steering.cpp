/*
 * Turns the stick's direction into move orders and decides when to send one, turn aside or stop.
 * steer() deals with casts and rest first, then lets plan() act every PERIOD or at a clear turn.
 * plan() learns from was_blocked() how the last order went, tries the walls the client knows of,
 * then the detours, and sends through order(), which skips a cell he is already moving to. Between
 * orders stick_steer() keeps turning him while the way is straight. climb() has its own timer but
 * shares order() and cell_.
 */
#include "hud/stick_steering.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>

#include "engine/base/tree.h"
#include "faces/coordinates.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr float STEP = 2.5f, STOP = 0.2f, PROBE = 0.5f, CLIMB = 0.4f;  // scene units
constexpr double PERIOD = 0.2, REST = 0.1;                             // seconds
constexpr float NO_ROOM = 0.1f;

// Turns about the vertical axis and drops the height: (1, 0, 0) by 90 degrees gives (0, 0, -1).
Vec3 turned_left(Vec3 way, float radians) {
    const float c = std::cos(radians), s = std::sin(radians);
    return {way.x * c + way.z * s, 0, way.z * c - way.x * s};
}

bool same_way(Vec3 a, Vec3 b) {
    static const float LEAST = std::cos(glm::radians(12.0f));
    return glm::dot(a, b) >= LEAST;
}

}  // namespace

StickSteering::StickSteering(World& world) : world_(world), me_(world.entities.own) {}

void StickSteering::steer(std::optional<Vec3> way, double dt) {
    const bool acts = world_.is_online() && !me_.dead;
    const bool feigns_death = acts && me_.fake_dead;
    const bool casts = acts && me_.cast_end > world_.tree().clock().ms();
    if (!way || casts || feigns_death) world_.walker.steer_release();
    // With nothing left on the timer, the first frame after the cast plans at once if the stick is
    // still pushed.
    if (casts || feigns_death) order_in_ = 0;
    if (feigns_death) {
        running_ = false;
        wanted_.reset();
        return;
    }
    if (!way) {
        // A thumb that crosses the middle for less than REST does not end the run, as the next
        // push zeroes rest_.
        rest_ += dt;
        if (wanted_ && rest_ >= REST) end_run();
        return;
    }
    rest_ = 0;
    if (casts) return;

    const bool turned = wanted_ && !same_way(*wanted_, *way);
    // A clear turn of the stick takes him back at once; the same way has to wait until
    // is_sent_away() lets go, a second after the sending at the latest.
    if (wanted_ && !turned && is_sent_away()) return world_.walker.steer_release();

    order_in_ -= dt;
    if (order_in_ <= 0 || turned) plan(*way, turned);
    live_way_ = *way;
    if (straight_ && running_)
        world_.walker.stick_steer(*way, STEP);
    else
        world_.walker.steer_release();
}

void StickSteering::release() {
    world_.walker.steer_release();
    end_run();
    detours_.forget();
}

void StickSteering::end_run() {
    detours_.rest();
    order_in_ = 0;
    wanted_.reset();
    if (std::exchange(running_, false) && !is_sent_away()) stop();
}

// An attack or a talk that he was sent to is not called off by a thumb that only stays on the stick
// for a while, nor by its going.
bool StickSteering::is_sent_away() const {
    constexpr int GIVEN_MS = 1000;
    const std::int64_t sent = world_.entities.targeting.sent_ms();
    return sent > ordered_ms_ && world_.tree().clock().ms() - sent < GIVEN_MS;
}

void StickSteering::stop() {
    Walker& walker = world_.walker;
    if (!world_.is_online()) return walker.halt();
    // On a straight run the stick may have turned since the last order, so the stop follows
    // live_way_ and not way_.
    const Vec3 way = straight_ ? live_way_ : way_;
    // The stop may fall into the cell of the last order, and order() would then skip it.
    cell_.reset();
    if (!order(way, walker.stick_lead(STOP), true)) order(way, NO_ROOM);
    walker.mark_stick_move();
}

// --- orders ---

void StickSteering::plan(Vec3 way, bool turned) {
    order_in_ = PERIOD;
    ordered_ms_ = world_.tree().clock().ms();
    const auto blocked = was_blocked();
    if (turned)
        detours_.forget();
    else if (running_ && blocked)
        detours_.note(*blocked);
    wanted_ = way;
    straight_ = false;
    if (detours_.straight() && plan_around_wall(way, blocked)) return;
    const bool detour = !detours_.straight();
    if (detours_.goes_on(me_.moving)) return;
    // goes_on() may have set the detours back to straight, so the wall check left out above is
    // made now; the old answer came from the detour and is not passed on.
    if (detour && detours_.straight() && plan_around_wall(way, {})) return;

    way_ = turned_left(way, glm::radians(detours_.angle()));
    running_ = true;
    length_ = STEP;
    if (order(way_, STEP, true))
        straight_ = detours_.straight();
    else
        detours_.next();
}

std::optional<bool> StickSteering::was_blocked() {
    const auto& replies = world_.walker.replies();
    // Both counters are brought up to date before either return, so that old news is not taken for
    // new at the next plan.
    const bool refused = std::exchange(refusals_seen_, replies.refusals) != replies.refusals;
    const bool answered = std::exchange(paths_seen_, replies.paths) != replies.paths;
    if (refused) return true;
    if (!answered) return {};
    // After a full step of 2.5 a path under 0.5 counts as blocked; after a slide of 0.6 the bound
    // is 0.3.
    return replies.length < std::min(0.5f, length_ / 2);
}

// Whether there is a wall, and so no straight way to order.
bool StickSteering::plan_around_wall(Vec3 way, std::optional<bool> blocked) {
    constexpr float SAME_PLACE = 0.08f;
    if (world_.walker.is_free_height()) return false;
    const Vec3 feet = me_.at();
    const auto plan = world_.walker.stick_plan(feet, way, STEP);
    if (plan.hold) {
        slide_to_.reset();
        detours_.note(false);
        stand_at_wall(feet, way, blocked);
        return true;
    }
    stand_.reset();
    if (!plan.wall) {
        slide_to_.reset();
        return false;
    }
    if (slide_to_ && me_.moving && level_distance(*slide_to_, plan.to) < SAME_PLACE) return true;
    slide_to_ = plan.to;
    length_ = level_distance(feet, plan.to);
    way_ = Vec3(plan.to.x - feet.x, 0, plan.to.z - feet.z) / length_;
    running_ = true;
    order(way_, length_);
    return true;
}

void StickSteering::stand_at_wall(Vec3 feet, Vec3 way, std::optional<bool> blocked) {
    constexpr float SAME_SPOT = 0.3f;
    constexpr int ASK_EVERY = 4;  // periods
    if (!stand_ || level_distance(stand_->at, feet) > SAME_SPOT || !same_way(stand_->way, way))
        stand_ = {feet, way};
    else if (stand_->asked && blocked)
        stand_->refused = *blocked, stand_->asked = false;
    // He asks at every fourth plan, about each 0.8 seconds, and after a refusal not again until a
    // new Stand begins, as after a move of more than 0.3.
    if (++stand_->periods % ASK_EVERY != 0 || stand_->refused) return;
    stand_->asked = true;
    way_ = way;
    running_ = true;
    length_ = 2 * PROBE;  // so that a path shorter than the whole probe counts as blocked
    world_.walker.no_predict();
    order(way, PROBE);
}

bool StickSteering::order(Vec3 way, float distance, bool up_to_walls) {
    constexpr int CELL_BITS = 4, CELL_HEIGHT = 64;  // of the server's units
    const Vec3 feet = me_.at();
    const bool free_height = world_.walker.is_free_height();
    if (up_to_walls && !free_height) {
        distance = world_.terrain.wall_free(feet, me_.stature(), way, distance);
        if (distance < NO_ROOM) return false;
    }
    // Unless he flies or swims, the height of the feet stays if the ray, from 0.8 above the goal
    // to 1 below it, meets no ground.
    Vec3 to = feet + way * distance;
    if (free_height)
        to.y = world_.walker.free_move_height(to, climb_);
    else if (const auto ground = world_.terrain.cast(to + Vec3(0, 0.8f, 0), {0, -1.8f, 0}))
        to.y = ground->point.y;

    const Vec3i point = scene_to_server(to);
    // Cells are 16 units wide: x 100 and 111 both give 6, 112 gives 7. While he still moves to the
    // same cell nothing is sent, so true means only that there was room.
    const Vec3i cell{point.x >> CELL_BITS, point.y >> CELL_BITS, point.z};
    const bool on_the_way = me_.moving && cell_ && cell_->x == cell.x && cell_->y == cell.y &&
                            std::abs(cell_->z - cell.z) < CELL_HEIGHT;
    if (on_the_way) return true;
    cell_ = cell;
    world_.walker.move_to(to, false);
    return true;
}

// --- up and down ---

void StickSteering::climb(int step, bool stick_rests, double dt) {
    // A new direction zeroes the timer, so its first order need not wait out the old period.
    if (std::exchange(climb_, step) != step) climb_in_ = 0;
    if (!stick_rests) return;
    if (step != 0) {
        climb_in_ -= dt;
        if (climb_in_ > 0) return;
        climb_in_ = PERIOD;
        climbing_ = true;
        order(open_way(), CLIMB);
    } else if (std::exchange(climbing_, false) && world_.is_online()) {
        cell_.reset();
        order(ahead(), world_.walker.stick_lead(STOP));
    }
}

Vec3 StickSteering::ahead() const { return turned_left({1, 0, 0}, me_.body->yaw()); }

Vec3 StickSteering::open_way() const {
    constexpr float ROOM = CLIMB + 0.3f;
    // The smallest turns come first, left before right; if all eight are closed within 0.7, he
    // goes ahead all the same.
    for (const float turn : {0.0f, 45.0f, -45.0f, 90.0f, -90.0f, 135.0f, -135.0f, 180.0f}) {
        const Vec3 way = turned_left(ahead(), glm::radians(turn));
        if (!world_.terrain.cast(me_.centre(), way * ROOM)) return way;
    }
    return ahead();
}

}  // namespace kv
