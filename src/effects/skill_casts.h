#pragma once

#include <map>
#include <span>

#include "effects/effects.h"
#include "effects/fx_store.h"

namespace kv {

// What a skill shows besides the movements of its caster.
struct SkillFx {
    std::vector<FxAction> cast;  // as long as the cast takes
    std::vector<FxAction> shot;  // when it is released
    std::vector<FxAction> exp;   // when the shots arrive
    float fly = 0;               // seconds that they take

    bool empty() const { return cast.empty() && shot.empty() && exp.empty(); }
    static SkillFx parse(const Value& entry);
};

// Shows casts, shots and blows by the index of effects in the content.
class SkillCasts : public Node {
public:
    explicit SkillCasts(Effects& effects);

    void play_cast(Actor& caster, Actor* target, std::int32_t skill, int hit_ms);
    void play_hit(Actor& target, float scale);
    void prefetch(std::span<const std::int32_t> skills, FxStore::Keep keep);

    const SkillFx& skill_entry(std::int32_t skill);

    void ready() override;

private:
    std::string special(std::string_view key) const;

    // One cast on its way.
    struct Shots {
        Ref<Actor> caster, target;
        const SkillFx* skill;
        std::vector<Ref<Actor>> others;
    };
    void fire_shots(Shots shots);
    bool fire(const Shots& shots, const FxAction& shot);  // whether it flies
    void make_projectile(Fx& fx, const Shots& shots);
    void explode(const Shots& shots, bool from_caster);
    Fx* play_on(const Ref<Actor>& owner, const Ref<Actor>& other, const FxAction& act);

    Effects& effects_;
    FxStore& store_;
    std::shared_ptr<const Value> index_;
    std::map<std::int32_t, SkillFx> known_;
};

}  // namespace kv
