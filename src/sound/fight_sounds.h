/*
 * Declares a node that holds the audio, the world and the movement sounds by reference, beside a
 * set of voices of its own. The constructor just binds the three, so they must exist before it and
 * outlive it. The take_ methods receive a message by const reference, and the land_ methods get
 * such a message again together with a Value.
 */
#pragma once

#include <set>
#include <string>

#include "engine/base/node.h"
#include "sound/hearable.h"

namespace kv {

// Names are enough here, since the class holds and passes these types by reference or pointer; a
// source file that looks into them must include their headers.
class Audio;
class MovementSounds;
class Value;
class World;
struct Actor;
struct AttackHits;
struct Die;
struct MagicSkillUse;
struct MessageNumber;
struct NpcInfo;
struct PlaySound;
struct PlayerInfo;
struct SkillCastCancelled;
struct SkillList;
struct SocialAction;
struct UserInfo;

// Turns what the server tells into blows, shouts and spells, and plays what it asks for.
class FightSounds : public Node {
public:
    FightSounds(Audio& audio, World& world, const MovementSounds& movements)
        : audio_(audio), world_(world), movements_(movements) {}
    void ready() override;
    void update(double dt) override;

private:
    // Others than the player are not worth it when their news come late.
    Actor* timely(std::int32_t obj) const;
    const Value& set_of(const Hearable::Voice& voice) const;
    void say(const Actor& actor, const std::string& ref, double volume, bool own = false);
    std::string pick_from(const Value& refs);

    void describe(std::int32_t obj, Hearable::Voice voice);
    void prefetch(const Hearable::Voice& voice);
    void take_player(const PlayerInfo& player);
    void take_npc(const NpcInfo& npc);
    void take_me(const UserInfo& me);
    void take_skills(const SkillList& list);

    void take_attack(const AttackHits& attack);
    void land_blows(const AttackHits& attack, const Value& blows);
    void take_cast(const MagicSkillUse& use);
    void land_spell(const MagicSkillUse& use, const Value& skill);
    void take_cancel(const SkillCastCancelled& cancel);
    void take_death(const Die& death);

    void take_greeting(const SocialAction& action);
    void take_message(const MessageNumber& message);
    void take_sound(const PlaySound& sound);

    Audio& audio_;
    World& world_;
    const MovementSounds& movements_;
    // Ordered by kind, npc and weapon in turn, so the same kind with another weapon is an entry of
    // its own.
    std::set<Hearable::Voice> read_ahead_;
};

}  // namespace kv
