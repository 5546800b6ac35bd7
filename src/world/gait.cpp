/*
 * Small rules of walking, without a state of their own: they read and change the way and follow
 * data of the actor that Motion hands in. correct() collects the server's error and take_part()
 * pays it out frame by frame.
 */
#include "world/gait.h"

#include <glm/geometric.hpp>

#include "faces/coordinates.h"
#include "world/clips.h"

namespace kv::gait {

void set_swimming(Actor& actor, bool on) {
    if (std::exchange(actor.swimming, on) != on) carry_on(actor);
}

float correct(Actor::Way& way, Vec3 at, Vec3 server_point) {
    way.server = server_point;
    // Measured from where the pending correction will lead, so repeated reports do not add up: at
    // 0 with 1 pending, a report of 1.5 adds 0.5.
    const Vec3 error = level(server_point - at - way.correction);
    const float size = glm::length(error);
    if (size > NEGLIGIBLE && size <= JUMP) way.correction += error;
    return size;
}

Vec3 take_part(Vec3& correction, float share) {
    constexpr float REST = 0.004f;
    // A share alone would never reach zero; the last bit goes whole, which makes the correction
    // exactly zero.
    const Vec3 part = glm::length(correction) < REST ? correction : correction * share;
    correction -= part;
    return part;
}

bool can_follow(const Actor::Follow& follow) {
    const Actor* whom = follow.whom.get();
    return whom && whom->body && whom->body->in_tree();
}

std::optional<Vec3> place_beside(const Actor::Follow& follow, Vec3 at, float slack) {
    // Needs can_follow() to have been true, since whom is not checked here.
    const Vec3 there = follow.whom->at(), way = level(there - at);
    const float distance = glm::length(way);
    if (distance <= follow.stop + slack) return {};
    return there - way * (follow.stop / distance);
}

IdlePlace idle_place(const Actor::Way& way, Vec3 at) {
    constexpr float SAME = 0.3f;
    if (way.server && level_distance(*way.server, at) < SAME)
        return {*way.server, Terrain::By::server};
    return {at, Terrain::By::client};
}

}  // namespace kv::gait
