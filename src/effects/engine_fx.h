#pragma once

#include <span>
#include <string>
#include <vector>

#include "effects/flights.h"
#include "effects/fx_store.h"

namespace kv {

struct Dice;
struct Die;
struct DropItem;
struct SocialAction;

// Shows what the server tells of the world: drops, honours, deaths, and the skills that the file
// "engine_fx.json" describes in stages. Its skills come before those of `SkillCasts`.
class EngineFx : public Node {
public:
    explicit EngineFx(Effects& effects);

    bool play_cast(Actor& caster, Actor* target, std::int32_t skill, int hit_ms);  // false: unknown
    void play_firework(const Actor& actor, int size);
    void prefetch(std::span<const std::int32_t> skills, FxStore::Keep keep);

    Vec3 ground(Vec3i server_pos) const;       // the floor near a place
    void note(const std::string& text) const;  // into the log, when a test wants it

    void ready() override;
    void update(double dt) override;

private:
    enum class Role : std::uint8_t { cast, pre, shot, exp };
    using Names = std::vector<std::string>;
    struct Skill {
        Ref<Actor> caster, target;
        const Value* stages;
    };

    void play_stages(Actor& caster, Actor* target, std::int32_t id, int hit_ms);
    void release(const Skill& skill, const PendingCasts::Targets& targets);
    void strike(const Skill& skill, Actor& caster, const PendingCasts::Targets& targets);
    void shoot(const Skill& skill, Actor& caster, Actor& hit);
    FxAction placement_for(Role role, const std::string& name) const;
    void play(const Ref<Actor>& actor, Role role, const Names& names);

    std::string drop_fx(std::int32_t item) const;

    void take_death(const Die& death);
    void take_drop(const DropItem& drop);
    void take_dice(const Dice& dice);
    void take_social(const SocialAction& social);

    Effects& effects_;
    Flights flights_{effects_};
    std::shared_ptr<const Value> data_;
};

}  // namespace kv
