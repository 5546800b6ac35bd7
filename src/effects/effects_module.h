/*
 * Joins three roles in one module: the effects that fights call for, the effects that other
 * modules ask for, and the pointer to a quest. It forwards the work to objects made in ready(), so
 * ready() must run before the other methods.
 */
#pragma once

#include <set>

#include "effects/effects.h"
#include "faces/effects.h"
#include "faces/quest_pointer.h"
#include "kit/module.h"
#include "world/combat.h"

namespace kv {

class ActorFx;
class EngineFx;
class QuestArrow;
class SkillCasts;
struct NpcInfo;
struct SkillList;

// Everything that shines, smokes and sparkles in the world.
class EffectsModule : public Module, public CombatEffects, public EffectsFace, public QuestPointer {
public:
    using EffectsFace::MODULE;

    void ready() override;

    // --- of fights ---

    bool cast(Actor& caster, Actor* target, std::int32_t skill, int hit_ms) override;
    void launch(Actor& caster, std::int32_t skill, const std::vector<Actor*>& targets) override;
    void cancel(Actor& caster) override;
    void hit(Actor& target, float scale) override;

    void play_at(Vec3 place, std::string name, float scale) override;

    bool has_quest_arrow() const override;
    void clear_quest_arrow() override;

private:
    void take_skills(const SkillList& list);
    void take_npc(const NpcInfo& npc);

    FxStore* store_ = nullptr;
    // The pointers from here to quest_arrow_ are null until ready() sets them, and the methods
    // follow them without a check.
    Effects* effects_ = nullptr;
    SkillCasts* skills_ = nullptr;
    EngineFx* engine_fx_ = nullptr;
    ActorFx* actor_fx_ = nullptr;
    QuestArrow* quest_arrow_ = nullptr;
    std::set<std::int32_t> npcs_;  // whose skills have been read ahead
};

}  // namespace kv
