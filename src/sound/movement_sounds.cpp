/*
 * Plays sounds for moving actors in two ways. follow() compares an actor's clip position with the
 * one seen last and plays the marks passed in between; walk() beats out steps by the clock for
 * those whose run and walk clips carry no marks. ready() has the marks read in the background and
 * update() takes them over when they are done. The frame counter look_ tells follow() whether its
 * last sight of an actor is recent enough to compare with.
 */
#include "sound/movement_sounds.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/assets.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/scene/camera.h"
#include "sound/audio.h"
#include "sound/footing.h"
#include "sound/hearable.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {

MovementSounds::MovementSounds(Audio& audio, World& world, Footing& footing)
    : audio_(audio), world_(world), footing_(footing), reading_(world.service<Workers>()) {}

void MovementSounds::ready() {
    const std::string path = std::string(Audio::FOLDER) + "notifies.json";
    const auto& assets = service<Assets>();
    if (assets.exists(path))
        reading_.start("tyv audio notifies",
                       [&assets, path](StopFlag) { return ClipSounds(assets.json(path)); });
    set_updating(true);
}

void MovementSounds::update(double) {
    constexpr float STEPS_REACH = 12;
    if (auto read = reading_.take()) {
        sounds_ = std::move(*read);
        log::print("audio: нотифаи анимаций - моделей {}, звуков {}", sounds_.models,
                   sounds_.sounds);
    }
    // Counted before the volume check, so a muted spell leaves a gap and follow() starts afresh
    // instead of playing what was passed in silence. It also keeps 0 free to mean "never looked
    // at".
    ++look_;
    if (audio_.effects.volume <= 0) return;
    Entities& entities = world_.entities;
    if (entities.own.body) {
        follow(entities.own);
        walk(entities.own, true);
    }
    const Vec3 eye = world_.camera().world_position();
    for (const auto& [obj, actor] : entities.objects()) {
        // Others are followed in every second frame, half of them at a time: an odd obj when look_
        // is odd, an even one when it is even. That spacing is just what LOOKS_APART allows, so
        // the two must change together.
        if (((obj ^ look_) & 1) == 0) follow(*actor);
        if (!actor->npc && glm::distance(actor->at(), eye) <= STEPS_REACH)
            walk(*actor, actor->running);
    }
}

// --- steps of those whose clips have none ---

void MovementSounds::walk(Actor& actor, bool runs) {
    constexpr int RUNNING_MS = 340, WALKING_MS = 520, AWAY_MS = 500, LATE_MS = 100, FIRST_MS = 50;
    if (!actor.moving) return;
    const std::int64_t now = tree().clock().ms();
    std::int64_t& next = hearable(actor).next_step_ms;
    // With now at 10000 and next at 9400, the first step is set for 10050.
    if (next < now - AWAY_MS) next = now + FIRST_MS;  // he has only just set out
    // Marks of any kind on either clip silence the timer, not just steps.
    if (now < next || marks_of(actor, actor.clips.run) || marks_of(actor, actor.clips.walk)) return;
    // Counts on from the due time, so the beat does not drift with the frames: due at 9990, a
    // runner steps next at 10330. A long delay is cut to 100 ms, lest several steps follow in a
    // burst.
    next = std::max(next, now - LATE_MS) + (runs ? RUNNING_MS : WALKING_MS);
    footing_.step(actor, runs, 1);
}

// --- clips ---

const ClipSounds::Model* MovementSounds::model_of(Actor& actor) const {
    const Hearable::Voice& voice = hearable(actor).voice;
    return voice.npc ? sounds_.of_npc(voice.npc) : sounds_.of_player(voice.kind);
}

// Null stands for an unknown model, an unknown clip and an empty list alike, so callers need one
// check.
const ClipSounds::Marks* MovementSounds::marks_of(Actor& actor, const std::string& clip) const {
    const auto* model = model_of(actor);
    if (!model) return nullptr;
    const auto marks = model->find(clip);
    return marks == model->end() || marks->second.empty() ? nullptr : &marks->second;
}

