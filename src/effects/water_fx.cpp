/*
 * Lets bubbles rise from swimmers near the camera and shows splashes, a glow at night and the bite
 * for those who fish. A repeated pass looks for swimmers and tidies both maps, while messages from
 * the net create, use and remove the floats. A float is kept under the id of the one who fishes,
 * and its place on the water is worked out once, at the start, for all later effects.
 */
#include "effects/water_fx.h"

#include <array>

#include "effects/fx_store.h"
#include "engine/base/tree.h"
#include "engine/scene/camera.h"
#include "faces/coordinates.h"
#include "net/game_messages.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr const char *BUBBLE = "e_u061_bubble", *SPLASH = "e_u075_w";
constexpr const char *NIGHT_LURE = "etc_noctilucence_bait", *BITE = "etc_fish_gura_skill";

}  // namespace

WaterFx::WaterFx(Effects& effects) : effects_(effects) {}

void WaterFx::ready() {
    constexpr double EVERY = 0.2;
    const std::array<std::string, 4> names{BUBBLE, SPLASH, NIGHT_LURE, BITE};
    effects_.store.prefetch_fx(names, FxStore::Keep::always);
    every(EVERY, [this] { pass(); });
    auto& net = service<Net>();
    net.on(*this, &WaterFx::take_start);
    net.on(*this, &WaterFx::take_end);
    net.on(*this, &WaterFx::take_death);
    net.on(*this, &WaterFx::take_teleport);
    net.on(*this, &WaterFx::take_fight);
}

void WaterFx::pass() {
    constexpr int MOST = 6;
    constexpr std::size_t MANY = 64;
    auto& entities = effects_.world.entities;
    if (entities.own.swimming) bubble(entities.own);
    int looked_at = 0;
    // The count goes up only for swimmers, so actors on land use up none of the six places. One's
    // own actor has been served before and does not depend on the count.
    for (const auto& [obj, actor] : entities.objects())
        if (actor->swimming && looked_at++ < MOST) bubble(*actor);

    // Catches those who left without a message that would have removed their float.
    std::erase_if(bobbers_, [&](const auto& entry) { return !entities.actor(entry.first); });
    // Times are swept only once more than 64 have gathered, and those of actors that still exist
    // stay.
    if (bubble_next_.size() > MANY)
        std::erase_if(bubble_next_, [](const auto& entry) { return !Object::find(entry.first); });
}

void WaterFx::bubble(Actor& actor) {
    constexpr float NEAR_DIST = 22;
    constexpr int SOONEST_MS = 2200, LATEST_MS = 3000;
    const std::int64_t now = tree().clock().ms();
    // An actor not seen before has the time 0 and so may bubble at once. After a bubble at 10000
    // ms the next is due between 12200 and 13000 ms, and comes with the first pass from then on.
    if (!present(actor) || actor.dead || now < bubble_next_[actor.id()] ||
        glm::distance(actor.at(), effects_.world.camera().world_position()) > NEAR_DIST)
        return;
    bubble_next_[actor.id()] = now + service<Chance>().whole(SOONEST_MS, LATEST_MS);
    effects_.play_act({.act = {.fx = BUBBLE, .attach = FxAction::body, .off = Vec3(0.3f, 0.8f, 0)},
                       .owner = actor});
}

// --- fishing ---

void WaterFx::take_start(const FishingStart& start) {
    const Vec3 at = effects_.world.terrain.on_water(server_to_scene(start.pos));
    effects_.play_at(at, SPLASH);
    // By day there is no glow, but the float is still recorded for the splashes of the fight.
    Fx* glow =
        start.night ? effects_.play_state_fx({.act = {.fx = NIGHT_LURE}, .at = at}) : nullptr;
    bobbers_[start.obj_id] = {glow, at};
}

void WaterFx::take_end(const FishingEnd& end) { bobbers_.erase(end.obj_id); }
// The server may say nothing more of it.
void WaterFx::take_death(const Die& death) { bobbers_.erase(death.obj_id); }
void WaterFx::take_teleport(const TeleportNotice& notice) { bobbers_.erase(notice.obj_id); }

void WaterFx::take_fight(const FishingFightUpdate& fight) {
    constexpr int SUCCESS = 1;
    const auto bobber = bobbers_.find(fight.obj_id);
    // A fight whose start was not received has no place to show anything.
    if (bobber == bobbers_.end()) return;
    if (fight.pulls) effects_.play_at(bobber->second.at, SPLASH);
    if (fight.result == SUCCESS) effects_.play_at(bobber->second.at, BITE);
}

}  // namespace kv
