/*
 * Holds the records of those in sight, applies the server's words to them and steps them in every
 * frame. meet makes or renews a record; the figure comes later through dress, which swaps the node
 * under the same body. A record leaves by take_away, which tells the listeners and then may park a
 * player with his figure, so that meet can bring him back without building anew. The player's own
 * record lives outside objects_. Each update settles the load level and the housekeeping first,
 * then animates and moves those present.
 */
#include "world/entities.h"

#include <glm/geometric.hpp>
#include <limits>

#include "core/config.h"
#include "core/device.h"
#include "core/frame_prof.h"
#include "core/hang_watch.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/scene/camera.h"
#include "faces/coordinates.h"
#include "faces/figure.h"
#include "figures/appearance.h"
#include "figures/visual_states.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/combat.h"
#include "world/crowd.h"
#include "world/doors.h"
#include "world/figure_loader.h"
#include "world/foot_shadows.h"
#include "world/name_room.h"
#include "world/own_character.h"
#include "world/spawns.h"
#include "world/targeting.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
Entities::Entities(World& w)
    : world(w),
      fight(strict_int(w.scene.service<Config>().hook("TYV_FIGHT"))),
      motion(w, *this),
      targeting(make<Targeting>(w, *this)),
      figures(make<FigureLoader>(w, *this)),
      vis(make<VisualStates>(*this)),
      combat(make<Combat>(w, *this)),
      doors(make<Doors>(w, *this)),
      crowd(make<Crowd>(w, *this)),
      spawns_(make<Spawns>(*this)) {
    make<FootShadows>(*this);
    make<NameRoom>(*this);
    // meet works on objects_ alone and so never sizes this record; the flag keeps dress from doing
    // it, too.
    own.self = true;
    own.height = 0.5f;
    set_updating(true);
}

Entities::~Entities() = default;

void Entities::ready() {
    auto& net = service<Net>();
    net.on(*this, &Entities::take_move);
    net.on(*this, &Entities::take_stop);
    net.on(*this, &Entities::take_place);
    net.on(*this, &Entities::take_delete);
}

void Entities::exit() {
    parked_.clear();
    left_behind_.clear();
}

std::int32_t Entities::my_obj_id() const {
    const auto& net = service<Net>();
    return net.game() ? net.player_obj_id() : -1;
}

Actor* Entities::actor(std::int32_t obj) {
    if (const auto* known = objects_.find(obj)) return known->get();
    own.obj = my_obj_id();
    return obj != 0 && obj == own.obj && own.body ? &own : nullptr;
}

void Entities::set_own_repute(std::int32_t karma, std::int32_t pvp_flag) {
    auto& info = service<OwnCharacter>().info;
    info.karma = karma;
    info.pvp_flag = pvp_flag;
}

Ride Entities::ride_of(std::int32_t obj) const {
    const auto found = mounts.find(obj);
    return found == mounts.end() ? Ride{} : found->second;
}

// --- the server's words ---

void Entities::take_move(const MoveToLocation& move) {
    if (const auto* actor = objects_.find(move.obj_id))
        motion.move(**actor, standing(move.pos), standing(move.target));
}

void Entities::take_stop(const StopMove& stop) {
    const auto* actor = objects_.find(stop.obj_id);
    if (!actor) return;
    motion.correct(**actor, server_to_scene(stop.pos));
    motion.stop(**actor);
}

void Entities::take_place(const ValidateLocation& place) {
    if (const auto* actor = objects_.find(place.obj_id))
        motion.correct(**actor, standing(place.pos));
}

void Entities::take_delete(const DeleteObject& gone) {
    constexpr int LATE_MS = 5000;
    // clear_for_teleport empties own_pets, so this concerns a pet that has been entered again
    // since: the message is about its earlier stay.
    if (own_pets.contains(gone.obj_id) && tree().clock().awake_ms() - teleport_ms_ < LATE_MS) {
        log::print(
            "[entities] DeleteObject своего слуги {} после своего телепорта - запоздавший, слуга "
            "остаётся",
            gone.obj_id);
        return;
    }
    remove_object(gone.obj_id);
}

// --- coming and going ---