bool MovementSounds::has_sound(Actor& actor, const std::string& clip) const {
    const auto* marks = marks_of(actor, clip);
    return marks && !std::ranges::all_of(*marks, &ClipSound::is_step);
}

void MovementSounds::follow(Actor& actor) {
    constexpr float REACH = 30;
    constexpr int LOOKS_APART = 2;  // of others than the player
    const AnimationPlayer* player = actor.player.get();
    if (!player || glm::distance(actor.at(), world_.camera().world_position()) > REACH) return;
    const auto* model = model_of(actor);
    if (!model) return;

    const Clip* clip = player->clip();
    const Hearable::Movement now{clip, player->position(), look_};
    // Stored before the returns below, so the next look has something to compare with. An actor
    // out of reach or without a model stores nothing, and the gap makes him start afresh later.
    const auto before = std::exchange(hearable(actor).movement, now);
    if (before.look == 0 || look_ - before.look > LOOKS_APART) return prefetch(actor, *model);
    const bool same = before.clip == clip;
    const auto* marks = clip && player->playing() ? marks_of(actor, clip->name) : nullptr;
    if (!marks || (same && before.position == now.position)) return;

    const bool back = same && now.position < before.position;
    const bool goes_on = same && (!back || player->loop);
    // A loop that went from 1.1 to 0.1 gives {1.1, 0.1, true}. A new clip, or one that jumped back
    // without looping, starts from -1, so a mark at 0 still counts as ahead.
    const ClipWay way{goes_on ? before.position : -1, now.position, back && player->loop};
    for (const ClipSound& mark : *marks)
        if (way.passes(mark.at)) play(actor, clip->name, mark);
}

void MovementSounds::prefetch(const Actor& actor, const ClipSounds::Model& model) {
    const ClipRoles& clips = actor.clips;
    // Once for each model with the same run and attack clips; a change of either asks again.
    if (!read_ahead_.emplace(&model, clips.run, clips.atk).second) return;
    const std::set<std::string_view> used{clips.wait,   clips.run,  clips.walk,  clips.death,
                                          clips.atk,    clips.cast, clips.shot,  clips.atkwait,
                                          clips.spwait, clips.sit,  clips.stand, clips.swim};
    Value::List refs;
    for (const auto& [clip, marks] : model)
        if (actor.npc || used.contains(clip))
            for (const ClipSound& mark : marks) refs.emplace_back(mark.sound);
    audio_.sounds.prefetch(refs);
}

void MovementSounds::play(Actor& actor, const std::string& clip, const ClipSound& mark) {
    constexpr double VOLUME = 0.75;
    constexpr int MOST_NOTES = 40, MOST_OWN_NOTES = 200;
    auto& chance = service<Chance>();
    // A chance of 30 plays about 30 times in 100; 0 or less means the mark is not subject to
    // chance.
    if (mark.chance > 0 && chance.real(0, 100) >= mark.chance) return;
    float distance = glm::distance(actor.at(), world_.camera().world_position());
    // The nearer of camera and own character counts, so drawing the camera back does not mute what
    // happens beside the character.
    if (world_.avatar())
        distance = std::min(distance, glm::distance(actor.at(), world_.entities.own.at()));
    if (distance > mark.reach) return;
    // The counters move only while debugging, and the own character has a larger allowance, so a
    // crowd cannot use it up.
    if (audio_.debug && (actor.self ? own_noted_++ < MOST_OWN_NOTES : noted_++ < MOST_NOTES))
        log::print("audio: нотифай {} {} t={:.2f} -> {}",
                   actor.self  ? "я"
                   : actor.npc ? fmt::format("npc {}", actor.info.npc_id)
                               : fmt::format("игрок {}", actor.obj),
                   clip, mark.at,
                   mark.is_step()
                       ? fmt::format("шаг (поверхность {})", footing_.surface_under(actor.at()))
                       : mark.sound);
    if (mark.is_step())
        return footing_.step(actor, !text::lower(clip).starts_with("walk"), mark.volume);
    audio_.effects.play_at(mark.sound, actor.at() + Vec3(0, 0.3f, 0),
                           {.volume = VOLUME * mark.volume});
}

}  // namespace kv
