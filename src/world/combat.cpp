/*
 * Turns the server's news about fights, deaths, postures and movement into clips, facing and
 * places of the actors concerned. `ready` subscribes the handlers, which look up the actor by its
 * id and pass over those not found. An action stores its end in `Actor::until`, on the clock of
 * the tree; `update` watches for that moment and hands the actor back to `carry_on`. Starting an
 * action also raises `cast_token`, which marks that something newer has taken over. Effects are
 * optional, so `effects` is checked before use.
 */
#include "world/combat.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>

#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "faces/coordinates.h"
#include "kit/settings_ui.h"
#include "net/game_messages.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/casts.h"
#include "world/damage_popups.h"
#include "world/doors.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

// By the number of the action, from 2.
constexpr std::array GREETINGS{"Social_bow",   "Social_victory", "Social_Atk",     "Social_no",
                               "Social_yes",   "Social_bow",     "Social_unaware", "Social_waiting",
                               "Social_laugh", "Social_clap",    "Social_dance",   "Social_sad"};

}  // namespace

std::string find_clip(const Actor& actor, const std::vector<std::string>& wishes) {
    // An actor without an animation player has no clips to search, and callers take "" to mean
    // that there is none.
    if (!actor.player) return {};
    const ClipSet& clips = *actor.player->clips();
    for (const std::string& wish : wishes) {
        // Each wish is tried as a whole name, then as "wish_...", then as a beginning, before the
        // next wish gets its turn.
        const std::string low = text::lower(wish), start = low + "_";
        const Clip* clip = clips.first([&](const auto& name) { return name == low; });
        if (!clip) clip = clips.first([&](const auto& name) { return name.starts_with(start); });
        if (!clip) clip = clips.first([&](const auto& name) { return name.starts_with(low); });
        if (clip) return clip->name;
    }
    return {};
}

float clip_length(const Actor& actor, const std::string& clip) {
    const Clip* found = actor.player ? actor.player->clips()->find(clip) : nullptr;
    return found ? found->length : 0;
}

Combat::Combat(World& world, Entities& entities)
    : world_(world),
      entities_(entities),
      casts_(make<Casts>(world, entities, *this)),
      popups_(make<DamagePopups>(entities)) {
    // `Casts` receives this object before the later members exist. That works because its
    // constructor merely stores the reference.
    set_updating(true);
}

void Combat::ready() {
    auto& net = service<Net>();
    net.on(*this, &Combat::take_attack);
    net.on(*this, &Combat::take_death);
    net.on(*this, &Combat::take_revival);
    net.on(*this, &Combat::take_approach);
    net.on(*this, &Combat::take_gait);
    net.on(*this, &Combat::take_posture);
    net.on(*this, &Combat::take_greeting);
    net.on(*this, &Combat::take_stance_on);
    net.on(*this, &Combat::take_stance_off);
    net.on(*this, &Combat::take_teleport);
    net.on(*this, &Combat::take_flight);
    net.on(*this, &Combat::take_heading);
    net.on(*this, &Combat::take_title);
    // Any of these orders replaces a waiting approach of the player. If it were kept, the late
    // appearance of its target would pull him off his newer way.
    net.on(*this, &Combat::forget_approach<MoveToLocation>);
    net.on(*this, &Combat::forget_approach<StopMove>);
    net.on(*this, &Combat::forget_approach<TeleportNotice>);
    entities_.appeared.connect(*this, [this](Actor& actor) {
        if (!approach_ || approach_->target != actor.obj) return;
        // The waiting approach is emptied in the same step as it is read, so it is carried out
        // once at most.
        const std::int32_t distance = std::exchange(approach_, {})->distance;
        if (entities_.own.body && !entities_.own.dead) approach(entities_.own, actor, distance);
    });
}

// --- what binds people ---

void Combat::play_action(Actor& actor, const std::string& clip) {
    if (clip.empty()) return;
    // Raised before the clip starts, so that whatever remembered the old number can tell that it
    // has been replaced.
    ++actor.cast_token;
    play(actor, clip, {.loop = false, .restart = true});
    // A clip of 1.5 s started at 10,000 ms binds him until 11,500. A clip that is not found has
    // length 0, and the next look in `update` releases him.
    actor.until = tree().clock().ms() + static_cast<std::int64_t>(clip_length(actor, clip) * 1000);
}

void Combat::face(Actor& actor, const Actor& target) {
    const Vec3 way = target.at() - actor.at();
    // Two actors on the same spot give no direction; turning anyway would snap him to yaw 0.
    if (glm::length(level(way)) > 0.001f) actor.body->set_yaw(std::atan2(-way.z, way.x));
}

