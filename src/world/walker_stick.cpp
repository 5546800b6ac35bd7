/*
 * Turns a direction of the stick into places to walk to, and bends a walk under way before the
 * server's next path arrives. `stick_plan` changes nothing: it returns a target that slides along
 * a wall or steps round a narrow obstacle. `stick_steer` keeps the direction in `steer_` and lets
 * `apply_steer` move the target, with the server's path put aside in `replaced_`.
 * `restore_server_path` takes that back when no newer path has come.
 */
#include <algorithm>
#include <glm/geometric.hpp>

#include "faces/coordinates.h"
#include "net/game_client.h"
#include "net/net.h"
#include "scenery/gfx.h"
#include "world/entities.h"
#include "world/walker.h"
#include "world/world.h"

// What the stick on the screen asks of the player's character.
namespace kv {
namespace {

constexpr int STICK_MS = 1200;
constexpr float SHORTEST = 0.1f;  // a way that is worth going

// The cosine between the way and the line straight into the wall: 1 head on, near 0 along it. The
// lower limit keeps the divisions in `stick_plan` finite.
float facing(Vec3 way, const Terrain::Wall& wall) {
    return std::max(-glm::dot(way, wall.normal), 0.05f);
}

}  // namespace

// The step aside that leads past what is narrow, such as a post. Nobody steps off a pier for it.
std::optional<Vec3> Walker::way_past(Vec3 feet, Vec3 way, float free) const {
    // Tries offsets of 0.15, 0.3 and so on, left before right, and returns the first that works,
    // hence the smallest detour.
    constexpr float FARTHEST = 0.6f, STEP = 0.15f, BEYOND = 0.5f, FALL = 0.8f;
    const Terrain& terrain = world_.terrain;
    const Vec3 left(way.z, 0, -way.x);
    const float room[]{terrain.wall_free(feet, me_.stature(), left, FARTHEST),
                       terrain.wall_free(feet, me_.stature(), -left, FARTHEST)};
    for (float far = STEP; far <= FARTHEST; far += STEP)
        for (const int side : {0, 1}) {
            const Vec3 aside = left * (side == 0 ? far : -far);
            // The side needs room for the step, and ground within 0.8 above or below his feet.
            if (room[side] < far ||
                !terrain.cast(feet + aside + Vec3(0, FALL, 0), {0, -2 * FALL, 0}))
                continue;
            if (!terrain.wall_probe(feet + aside, me_.stature(), way, free + BEYOND)) return aside;
        }
    return {};
}

Walker::Plan Walker::stick_plan(Vec3 feet, Vec3 way, float lead) const {
    constexpr float CLEARANCE = Terrain::CLEARANCE, LEAST_TANGENT = 0.3f;
    const Terrain& terrain = world_.terrain;
    const Plan open{feet + way * lead}, blocked{feet, true, true};
    const auto wall = terrain.wall_probe(feet, me_.stature(), way, lead + 2 * CLEARANCE);
    if (!wall) return open;
    const float straight = facing(way, *wall);
    // Turns the gap along the way into the gap across to the wall, takes off the clearance and
    // turns it back. If 1.0 is free at a cosine of 0.5 and the clearance were 0.2, he could go
    // (0.5 - 0.2) / 0.5 = 0.6.
    const float reach = std::clamp((wall->free * straight - CLEARANCE) / straight, 0.0f, lead);
    if (reach >= lead - 0.01f) return open;

    Vec3 off = way * reach;
    const Vec3 tangent = way - wall->normal * glm::dot(way, wall->normal);
    // What is left of the lead is spent along the wall, and he is pushed off it where he is too
    // near. Within about 17 degrees of head on there is no clear side to slide to, so a step aside
    // is tried instead.
    if (glm::length(tangent) >= LEAST_TANGENT) {
        const float too_near = std::max(CLEARANCE - wall->free * straight, 0.0f);
        off += glm::normalize(tangent) * (lead - reach) + wall->normal * too_near;
    } else if (const auto aside = way_past(feet, way, wall->free)) {
        off += *aside;
    }
    float length = glm::length(level(off));
    if (length < SHORTEST) return blocked;
    const Vec3 slide = level(off) / length;
    // The slide may end in a corner, so it is shortened by the same sum. The result can be
    // negative; the check below catches that.
    if (const auto next = terrain.wall_probe(feet, me_.stature(), slide, length + CLEARANCE)) {
        const float angle = facing(slide, *next);
        length = std::min(length, (next->free * angle - CLEARANCE) / angle);
    }
    if (length < SHORTEST) return blocked;
    return {feet + slide * length, true, false};
}

void Walker::stick_steer(Vec3 way, float lead) {
    // Kept beyond this call, so that `take_move` can bend the next path of the server as well.
    steer_ = {way, lead};
    apply_steer();
}

void Walker::apply_steer() {
    constexpr float SAME_WAY = 0.99966f;  // cosine of 1.5 degrees
    constexpr float NEAR = 0.3f;
    const std::int64_t now = tree().clock().ms();
    if (!steer_ || !me_.moving || !predicts_ || !world_.is_online() || is_free_height() ||
        now < no_predict_until_ || now < stick_stop_until_ || is_immobile() || me_.dead ||
        me_.sitting || me_.until > now)
        return;
    const Vec3 feet = base(), way = level(way_.target - feet);
    const float distance = glm::length(way);
    // He already goes that way, so the server's path and its known heights are kept.
    if (distance > NEAR && glm::dot(way / distance, steer_->way) > SAME_WAY) return;
    const float free = world_.terrain.wall_free(feet, me_.stature(), steer_->way, steer_->lead);
    if (free < NEAR) return;
    // Steering again finds no `path_start_` and keeps the path put aside first, with its time. So
    // the limit in `update` runs from the first turn.
    if (path_start_) replaced_ = {way_.target, *path_start_, tree().clock().awake_ms()};
    way_.follow.reset();
    way_.target = feet + steer_->way * free;
    // The known heights belong to the old way; on the new one the floor decides.
    path_start_.reset();
}

void Walker::restore_server_path() {
    steer_.reset();
    const auto path = std::exchange(replaced_, {});
    // A prediction or a known path is newer than the one put aside, which is then dropped.
    if (!path || !me_.moving || prediction_ || path_start_) return;
    way_.target = path->target;
    path_start_ = path->start;
}

float Walker::stick_lead(float base) const {
    const auto& net = service<Net>();
    const auto pings = net.game() ? net.game()->pings().stats() : std::nullopt;
    const float ping = pings ? static_cast<float>(pings->net_p95) / 1000 : 0;
    // The slower of the two measures counts, up to 0.6 s: a base of 1 at a pace of 1.2 and 0.25 s
    // gives 1.3. Without ping figures the reply time stands alone.
    return base + pace() * std::clamp(std::max(reply_time_, ping), 0.0f, 0.6f);
}

// Until then `walk` may end him short of turning back, and `apply_steer` leaves his target alone.
void Walker::mark_stick_move() { stick_stop_until_ = tree().clock().ms() + STICK_MS; }

float Walker::free_move_height(Vec3 to, int step) const {
    constexpr float STEP = 1.5f, OVER_GROUND = 0.35f, OVER_BOTTOM = 0.3f;
    const Terrain& terrain = world_.terrain;
    const Vec3 feet = base();
    float y = feet.y + static_cast<float>(step) * STEP;
    if (flying) {
        const auto ground = terrain.cast({to.x, feet.y + 0.3f, to.z}, {0, -200, 0});
        return ground ? std::max(y, ground->point.y + OVER_GROUND) : y;
    }
    // Water is looked for at the target first, then where he is; with none at either, the target
    // keeps its own height.
    auto top = world_.gfx.water_top({to.x, std::min(feet.y, to.y), to.z});
    if (!top) top = world_.gfx.water_top(feet);
    if (!top) return to.y;
    const float highest = Terrain::swim_feet_y(*top, me_.stature());
    y = std::min(y, highest);
    // Halfway along, he is at the mean of both heights. From feet at 2, passing the middle at 3
    // takes a target of 2 * 3 - 2 = 4.
    const auto bottom_at = [&](Vec3 at) {
        return terrain.water_bottom({at.x, feet.y, at.z}, *top, 0.6f, true);
    };
    if (const auto bottom = bottom_at(to)) y = std::max(y, *bottom + OVER_BOTTOM);
    // The straight way there passes over the bottom in its middle, too.
    if (const auto middle = bottom_at((feet + to) * 0.5f))
        y = std::max(y, 2 * (*middle + OVER_BOTTOM) - feet.y);
    // Keeping off the bottom may have raised him above the surface, so the upper limit is applied
    // once more and wins.
    return std::min(y, highest);
}

}  // namespace kv