Actor& Entities::meet(std::int32_t obj, ActorInfo info, Vec3i server_pos, int heading) {
    const Vec3 at = server_to_scene(server_pos);
    const auto* known = objects_.find(obj);
    if (known && ((*known)->npc != info.npc || (*known)->info.npc_id != info.npc_id)) {
        take_away(obj);  // another creature has got his number
        known = nullptr;
    }
    if (known) {
        Actor& actor = **known;
        describe(actor, std::move(info));
        carry_on(actor);  // at his new speed
        // Whoever walks keeps to his way, and an NPC that is dead or has until set stays where he
        // is.
        if (actor.moving || (actor.npc && (actor.dead || actor.until))) return actor;
        // What has moved a little has only been seen from elsewhere.
        constexpr float MOVED = 0.3f;
        const Vec3 there = motion.ground(actor, at, Terrain::By::server);
        actor.way.correction = Vec3(0);  // of an older place
        // An idle NPC seen 0.2 away stays, one seen 0.5 away is set down there. A player is set
        // down at any distance.
        if (!actor.npc || glm::distance(there, actor.at()) > MOVED) actor.body->set_position(there);
        if (!actor.npc) actor.body->set_yaw(heading_to_yaw(heading));
        return actor;
    }
    Actor& actor = appear(obj, info);
    motion.place(actor, at);
    actor.body->set_yaw(heading_to_yaw(heading));
    carry_on(actor);
    appeared.emit(actor);
    return actor;
}

Actor& Entities::appear(std::int32_t obj, const ActorInfo& info) {
    // The slot may hold null for a moment; it is filled right below, before the record is used.
    // Only players are looked for among the parked, as park keeps no NPC.
    auto& entry = objects_.set(obj, info.npc ? nullptr : take_parked(obj));
    if (!entry) {
        entry = std::make_unique<Actor>(obj);
        auto& body = make<Node3D>();
        entry->body = body;
        entry->plate = body.make<NamePlate>(info.name);
    }
    describe(*entry, info);
    return *entry;
}

