/*
 * Turns what the server tells about actors into sounds at their places. News of who an actor is
 * sets its voice, by which the later messages find their sets in the index, and fetches the likely
 * sounds ahead. Attacks and casts are heard in two parts: the start at once, the landing from a
 * timer, which looks the actors up again by id because they may have gone meanwhile. Where an
 * actor's clip has sounds of its own, some of those here give way to them.
 */
#include "sound/fight_sounds.h"

#include <algorithm>

#include "core/frame_prof.h"
#include "core/game_data.h"
#include "engine/base/text.h"
#include "net/actor_info.h"
#include "net/lag.h"
#include "net/net.h"
#include "net/sound_messages.h"
#include "net/world_messages.h"
#include "sound/audio.h"
#include "sound/movement_sounds.h"
#include "world/entities.h"
#include "world/own_character.h"
#include "world/world.h"

namespace kv {

namespace {

constexpr int LEVEL_UP = 15;  // among the greetings

// What the server reports about a critical hit.
struct CriticalHit {
    std::int32_t message;
    double volume;
};
constexpr CriticalHit CRITICAL_HITS[]{{44, 1.0}, {1017, 0.6}, {1028, 0.6}};
constexpr auto CRITICAL_SOUND = "skillsound/critical_hit";

// An actor 2 units high is heard from 1.2 above its place.
Vec3 mouth(const Actor& actor) { return actor.at() + Vec3(0, 0.6f * actor.height, 0); }

bool has_any(const Value& refs) { return !refs.list().empty() || !refs.text().empty(); }

// The files know two names for some lists.
const Value& either(const Value& set, const char* name, const char* other) {
    return set[name].is_null() ? set[other] : set[name];
}
const Value& parries(const Value& set) { return either(set, "defense", "def"); }
const Value& cries(const Value& set) { return either(set, "damage", "dmg"); }

// How players shout who hold such a weapon.
const char* weapon_class(const Value& weapon) {
    // Types without a case are told apart by "h": 2 or 4 gives "2hs", anything else, even a
    // missing number, "1hs".
    if (weapon.is_null()) return "hand";
    switch (weapon["t"].as_int(-1)) {
        case 0:
            return "hand";
        case 4:
            return "pole";
        case 5:
            return "fist";
        case 6:
            return "bow";
        case 8:
            return "dual";
    }
    const auto hands = weapon["h"].as_int();
    return hands == 2 || hands == 4 ? "2hs" : "1hs";
}

// "se" has the sound of the cast first and then those of the hit.
Value::List sounds_of(const Value& skill) { return {skill["se"], skill["shot"], skill["exp"]}; }

}  // namespace

void FightSounds::ready() {
    auto& net = service<Net>();
    net.on(*this, &FightSounds::take_player);
    net.on(*this, &FightSounds::take_npc);
    service<OwnCharacter>().renewed.connect(*this, &FightSounds::take_me);
    net.on(*this, &FightSounds::take_skills);
    net.on(*this, &FightSounds::take_attack);
    net.on(*this, &FightSounds::take_cast);
    net.on(*this, &FightSounds::take_cancel);
    net.on(*this, &FightSounds::take_death);
    net.on(*this, &FightSounds::take_greeting);
    net.on(*this, &FightSounds::take_message);
    net.on(*this, &FightSounds::take_sound);
    audio_.sounds.prefetch(CRITICAL_SOUND);
    // update() is needed only to pass on the level of the fight, by which the effects limit their
    // voices.
    set_updating(true);
}

void FightSounds::update(double) { audio_.effects.fight_level = world_.entities.fight.level(); }

Actor* FightSounds::timely(std::int32_t obj) const {
    Actor* actor = world_.entities.actor(obj);
    // While the connection is stale, starts of attacks and casts of others are skipped; those of
    // the player's own character are still heard.
    return actor && (actor->self || !service<Lag>().stale()) ? actor : nullptr;
}

const Value& FightSounds::set_of(const Hearable::Voice& voice) const {
    // An NPC number of 0 means a player, whose set is found by kind.
    return voice.npc ? audio_.index.npc_set(voice.npc) : audio_.index["chars"][voice.kind];
}

std::string FightSounds::pick_from(const Value& refs) { return pick(refs, service<Chance>()); }

void FightSounds::say(const Actor& actor, const std::string& ref, double volume, bool own) {
    audio_.effects.play_at(ref, mouth(actor), {.volume = volume, .own = own});
}

// --- who is there ---

void FightSounds::describe(std::int32_t obj, Hearable::Voice voice) {
    Actor* actor = world_.entities.actor(obj);
    if (!actor) return;
    Hearable& known = hearable(*actor);
    known.voice = std::move(voice);
    // What was found out about movement belonged to the former voice.
    known.movement = {};
    prefetch(known.voice);
}

void FightSounds::take_player(const PlayerInfo& player) {
    constexpr int RIGHT_HAND = 2;
    describe(player.obj_id, {.kind = voice_kind(player.race, player.sex, player.base_class),
                             .weapon = player.paperdoll[RIGHT_HAND]});
}

void FightSounds::take_npc(const NpcInfo& npc) {
    describe(npc.obj_id, {.npc = npc_kind(npc.npc_id), .weapon = npc.right_hand});
}

void FightSounds::take_me(const UserInfo& me) { describe(me.obj_id, own_voice(me)); }

void FightSounds::prefetch(const Hearable::Voice& voice) {
    // A voice is fetched once, however many actors share it: the second NPC of the same kind with
    // the same weapon ends here.
    if (!read_ahead_.insert(voice).second) return;
    const AudioIndex& index = audio_.index;
    Value::List refs{index.weapon_set(voice.weapon)["hit"], set_of(voice)};
    if (voice.npc) {
        for (const Value& id : service<GameData>().entry("npc_skills", voice.npc).list())
            refs.emplace_back(sounds_of(index["skills"][id.as_text()]));
    } else {
        // It isn't known yet which skills a player will use, so the shouts of this kind are taken
        // from all entries.
        for (const Value& shouts : index["skill_voices"].list()) refs.push_back(shouts[voice.kind]);
    }
    audio_.sounds.prefetch(refs);
}

void FightSounds::take_skills(const SkillList& list) {
    const AudioIndex& index = audio_.index;
    const std::string kind = own_voice(service<OwnCharacter>().info).kind;
    Value::List refs;
    for (const auto& [passive, level, id, disabled] : list.skills) {
        // Passive skills are not cast, so nothing of theirs is fetched.
        if (passive) continue;
        const Value& skill = index["skills"][std::to_string(id)];
        refs.emplace_back(sounds_of(skill));
        for (const char* moment : {"cast", "magic"})
            refs.push_back(index.skill_voice(skill[moment], kind));
    }
    audio_.sounds.prefetch(refs);
}

// --- blows ---

void FightSounds::take_attack(const AttackHits& attack) {
    const FrameProf::Section timing(service<FrameProf>(), "audio 0x05");
    constexpr double SHOUTS = 0.4, VOLUME = 0.8;
    Actor* attacker = timely(attack.attacker);
    if (!attacker) return;
    const Hearable::Voice& voice = hearable(*attacker).voice;
    const Value& set = set_of(voice);
    const Value& weapon = audio_.index.weapon_set(voice.weapon);
    const Value& bare = set[voice.npc ? "atk" : "attack"];
    // Decides what the blow itself will sound like: the weapon if it has hit sounds, else the
    // attacker's own attack sounds.
    const bool armed = has_any(weapon["hit"]);
    if (voice.npc) {
        // An armed NPC gives its own sound now, as the weapon will be heard at the blow. An
        // unarmed one keeps it for the blow, where it would otherwise come twice.
        if (armed && !movements_.has_sound(*attacker, attacker->clips.atk))
            say(*attacker, pick_from(bare), VOLUME);
    } else if (service<Chance>().real(0, 1) < SHOUTS) {
        say(*attacker, pick_from(set["voice"][weapon_class(weapon)]), VOLUME);
    }
    // The blow lands halfway through the attack: 1000 ms gives 0.5 s. 100 ms would give 0.05 and
    // is raised to 0.1; 3000 ms would give 1.5 and is cut to 1.25.
    const double seconds = std::clamp(attacker->atk_ms * 0.0005, 0.1, 1.25);
    // The message is copied, for it is gone when the timer fires. `blows` refers into the index,
    // which Audio holds unchanged for as long as it lives.
    after(seconds,
          [this, attack, &blows = armed ? weapon["hit"] : bare] { land_blows(attack, blows); });
}

void FightSounds::land_blows(const AttackHits& attack, const Value& blows) {
    constexpr double CRIES = 0.35;
    // Compared by id, so it holds even if the attacker has left. Own blows may take a voice from
    // others in a crowded fight.
    const bool own = attack.attacker == world_.entities.my_obj_id();
    const auto land = [&](const AttackHits::Hit& hit) {
        Actor* target = world_.entities.actor(hit.target);
        // A miss makes no sound at all, neither blow nor parry.
        if (!target || hit.flags & AttackHits::MISS) return;
        const Value& set = set_of(hearable(*target).voice);
        say(*target, pick_from(blows), 1, own);
        say(*target, pick_from(parries(set)), 0.7);
        if (service<Chance>().real(0, 1) < CRIES) say(*target, pick_from(cries(set)), 0.8);
    };
    land(attack.first);
    std::ranges::for_each(attack.others, land);
}

// --- spells ---

void FightSounds::take_cast(const MagicSkillUse& use) {
    const FrameProf::Section timing(service<FrameProf>(), "audio 0x48");
    const Value& skill = audio_.index["skills"][std::to_string(use.skill)];
    Actor* caster = timely(use.caster);
    if (!caster || skill.is_null()) return;
    const Hearable& known = hearable(*caster);
    audio_.sounds.prefetch(sounds_of(skill));
    // Only the first of "se" belongs to the start; land_spell() plays the rest.
    say(*caster, skill["se"][std::size_t{0}].text(), 1, caster->self);
    say(*caster, audio_.index.skill_voice(skill["cast"], known.voice.kind).text(), 0.8,
        caster->self);
    // 1500 ms gives 1.5 s, and 0 still waits 0.05 s. The count of cancelled casts is remembered as
    // it is now: if it is 2 here and 3 when the timer fires, the spell is silent. A count, unlike
    // a flag, needs no reset before the next cast.
    after(std::clamp(use.hit_ms * 0.001, 0.05, 6.0),
          [this, use, &skill, cancelled = known.cancelled_casts] {
              Actor* still = world_.entities.actor(use.caster);
              // A caster who has left can't be asked, and the spell still lands on its target.
              if (still && hearable(*still).cancelled_casts != cancelled) return;
              land_spell(use, skill);
          });
}

void FightSounds::land_spell(const MagicSkillUse& use, const Value& skill) {
    Actor* caster = world_.entities.actor(use.caster);
    const bool own = caster && caster->self;
    if (caster) {
        const std::string& kind = hearable(*caster).voice.kind;
        say(*caster, audio_.index.skill_voice(skill["magic"], kind).text(), 0.8, own);
    }
    const Actor* target = world_.entities.actor(use.target);
    // A target that has gone leaves the sounds to the caster; with neither there, nothing is
    // heard.
    if (!target) target = caster;
    if (!target) return;
    // From 1, as the sound at 0 was played when the cast began.
    for (std::size_t i = 1; i < skill["se"].list().size(); ++i)
        say(*target, skill["se"][i].text(), 1, own);
    for (const char* part : {"shot", "exp"}) say(*target, pick_from(skill[part]), 1, own);
}

void FightSounds::take_cancel(const SkillCastCancelled& cancel) {
    // The timer isn't stopped; it finds the changed count and stays silent.
    if (Actor* caster = world_.entities.actor(cancel.obj_id)) ++hearable(*caster).cancelled_casts;
}

void FightSounds::take_death(const Die& death) {
    const FrameProf::Section timing(service<FrameProf>(), "audio 0x06");
    Actor* actor = world_.entities.actor(death.obj_id);
    if (!actor) return;
    // The dead finish no spell. This must come before the return below, or a death clip with its
    // own sound would let the spell land.
    ++hearable(*actor).cancelled_casts;
    if (movements_.has_sound(*actor, actor->clips.death)) return;
    const Hearable::Voice& voice = hearable(*actor).voice;
    const Value& set = set_of(voice);
    // NPCs die with one of their cries at an even pitch, players with a sound of their own list.
    // say() can't set the jitter, so the effects are called directly.
    audio_.effects.play_at(pick_from(voice.npc ? cries(set) : set["death"]), mouth(*actor),
                           {.jitter = voice.npc ? 0 : 0.04});
    say(*actor, audio_.index["events"]["death_fall_light"].text(), 1);
}

// --- other news ---

void FightSounds::take_greeting(const SocialAction& action) {
    const Actor* actor = world_.entities.actor(action.obj_id);
    if (!actor || action.action != LEVEL_UP) return;
    // The player's own is flat and so equally loud from any camera; that of others comes from
    // their place.
    if (actor->self) return audio_.play_event("levelup");
    say(*actor, audio_.index["events"]["levelup"].text(), 1);
}

void FightSounds::take_message(const MessageNumber& message) {
    const auto* hit = std::ranges::find(CRITICAL_HITS, message.id, &CriticalHit::message);
    // Numbers that are not in the table are passed over.
    if (hit != std::end(CRITICAL_HITS)) audio_.effects.play(CRITICAL_SOUND, hit->volume);
}

void FightSounds::take_sound(const PlaySound& sound) {
    const std::string file = text::lower(sound.file);
    const auto first = file.find('.');
    // Names without a dot can't be split into folder and sound, so they go to the music, as those
    // of type MUSIC do, and play once.
    if (sound.type == PlaySound::MUSIC || first == std::string::npos)
        return audio_.music.play(file, Loop::no, "server");
    // Only the first and the last part are kept: "SkillSound.Group.Critical_Hit" becomes
    // "skillsound/critical_hit".
    const std::string ref = file.substr(0, first) + "/" + file.substr(file.rfind('.') + 1);
    // A sound bound to an actor who isn't here is played flat, like an unbound one.
    const Actor* source = sound.bound ? world_.entities.actor(sound.obj_id) : nullptr;
    if (source)
        say(*source, ref, 1);
    else
        audio_.effects.play(ref);
}

}  // namespace kv