void Combat::update(double) {
    constexpr int EVERY_MS = 40;
    const std::int64_t now = tree().clock().ms();
    const auto everybody = [&](auto&& visit) {
        // The own actor is visited apart from the others. Were he among `objects()` too, a pause
        // would be added to his `until` twice.
        for (const auto& [obj, actor] : entities_.objects()) visit(*actor);
        visit(entities_.own);
    };
    if (tree().clock().time_scale == 0) {
        // Only the first frame of a pause is noted, and no action ends while it lasts.
        if (frozen_ms_ == 0) frozen_ms_ = now;
        return;
    }
    if (const auto since = std::exchange(frozen_ms_, 0))
        everybody([&](Actor& actor) {
            // The end moves by the length of the pause. Frozen at 5,000 with an end at 5,600 and
            // resumed at 9,000, the action ends at 9,600, with its 600 ms still ahead. Zero means
            // no action and has to stay zero.
            if (actor.until) actor.until += now - since;
        });
    if (now - looked_ms_ < EVERY_MS) return;
    looked_ms_ = now;
    everybody([&](Actor& actor) { end_action(actor, now); });
}

void Combat::end_action(Actor& actor, std::int64_t now) {
    if (actor.until == 0 || actor.until > now) return;
    // Cleared first, because `carry_on` does nothing while it is set.
    actor.until = 0;
    carry_on(actor);
}

// --- attacks ---

// From one blow to the next, as it is measured.
int Combat::interval(Actor& attacker) {
    constexpr int FORGOTTEN_MS = 3000;
    constexpr std::size_t MANY = 256;
    const std::int64_t now = tree().clock().ms();
    // The map is swept only once it has grown, and before `last` is taken, so that the reference
    // cannot point to an erased entry.
    if (attacked_ms_.size() > MANY)
        std::erase_if(attacked_ms_,
                      [&](const auto& entry) { return now - entry.second >= FORGOTTEN_MS; });
    auto& last = attacked_ms_[attacker.obj];
    // A first blow, or one after three seconds of quiet, measures nothing and leaves the earlier
    // `atk_ms`. Otherwise blows 1,000 ms apart give 1,000, while 100 ms become 250 and 2,800
    // become 2,500.
    if (last && now - last < FORGOTTEN_MS)
        attacker.atk_ms = static_cast<int>(std::clamp<std::int64_t>(now - last, 250, 2500));
    last = now;
    return attacker.atk_ms;
}

void Combat::swing(Actor& attacker, int interval_ms) {
    const auto& blows = attacker.clips.atks;
    std::string clip = attacker.clips.atk;
    // Several blows take turns, wrapping round after the last; with one or none the plain attack
    // clip is used.
    if (blows.size() > 1) {
        attacker.last_blow = (attacker.last_blow + 1) % static_cast<int>(blows.size());
        clip = blows[attacker.last_blow];
    }
    if (attacker.dead || clip.empty()) return;
    const float seconds = static_cast<float>(interval_ms) / 1000;
    ++attacker.cast_token;
    // The clip is fitted to the interval: 1.2 s of clip in 800 ms play at 1.5 times the speed.
    // Beyond the limits of 0.6 and 3 the clip and the interval no longer match.
    play(attacker, clip,
         {.loop = false,
          .speed = std::clamp(clip_length(attacker, clip) / seconds, 0.6f, 3.0f),
          .restart = true});
    // He is released a little before the next blow is due: after 920 ms of 1,000.
    attacker.until = tree().clock().ms() + interval_ms * 92 / 100;
}

void Combat::take_attack(const AttackHits& attack) {
    constexpr int USUAL_MS = 1100;
    std::vector<AttackHits::Hit> hits{attack.first};
    hits.insert(hits.end(), attack.others.begin(), attack.others.end());
    // Told before the attacker is looked up, so listeners hear of attackers and targets that are
    // not known here.
    for (const auto& hit : hits) entities_.attacked.emit(attack.attacker, hit.target);

    int interval_ms = USUAL_MS;
    if (Actor* attacker = entities_.actor(attack.attacker)) {
        interval_ms = interval(*attacker);
        const Actor* target = entities_.targeting.find(attack.first.target);
        if (target && target != attacker) face(*attacker, *target);
        attacker->combat = true;
        // Whoever strikes no longer runs after somebody.
        attacker->way.follow.reset();
        swing(*attacker, interval_ms);
    }
    const bool own_side =
        attack.attacker == entities_.my_obj_id() || entities_.own_pets.contains(attack.attacker);
    // The blow lands half way.
    after(interval_ms / 2000.0, [this, hits, own_side] {
        // The hits were copied, as the message is gone by now. Each target is looked up again,
        // since it may have vanished in the meantime; with an interval of 1,100 ms this runs after
        // 0.55 s.
        for (const auto& hit : hits) {
            Actor* target = entities_.targeting.find(hit.target);
            if (!target) continue;
            const bool critical = hit.flags & AttackHits::CRITICAL;
            if (effects && !(hit.flags & AttackHits::MISS))
                effects->hit(*target, critical ? 1.5f : 1);
            if (own_side || target->self) popups_.show(*target, hit);
        }
    });
}

