/*
 * Turns the server's packets about NPCs, players, summons and mounts into actors. The handlers for
 * the first three build an `ActorInfo`, get the actor from `entities_.meet`, then set its plate,
 * its figure and last its state. Summons and mounts are also noted in `entities_`, where later
 * handlers look them up. When the language changes, names and titles that came from the game data
 * are looked up again, while those sent by the server stay.
 */
#include "world/spawns.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "engine/scene/sprite3d.h"
#include "faces/coordinates.h"
#include "figures/appearance.h"
#include "figures/visual_states.h"
#include "kit/lobby_ui.h"
#include "net/actor_info.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/figure_loader.h"
#include "world/targeting.h"

namespace kv {
namespace {

constexpr int LATE_MS = 3000;  // words about a summon that has left

// What the packets about everybody have in common.
ActorInfo info_of(const auto& who) {
    // Only the swimming of players is told as it is.
    constexpr bool AS_IS = std::is_same_v<decltype(who), const PlayerInfo&>;
    // `decltype(who)` is a const reference, so the comparison needs one too. Players swim with a
    // multiplier of 1; for NPCs and summons the one used on land applies in water as well.
    const double in_water = AS_IS ? 1 : who.move_mult;
    ActorInfo info;
    info.name = who.name;
    info.running = who.running;
    info.run_speed = actual_speed(who.run_spd, who.move_mult);
    info.walk_speed = actual_speed(who.walk_spd, who.move_mult);
    info.swim_speed = actual_speed(who.swim_run_spd, in_water);
    info.swim_walk = actual_speed(who.swim_walk_spd, in_water);
    info.attack_speed = who.patk_spd;
    info.col_radius = static_cast<float>(who.col_radius);
    info.col_height = static_cast<float>(who.col_height);
    return info;
}

ActorInfo npc_info(const auto& who, GameData& data) {
    ActorInfo info = info_of(who);
    info.npc = true;
    info.npc_id = npc_kind(who.npc_id);
    const NpcData known = data.npc(info.npc_id);
    // Remembers that the name came from the game data, which is how `name_anew` knows that it may
    // replace it. This must be asked before the name is filled in.
    info.usual_name = info.name.empty();
    if (info.usual_name) info.name = known.name;
    info.title = who.title;
    return info;
}

ClanPlate title_plate(const ActorInfo& info, const std::string& title_colour = "") {
    constexpr Colour USUAL = Colour::hex(0xA9E89C);
    ClanPlate plate;
    plate.npc = true;
    plate.title = info.title;
    const Pixel colour = Colour::parse(title_colour).value_or(USUAL).pixel();
    // The plate wants blue in the high byte and red in the low one: A9E89C becomes 9CE8A9.
    plate.title_color = colour.b << 16 | colour.g << 8 | colour.r;
    return plate;
}

}  // namespace

void Spawns::ready() {
    auto& net = service<Net>();
    net.on(*this, &Spawns::take_npc);
    net.on(*this, &Spawns::take_player);
    net.on(*this, &Spawns::take_summon);
    net.on(*this, &Spawns::take_summon_removed);
    net.on(*this, &Spawns::take_mount);
    service<I18n>().changed.connect(*this, &Spawns::name_anew);
}

void Spawns::name_anew() {
    auto& data = service<GameData>();
    for (const auto& [obj, actor] : entities_.objects()) {
        ActorInfo& info = actor->info;
        // Both texts came from the server, so no translation applies.
        if (!info.usual_name && !info.usual_title) continue;
        const NpcData known = data.npc(info.npc_id);
        if (info.usual_name) info.name = known.name;
        if (info.usual_title) info.title = known.title;
        actor->plate->rename(info.name);
        // The player's own servants keep the usual title colour here, just as `take_summon` gives
        // it to them.
        const bool own = entities_.own_pets.contains(obj);
        actor->plate->set_clan(title_plate(info, own ? "" : known.title_colour));
    }
    entities_.targeting.refresh();
}

void Spawns::take_npc(const NpcInfo& npc) {
    auto& data = service<GameData>();
    // Stored before `meet`, so that the state is already known when the actor appears.
    entities_.vis.set_state(npc.obj_id, VisualState(npc));
    ActorInfo info = npc_info(npc, data);
    info.attackable = npc.attackable;
    const NpcData known = data.npc(info.npc_id);
    // Only NPCs get a missing title from the game data; a summon without one stays without.
    info.usual_title = info.title.empty();
    if (info.usual_title) info.title = known.title;
    Actor& actor = entities_.meet(npc.obj_id, info, lowered(npc.pos), npc.heading);
    actor.plate->set_clan(title_plate(info, known.title_colour));
    entities_.figures.dress_npc(actor, info.npc_id, npc.right_hand, npc.left_hand);
    // The packet says nothing about sitting, so the actor's own value is handed back and counts as
    // no change.
    set_state(actor, npc.combat, npc.dead, actor.sitting);
    wear_badge(actor);
}

// Those who work for the makers of the game are known by its mark.
void Spawns::wear_badge(Actor& actor) {
    constexpr std::array STAFF{24800, 24801, 24802, 24803, 24804, 24810};
    constexpr auto NAME = "badge";
    // The same NPC can be told of repeatedly; the name of the child keeps it from getting a second
    // badge.
    if (std::ranges::count(STAFF, actor.info.npc_id) == 0 || actor.plate->child(NAME)) return;
    auto& badge = actor.plate->make<Sprite3D>(service<LobbyUi>().texture("korvane_npc_badge.png"),
                                              Sprite3D::Look{.pixel = 0.004f});
    badge.set_name(NAME);
    badge.set_sight(NamePlate::SIGHT);
    badge.set_position({0, 0.52f, 0});
}

void Spawns::take_summon(const SummonInfo& summon) {
    const auto gone = gone_ms_.find(summon.obj_id);
    // A summon removed at 10 000 ms is ignored at 12 500 and taken again from 13 000 on. Without
    // this a late packet would bring back one that has just left.
    if (gone != gone_ms_.end() && tree().clock().awake_ms() - gone->second < LATE_MS) return;
    const ActorInfo info = npc_info(summon, service<GameData>());
    Actor& actor = entities_.meet(summon.obj_id, info, summon.pos, summon.heading);
    entities_.own_pets.insert(summon.obj_id);
    actor.plate->set_clan(title_plate(info));
    entities_.figures.dress_npc(actor, info.npc_id, 0, 0);
    set_state(actor, summon.combat, summon.dead, actor.sitting);
}

void Spawns::take_summon_removed(const SummonRemoved& gone) {
    const std::int64_t now = tree().clock().awake_ms();
    // Clears out entries that `take_summon` would no longer heed, so the map does not grow with
    // each summon. The bound is the exact opposite of the one there, so no entry is lost while it
    // still counts.
    std::erase_if(gone_ms_, [&](const auto& entry) { return now - entry.second >= LATE_MS; });
    gone_ms_[gone.obj_id] = now;
    entities_.remove_object(gone.obj_id);
}

void Spawns::take_player(const PlayerInfo& player) {
    // The player's own figure is not built from these packets.
    if (player.obj_id == entities_.my_obj_id()) return;
    entities_.vis.set_state(player.obj_id, VisualState(player));
    // Who has fallen on his way lies where the server sees him.
    const auto* known = entities_.objects().find(player.obj_id);
    if (known && player.dead) (*known)->moving = false;
    Actor& actor =
        entities_.meet(player.obj_id, info_of(player), lowered(player.pos), player.heading);
    actor.plate->set_clan(ClanPlate(player));
    // A packet without a word about the store leaves the last known one in place.
    actor.store = player.private_store.value_or(actor.store);
    // Kept on the actor because `take_mount` dresses the figure again, and its packet brings no
    // look.
    actor.look = {service<Appearance>().player_model(player.race, player.sex, player.base_class),
                  player.paperdoll, player.hair_style, player.hair_color, player.face};
    entities_.figures.dress_player(actor, actor.look, entities_.ride_of(player.obj_id));
    set_state(actor, player.combat, player.dead, !player.standing);
}

void Spawns::take_mount(const MountChange& mount) {
    if (mount.obj_id == entities_.my_obj_id()) return;
    // 0 stands for no mount: dismounting and a kind below zero both end there and erase the entry.
    const std::int32_t npc = mount.mounted ? std::max(npc_kind(mount.mount_id), 0) : 0;
    if (npc == 0)
        entities_.mounts.erase(mount.obj_id);
    else
        entities_.mounts[mount.obj_id] = {npc, mount.type};
    // The mount is noted above even when its rider is not known yet, so the order of the two
    // packets does not matter for the record.
    Actor* actor = entities_.actor(mount.obj_id);
    if (actor && !actor->npc)
        entities_.figures.dress_player(*actor, actor->look, entities_.ride_of(mount.obj_id));
}

// Only death is news here; who rises again is told by another packet.
void Spawns::set_state(Actor& actor, bool combat, bool dead, bool sitting) {
    const bool changed = actor.combat != combat || actor.sitting != sitting;
    actor.combat = combat;
    // Runs only on the step from alive to dead, so a repeated packet does not start the death pose
    // again. Movement and sitting are cleared first.
    if (dead && !actor.dead) {
        actor.dead = true;
        actor.moving = actor.sitting = false;
        actor.until = 0;
        hold_death_pose(actor);
    }
    // `combat` is already stored, but `sitting` is not taken over for those who are busy. If
    // someone walking is told to sit, the next packet saying so still differs from the actor and
    // is applied once he has stopped.
    if (actor.dead || actor.moving || actor.until || !changed) return;
    actor.sitting = sitting;
    carry_on(actor);
}

}  // namespace kv