void Entities::describe(Actor& actor, ActorInfo info) {
    constexpr float HOVER = 0.32f;
    // Both comparisons need the old info, which the move below overwrites. A new record has no
    // area yet and so is always sized.
    const bool renamed = actor.info.name != info.name || actor.info.title != info.title ||
                         actor.info.attackable != info.attackable;
    const bool resized = !actor.area || actor.info.col_radius != info.col_radius ||
                         actor.info.col_height != info.col_height;
    actor.info = std::move(info);
    actor.npc = actor.info.npc;
    actor.running = actor.info.running;
    // An attack speed of 500 gives about 978 ms. Speeds below 50 count as 50, which bars a
    // division by zero and holds the result to about 9780 ms.
    actor.atk_ms = static_cast<int>(500'000.0 / std::max(actor.info.attack_speed, 50) * 0.978);
    if (resized) {
        actor.hover = actor.npc && service<Appearance>().is_familiar(actor.info.npc_id) ? HOVER : 0;
        resize(actor);
    }
    if (!renamed) return;
    actor.plate->rename(actor.info.name);
    if (targeting.target_id() == actor.obj) targeting.refresh();
}

void Entities::resize(Actor& actor) {
    const bool floats = actor.hover > 0;
    // A col_height of 24 gives 0.48, or 0.4 for one who hovers; a col_radius of 10 at scale 1
    // gives 0.1.
    actor.height = std::clamp(actor.info.col_height * 0.02f, 0.2f, floats ? 0.4f : 6.0f);
    actor.radius =
        std::clamp(actor.info.col_radius * 0.01f * actor.scale, 0.06f, floats ? 0.14f : 2.0f);
    stand_up(actor, 0, actor.height);
}

void Entities::stand_up(Actor& actor, float from, float height) {
    constexpr float THINNEST = 0.14f;
    // Only the area is widened, so that small creatures can still be hit: radius 0.06 and height
    // 0.2 are picked as 0.14 and 0.28. The plate keeps to the height it was given.
    const float radius = std::max(actor.radius, THINNEST);
    const float tall = std::max(height, 2 * radius);
    if (actor.area) actor.area->free();
    auto& area = actor.body->make<PickArea>(radius, tall);
    area.user = static_cast<std::uint32_t>(actor.obj);
    area.set_position({0, from + tall / 2, 0});
    actor.area = area;
    actor.plate->stand_on(from, height);
}

void Entities::dress(Actor& actor, std::unique_ptr<Node3D> figure) {
    if (actor.node) actor.node->free();
    // Kept for carry_on_from, as actor.player is about to name the new one.
    const Ref<AnimationPlayer> last = actor.player;
    // Copied while the figure is still owned here. One without this extra gets a default Figure.
    const Figure look = figure->extra<Figure>() ? *figure->extra<Figure>() : Figure{};
    actor.feet = look.feet;
    figure->set_position({0, -look.feet, 0});
    actor.stance = look.anim_suffix;
    actor.player = look.player;
    actor.rider = look.rider;
    actor.clips = look.player ? roles_of(*look.player->clips(), look, actor.npc) : ClipRoles{};
    for (const auto& player : {actor.player, actor.rider})
        if (player) player->manual = true;
    actor.stepping = {};
    actor.node = static_cast<Node3D&>(actor.body->add(std::move(figure)));
    if (std::exchange(actor.scale, look.scale) != look.scale && !actor.self) resize(actor);

    carry_on_from(actor, last.get());
    // Takes no time but applies the pose, which fit_lying_body measures next.
    if (actor.player) actor.player->advance(0);
    if (actor.npc && !actor.clips.death.empty() && actor.clips.death == actor.clips.wait)
        fit_lying_body(actor);
}

// Resolved once per key and then shared. References into a std::map survive other insertions, so
// the answer holds until trim_models drops the entry.
const ClipRoles& Entities::roles_of(const ClipSet& clips, const Figure& figure, bool npc) {
    const auto key = std::tuple(clips.id(), figure.model, figure.anim_suffix, npc);
    const auto known = roles_.find(key);
    return known != roles_.end()
               ? known->second
               : roles_.emplace(key, resolve_clips(clips, figure, npc)).first->second;
}

// Some models wait in the pose of their death: the body is where their bones are.
void Entities::fit_lying_body(Actor& actor) {
    const auto* skeleton = actor.node->find_below<Skeleton>();
    if (!skeleton || skeleton->bones().empty()) return;
    const float origin = actor.node->world_position().y;
    float low = std::numeric_limits<float>::max(), high = std::numeric_limits<float>::lowest();
    for (int bone = 0; bone < static_cast<int>(skeleton->bones().size()); ++bone) {
        const float y = skeleton->world_bone_place(bone).origin.y - origin;
        low = std::min(low, y);
        high = std::max(high, y);
    }
    constexpr float FLESH = 0.12f;  // around the bones
    // With bones from -0.1 to 0.3 the feet are at -0.22, the node is lifted by 0.22 and the height
    // is 0.64.
    actor.feet = low - FLESH;
    actor.node->set_position({0, -actor.feet, 0});
    actor.height = std::clamp(high - low + 2 * FLESH, 0.2f, 6.0f);
    stand_up(actor, 0, actor.height);
}

void Entities::remove_object(std::int32_t obj) {
    targeting.forget(obj);
    take_away(obj);
}

void Entities::take_away(std::int32_t obj) {
    auto* known = objects_.find(obj);
    if (!known) return;
    // The listeners come first, while the record, its mount and its place in objects_ still exist.
    removed.emit(**known);
    own_pets.erase(obj);
    mounts.erase(obj);
    figures.forget(obj);
    auto actor = std::move(*known);
    objects_.erase(obj);
    park(std::move(actor));
}

// Players come and go at the edge of what one sees. Their figures are dear.
void Entities::park(std::unique_ptr<Actor> actor) {
    constexpr std::size_t MOST = 64;
    const std::int32_t obj = actor->obj;
    auto body = actor->body->take();
    // Kept are only players who have a figure and do not ride, are not lite and not hidden by the
    // crowd. When 64 are parked already, the newcomer is thrown away, not the oldest.
    const bool worth = !actor->npc && actor->node && !actor->rider && !actor->lite &&
                       !actor->crowd_hidden && parked_.size() < MOST;
    if (worth)
        parked_[obj] = {std::move(actor), std::move(body), tree().clock().ms()};
    else
        tree().dispose(std::move(body));
}

std::unique_ptr<Actor> Entities::take_parked(std::int32_t obj) {
    auto entry = parked_.extract(obj);
    if (entry.empty()) return nullptr;
    auto& [actor, body, since] = entry.mapped();
    add(std::move(body));
    // What is reset here belongs to his former stay. The figure and the plate are kept, and
    // describe renews the info.
    actor->way = {};
    actor->vis_frozen = actor->dead = actor->fake_dead = actor->moving = false;
    actor->combat = actor->sitting = false;
    actor->until = 0;
    // Raised, not reset, so the number from before the parking does not come again.
    ++actor->cast_token;
    actor->launch.clear();
    actor->stepping = {};
    return std::move(actor);
}

int Entities::clear_for_teleport() {
    const int count = static_cast<int>(objects_.size());
    teleport_ms_ = tree().clock().awake_ms();
    // objects_ is cleared only after the loop, so the listeners still find everyone. The bodies
    // wait in left_behind_ for the next update.
    for (const auto& [obj, actor] : objects_) {
        removed.emit(*actor);
        left_behind_.push_back(actor->body->take());
    }
    targeting.set_target(0);
    objects_.clear();
    parked_.clear();
    mounts.clear();
    own_pets.clear();
    crowd.reset();
    const int files = figures.forget_requests();
    log::print("[entities] свой телепорт: забыто объектов {}, снято с загрузки файлов моделей {}",
               count, files);
    return count;
}

// --- every frame ---

void Entities::update(double dt) {
    service<HangWatch>().at(HangWatch::PHASE_OBJECTS_FRAME);
    const auto& clock = tree().clock();
    if (fight.tick(static_cast<float>(clock.real_dt()), clock.frame_cap())) {
        crowd.look_soon();
        service<Device>().note(
            fmt::format("режим боя: уровень {}, FPS {:.0f}, игроков {}, эффектов {}", fight.level(),
                        fight.fps(), fight.players, fight.fx));
    }
    left_behind_.clear();
    // Both count down and are set again by the methods they call. second_ starts at 0, so the
    // first frame already does the work of a second.
    if ((trim_in_ -= dt) <= 0) trim_models();
    if ((second_ -= dt) <= 0) every_second();
    motion.resnap();

    constexpr int MANY = 60, SMOOTH_CAP = 40;
    // With a cap of 1 to 40 it is never crowded, however many are there; a cap of 0 means none and
    // lets it be.
    const bool crowded =
        objects_.size() >= MANY && (clock.frame_cap() == 0 || clock.frame_cap() > SMOOTH_CAP);
    animator_.begin(world.camera(), fight.level(), crowded);
    if (animator_.view_turned()) crowd.look_soon(0.08);
    const FrameProf::Section timing(service<FrameProf>(), "npc anim+move");
    animator_.step(own, dt);
    for (const auto& [obj, actor] : objects_) {
        animator_.step(*actor, dt);
        motion.step(*actor, dt);
    }
}

void Entities::every_second() {
    constexpr int PARKED_MS = 12'000;
    second_ = 1;
    world.walker.resnap();
    // Calling an empty std::function throws; until one is set, party stays as it is.
    if (party_members) {
        const auto members = party_members();
        party = {members.begin(), members.end()};
    }
    const std::int64_t now = tree().clock().ms();
    // Checked once a second, so a parked player lasts about 12 to 13 seconds.
    std::erase_if(parked_,
                  [&](const auto& entry) { return now - entry.second.since_ms >= PARKED_MS; });
}

void Entities::trim_models() {
    trim_in_ = 20;
    service<HangWatch>().at(HangWatch::PHASE_MODEL_SWEEP);
    const FrameProf::Section timing(service<FrameProf>(), "npc model trim");
    const bool low = service<Device>().is_memory_low();
    service<Appearance>().trim(low ? 10'000 : 60'000, 3000,
                               low ? Appearance::YOUNG_MS_LOW_MEM : Appearance::YOUNG_MS);
    // The key holds the id of the clip set. Once no object bears it, the entry is of no more use,
    // and without this the map would only grow.
    std::erase_if(roles_,
                  [](const auto& entry) { return !Object::find(std::get<0>(entry.first)); });
}

}  // namespace kv