// --- death ---

void Combat::take_death(const Die& death) {
    Actor* actor = entities_.actor(death.obj_id);
    if (!actor) return;
    actor->dead = true;
    actor->sweepable = death.rest && death.rest->sweepable;
    auto& targeting = entities_.targeting;
    const bool keeps = service<SettingsUi>().value("keep_dead_target").as_bool();
    // The target is given up only for an NPC that leaves nothing to sweep, and only if the
    // player's setting does not keep it. One still awaited is cancelled, one already held is let
    // go.
    if (actor->npc && !actor->sweepable && !keeps) {
        if (targeting.awaited_id() == actor->obj)
            targeting.cancel_target(true);
        else if (targeting.target_id() == actor->obj)
            targeting.let_go_of_fallen();
    }
    if (effects) effects->cancel(*actor);
    ++actor->cast_token;
    actor->launch.clear();
    actor->combat = actor->sitting = actor->fake_dead = false;
    // No end of an earlier action may be left behind, or `end_action` would still come round to
    // him.
    actor->until = actor->cast_end = 0;
    if (actor->self) world_.walker.stand_still();
    actor->moving = false;
    play(*actor, actor->clips.death, {.loop = false, .restart = true});
}

void Combat::rise_again(Actor& actor) {
    const std::string clip = find_clip(actor, {"Rebirth"});
    // Somebody already on his way, or without such a clip, skips getting up.
    if (clip.empty() || actor.moving)
        carry_on(actor);
    else
        play_action(actor, clip);
}

bool Combat::rises(const Actor& actor) const {
    const Clip* clip = actor.player ? actor.player->clip() : nullptr;
    // True only while the clip of rising is current and its action has not run out, which tells a
    // repeated message from a new one.
    return clip && clip->name == find_clip(actor, {"Rebirth"}) && actor.until > tree().clock().ms();
}

void Combat::take_revival(const Revived& revival) {
    Actor* actor = entities_.actor(revival.obj_id);
    if (!actor) return;
    actor->dead = actor->fake_dead = false;
    if (rises(*actor)) return;  // told twice
    // If an old action stayed in force, `carry_on` inside `rise_again` would do nothing.
    actor->until = 0;
    rise_again(*actor);
}

void Combat::feign_death(Actor& actor, bool on, std::optional<Vec3> at) {
    constexpr float NEAR = 3;
    // The former state decides below whether he has to get up at all, and whether falling is shown
    // or he lies there already.
    const bool feigned = std::exchange(actor.fake_dead, on);
    if (!on && actor.self) world_.walker.stand_up();
    if (!on && rises(actor)) return;  // told twice
    actor.until = actor.cast_end = 0;
    if (!on) return feigned ? rise_again(actor) : carry_on(actor);
    actor.sitting = false;
    actor.way.follow.reset();
    if (actor.self) {
        world_.walker.stand_still(true);
        // A place three units away or more is not taken over for the player himself.
        if (at && level_distance(*at, actor.at()) < NEAR)
            world_.walker.correct(*at, "притворная смерть");
    } else if (at) {
        entities_.motion.correct(actor, *at);
    }
    actor.moving = false;
    if (!feigned) play(actor, actor.clips.death, {.loop = false, .restart = true});
}

// --- the rest of life ---

void Combat::take_approach(const MoveToPawn& move) {
    Actor *actor = entities_.actor(move.obj_id), *target = entities_.targeting.find(move.target);
    if (!actor || actor->dead) return;
    // Drops the older approach before the next line may store a new one; the other way round the
    // new one would be lost.
    forget_approach(move);
    // Only the player's own approach waits for an unknown target. That of others is dropped.
    if (!target && actor->self) approach_ = {move.target, move.distance};
    if (!target) return;
    const Vec3 at = server_to_scene(move.pos);
    if (actor->self)
        world_.walker.correct(at, "MoveToPawn");
    else
        entities_.motion.correct(*actor, at);
    approach(*actor, *target, move.distance);
}

void Combat::approach(Actor& actor, Actor& target, std::int32_t server_distance) {
    const Vec3 way = level(target.at() - actor.at());
    const float distance = glm::length(way);
    const bool door = entities_.doors.find(target.obj);  // wide, but not thick
    const float bodies = actor.radius + (door ? 0 : target.radius);
    // A server distance of 40 is 0.4 in the scene; with radii of 0.3 and 0.5 he stops at 0.8, so
    // that the bodies do not overlap.
    const float stop = std::max(static_cast<float>(server_distance) * 0.01f, bodies);
    // Somebody near enough who stands only turns. If he still moves, the code goes on, so that his
    // way ends properly.
    if (distance <= stop + 0.02f) {
        face(actor, target);
        if (!actor.moving) return;
    }
    actor.until = 0;
    // With a distance of 5 and a stop of 1, a fifth of the way is taken back from the target. The
    // division is reached only if the distance exceeds the stop, so never with zero.
    const Vec3 place = distance > stop ? target.at() - way * (stop / distance) : actor.at();
    if (actor.self)
        world_.walker.approach(place, &target, stop);
    else
        entities_.motion.follow(actor, target, stop);
}

