/*
 * Builds the effects of the world and passes fight events on to whichever part shows them. ready()
 * makes the shared Effects early, because several of the players made after it take a reference to
 * it, then registers the module with the combat code and for net messages. A cast is offered to
 * the cubic skills, then to EngineFx, then to SkillCasts, while launch() and cancel() act on the
 * casts pending in Effects. Skill lists and NPC messages load effects ahead of their first use.
 */
#include "effects/effects_module.h"

#include "core/assets.h"
#include "core/game_data.h"
#include "effects/actor_fx.h"
#include "effects/engine_fx.h"
#include "effects/quest_arrow.h"
#include "effects/screen_fx.h"
#include "effects/skill_casts.h"
#include "effects/water_fx.h"
#include "engine/base/tree.h"
#include "engine/render/textures.h"
#include "net/actor_info.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {

void EffectsModule::ready() {
    auto& world = service<World>();
    auto& store = make<FxStore>(service<Assets>(), service<Textures>());
    effects_ = &make<Effects>(world, store);
    skills_ = &make<SkillCasts>(*effects_);
    engine_fx_ = &make<EngineFx>(*effects_);
    actor_fx_ = &make<ActorFx>(*effects_);
    make<WaterFx>(*effects_);
    make<ScreenFx>(world);
    quest_arrow_ = &make<QuestArrow>(world, *this);
    world.entities.combat.effects = this;
    service<Net>().on(*this, &EffectsModule::take_skills);
    service<Net>().on(*this, &EffectsModule::take_npc);
}

// --- of fights ---

bool EffectsModule::cast(Actor& caster, Actor* target, std::int32_t skill, int hit_ms) {
    // Answers true for a cubic skill even when it is blocked and nothing is shown; other skills
    // answer false.
    if (ActorFx::is_cubic_skill(skill)) {
        if (!effects_->skill_fx_blocked(&caster, target))
            actor_fx_->play_cubic_skill(caster, target, skill, hit_ms);
        return true;
    }
    // EngineFx also answers false when the effect is blocked, not just when it does not know the
    // skill, so SkillCasts is asked in both cases.
    if (!engine_fx_->play_cast(caster, target, skill, hit_ms))
        skills_->play_cast(caster, target, skill, hit_ms);
    return false;
}

void EffectsModule::launch(Actor& caster, std::int32_t skill, const std::vector<Actor*>& targets) {
    effects_->casts.launch(caster, skill, {targets.begin(), targets.end()});
}

void EffectsModule::cancel(Actor& caster) {
    effects_->casts.cancel(caster);
    effects_->end_cast_fx(caster.id());
}

void EffectsModule::hit(Actor& target, float scale) { skills_->play_hit(target, scale); }

void EffectsModule::play_at(Vec3 place, std::string name, float scale) {
    effects_->play_at(place, std::move(name), scale);
}

// --- the way to a quest ---

bool EffectsModule::has_quest_arrow() const { return quest_arrow_->has_target(); }
void EffectsModule::clear_quest_arrow() { quest_arrow_->clear(); }

// --- reading ahead what will be cast ---

void EffectsModule::take_skills(const SkillList& list) {
    std::vector<std::int32_t> active;
    for (const auto& skill : list.skills)
        if (!skill.passive) active.push_back(skill.id);
    skills_->prefetch(active, FxStore::Keep::always);
    engine_fx_->prefetch(active, FxStore::Keep::always);
}

void EffectsModule::take_npc(const NpcInfo& info) {
    const std::int32_t npc = npc_kind(info.npc_id);
    // insert() gives false for a kind that is already in the set, so a crowd of one kind has its
    // skills read once.
    if (!npcs_.insert(npc).second) return;
    std::vector<std::int32_t> ids;
    for (const Value& id : service<GameData>().entry("npc_skills", npc).list())
        ids.push_back(static_cast<std::int32_t>(id.as_int()));
    skills_->prefetch(ids, FxStore::Keep::while_used);
    engine_fx_->prefetch(ids, FxStore::Keep::while_used);
}

}  // namespace kv
