#pragma once

#include <map>
#include <optional>
#include <vector>

#include "world/actor.h"

namespace kv {

class Casts;
class DamagePopups;
class Entities;
class World;
struct AttackHits;
struct CombatStanceOff;
struct CombatStanceOn;
struct Die;
struct FlyToLocation;
struct HeadingUpdate;
struct MoveToPawn;
struct MoveTypeChange;
struct Revived;
struct SocialAction;
struct TeleportNotice;
struct TitleChange;
struct WaitTypeChange;

// What particles make of a fight. Set by whoever has them.
struct CombatEffects {
    // Answers whether that is all there is to be seen: not even the caster moves.
    virtual bool cast(Actor& caster, Actor* target, std::int32_t skill, int hit_ms) = 0;
    virtual void launch(Actor& caster, std::int32_t skill, const std::vector<Actor*>& targets) = 0;
    virtual void cancel(Actor& caster) = 0;
    virtual void hit(Actor& target, float scale) = 0;

protected:
    ~CombatEffects() = default;
};

// Shows how people fight, die, sit down and greet, at the pace of the server's numbers. Whoever
// acts is bound until his action ends, `Actor::until`: no other clip replaces it till then.
class Combat : public Node {
public:
    Combat(World& world, Entities& entities);

    CombatEffects* effects = nullptr;

    void play_action(Actor& actor, const std::string& clip);  // once, and binds him
    static void face(Actor& actor, const Actor& target);

    void ready() override;
    void update(double dt) override;

private:
    void take_attack(const AttackHits& attack);
    void swing(Actor& attacker, int interval_ms);
    int interval(Actor& attacker);
    void take_death(const Die& death);
    bool rises(const Actor& actor) const;
    void take_revival(const Revived& revival);
    void take_approach(const MoveToPawn& move);
    void approach(Actor& actor, Actor& target, std::int32_t distance);
    void forget_approach(const auto& other_way);
    void take_gait(const MoveTypeChange& change);
    void take_posture(const WaitTypeChange& change);
    void feign_death(Actor& actor, bool on, std::optional<Vec3> at);
    void take_greeting(const SocialAction& action);
    void take_stance_on(const CombatStanceOn& stance);
    void take_stance_off(const CombatStanceOff& stance);
    void set_stance(std::int32_t obj, bool combat);
    void take_teleport(const TeleportNotice& notice);
    void take_flight(const FlyToLocation& flight);
    void take_heading(const HeadingUpdate& update);
    void take_title(const TitleChange& change);
    void rise_again(Actor& actor);
    void end_action(Actor& actor, std::int64_t now);

    World& world_;
    Entities& entities_;
    Casts& casts_;
    DamagePopups& popups_;
    std::map<std::int32_t, std::int64_t> attacked_ms_;  // when each attacker last did
    // The player's own, to somebody whom the server has yet to describe.
    struct Approach {
        std::int32_t target, distance;
    };
    std::optional<Approach> approach_;
    std::int64_t looked_ms_ = 0, frozen_ms_ = 0;  // 0: the game does not stand still
};

// The first clip that begins with one of these, whatever its letter case.
std::string find_clip(const Actor& actor, const std::vector<std::string>& wishes);
float clip_length(const Actor& actor, const std::string& clip);  // seconds; 0 without it

}  // namespace kv