void Combat::forget_approach(const auto& other_way) {
    if (other_way.obj_id == entities_.my_obj_id()) approach_.reset();
}

void Combat::take_gait(const MoveTypeChange& change) {
    if (Actor* actor = entities_.actor(change.obj_id))
        entities_.motion.set_running(*actor, change.running);
}

void Combat::take_posture(const WaitTypeChange& change) {
    using Kind = WaitTypeChange;
    Actor* actor = entities_.actor(change.obj_id);
    if (!actor || actor->dead) return;
    if (change.kind == Kind::FEIGN_DEATH || change.kind == Kind::STOP_FEIGNING) {
        // A position of all zeros counts as none given.
        const bool told = change.pos && *change.pos != Vec3i(0);
        return feign_death(*actor, change.kind == Kind::FEIGN_DEATH,
                           told ? std::optional(server_to_scene(*change.pos)) : std::nullopt);
    }
    if (change.kind != Kind::SIT && change.kind != Kind::STAND) return;
    actor->sitting = change.kind == Kind::SIT;
    const std::string& clip = actor->sitting ? actor->clips.sit : actor->clips.stand;
    // After the clip of sitting down, `end_action` leads to `usual_clip`, which finds `sitting`
    // set and picks the waiting clip for it.
    clip.empty() ? carry_on(*actor) : play_action(*actor, clip);
}

void Combat::take_greeting(const SocialAction& social) {
    constexpr int FIRST = 2;
    Actor* actor = entities_.actor(social.obj_id);
    if (!actor || !actor->player || actor->dead || actor->moving) return;
    const ClipSet& clips = *actor->player->clips();
    // Widened first, so that the smallest possible number does not overflow. Action 2 gives index
    // 0 and 13 gives 11, the last entry.
    const std::int64_t index = std::int64_t{social.action} - FIRST;
    std::string clip;
    if (index >= 0 && index < std::ssize(GREETINGS)) clip = pick_clip(clips, {GREETINGS[index]});
    // An NPC without the greeting tries its special waiting clips: action 1 gives "SpWait01", and
    // anything above 9 "SpWait09". A player without one does nothing, as `play_action` ignores "".
    if (clip.empty() && actor->npc)
        clip = pick_clip(clips, {fmt::format("SpWait0{}", std::clamp(social.action, 1, 9)),
                                 "Social", "SpWait", "spwait"});
    play_action(*actor, clip);
}

void Combat::take_stance_on(const CombatStanceOn& stance) { set_stance(stance.obj_id, true); }
void Combat::take_stance_off(const CombatStanceOff& stance) { set_stance(stance.obj_id, false); }

void Combat::set_stance(std::int32_t obj, bool combat) {
    Actor* actor = entities_.actor(obj);
    if (!actor) return;
    actor->combat = combat && !actor->dead;  // news of the own death overtake that of the fight
    carry_on(*actor);
}

void Combat::take_teleport(const TeleportNotice& notice) {
    Actor* actor = entities_.actor(notice.obj_id);
    if (!actor || actor->self) return;
    entities_.motion.stop(*actor);
    entities_.motion.place(*actor, standing(notice.pos));
}

void Combat::take_flight(const FlyToLocation& flight) {
    constexpr float FARTHEST = 12;
    Actor* actor = entities_.actor(flight.obj_id);
    if (!actor || actor->self || !flight.rest) return;
    entities_.motion.stop(*actor);
    const Vec3 to = server_to_scene(flight.pos), way = level(to - actor->at());
    // Far flights are a jump. Nearer ones leave the offset still to be covered in
    // `way.correction`.
    if (glm::length(way) > FARTHEST) return entities_.motion.place(*actor, to);
    actor->way.server = to;
    actor->way.correction = way;
}

void Combat::take_heading(const HeadingUpdate& update) {
    Actor* actor = entities_.actor(update.obj_id);
    if (actor && !actor->dead) actor->body->set_yaw(heading_to_yaw(update.heading));
}

void Combat::take_title(const TitleChange& change) {
    Actor* actor = entities_.actor(change.obj_id);
    if (!actor || actor->self || actor->npc) return;
    actor->info.title = change.title;
    actor->plate->set_title(change.title);
    if (entities_.targeting.target_id() == actor->obj) entities_.targeting.refresh();
}

}  // namespace kv
