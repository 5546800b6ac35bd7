/*
 * Keeps the floats of those who fish, by object id, and plays the anglers' animations as the
 * server's fishing messages arrive. A start message makes a float, bites and pulls change its pose
 * and make it splash, and an end message lets it go after a moment. When an angler dies or is
 * deleted his float goes at once, and a teleport of the player clears them all.
 */
#include "activities/anglers.h"

#include <cmath>

#include "activities/bobber.h"
#include "activities/fishing_messages.h"
#include "engine/base/tree.h"
#include "engine/render/material.h"
#include "faces/coordinates.h"
#include "net/game_messages.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "scenery/gfx.h"
#include "world/combat.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

// Poses kept up between the clips that play once.
constexpr const char *WAITS = "Fishing_wait", *HOLDS = "Fishing_control";

MaterialPtr paint(Colour colour, float roughness) {
    return std::make_shared<Material>(StandardLook{.albedo = colour, .roughness = roughness});
}

}  // namespace

Anglers::Anglers()
    : tackle_{paint({0.85f, 0.12f, 0.08f}, 0.4f), paint({0.95f, 0.95f, 0.9f}, 1),
              std::make_shared<Material>(StandardLook{
                  .albedo = {0.9f, 0.9f, 0.85f, 0.7f},
                  .rules = {.blend = Blend::mix, .lit = false, .casts_shadow = false}})} {}
Anglers::~Anglers() = default;

void Anglers::ready() {
    auto& net = service<Net>();
    net.on(*this, &Anglers::take_start);
    net.on(*this, &Anglers::take_bite);
    net.on(*this, &Anglers::take_fight);
    net.on(*this, &Anglers::take_end);
    net.on(*this, &Anglers::take_delete);
    net.on(*this, &Anglers::take_death);
    net.on(*this, &Anglers::take_teleport);
}

void Anglers::exit() { drop_all(); }

void Anglers::drop_all() {
    // Bobber::end lets a float free itself while its entry stays in the map, so an entry is
    // checked before use.
    for (const auto& [angler, bobber] : bobbers_)
        if (bobber) bobber->free();
    bobbers_.clear();
}

Bobber* Anglers::bobber(std::int32_t angler) const {
    const auto found = bobbers_.find(angler);
    return found == bobbers_.end() ? nullptr : found->second.get();
}

void Anglers::drop(std::int32_t angler) {
    if (Bobber* old = bobber(angler)) old->free();
    bobbers_.erase(angler);
}

// The float learns the pose for afterwards even if the actor is unknown or dead; only the clip
// itself needs a living actor. With the default, empty `then` no pose is held any more.
void Anglers::act(std::int32_t angler, const char* clip, const char* then) {
    if (Bobber* float_ = bobber(angler)) float_->set_pose(then);
    auto& entities = service<World>().entities;
    Actor* actor = entities.actor(angler);
    if (!actor || actor->dead) return;
    entities.combat.play_action(*actor, find_clip(*actor, {clip}));
}

void Anglers::take_start(const FishingStart& start) {
    // A second cast may come without an end to the first, and the old float must not stay in the
    // scene.
    drop(start.obj_id);
    auto& world = service<World>();
    bobbers_[start.obj_id] = world.scene.make<Bobber>(
        start.obj_id, world.terrain.on_water(server_to_scene(start.pos)), tackle_);
    // Comes after the float is in the map, because act() looks it up there to hand it the waiting
    // pose.
    act(start.obj_id, "Fishing_fly", WAITS);
}

void Anglers::take_bite(const FishingFightStart& bite) {
    Bobber* bobber = this->bobber(bite.obj_id);
    if (!bobber) return;
    bobber->set_pose(HOLDS);
    bobber->begin_fight();
}

void Anglers::take_fight(const FishingFightUpdate& fight) {
    constexpr int SUCCESS = 1;
    if (!fight.pulls) return;
    act(fight.obj_id, "Fishing_pull", HOLDS);
    if (const Bobber* bobber = this->bobber(fight.obj_id))
        bobber->splash(fight.result == SUCCESS ? 1 : 0.6f);
}

void Anglers::take_end(const FishingEnd& end) {
    act(end.obj_id, "Fishing_end");
    if (Bobber* bobber = this->bobber(end.obj_id)) bobber->end(end.caught());
}

void Anglers::take_delete(const DeleteObject& gone) { drop(gone.obj_id); }
void Anglers::take_death(const Die& death) { drop(death.obj_id); }

// The server says nothing more of those whom the player leaves behind.
void Anglers::take_teleport(const TeleportNotice& notice) {
    if (notice.obj_id == service<Net>().player_obj_id()) drop_all();
}

}  // namespace kv
