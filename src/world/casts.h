#pragma once

#include <string>
#include <vector>

#include "world/actor.h"

namespace kv {

class Combat;
class Entities;
class World;
struct MagicSkillLaunched;
struct MagicSkillUse;
struct SkillCastCancelled;

// Shows how people cast spells and use skills, so that the blow or the flash comes when the server
// says it does.
class Casts : public Node {
public:
    Casts(World& world, Entities& entities, Combat& combat)
        : world_(world), entities_(entities), combat_(combat) {}
    void ready() override;

    void take_use(const MagicSkillUse& use);
    Signal<Actor&, const MagicSkillUse&> shown;  // one has begun

    // How a skill is shown, and by which clips.
    struct Style {
        int number = 0;
        std::string code;
        bool is_physical() const;
    };

private:
    void take_launch(const MagicSkillLaunched& launch);
    void take_cancel(const SkillCastCancelled& cancel);

    void stop_for_cast(Actor& caster, Vec3i server_pos);
    Style style_of(std::int32_t skill, int hit_ms) const;
    void play_cast(Actor& caster, const Actor* target, std::int32_t skill, int hit_ms);
    void play_spell(Actor& caster, bool aimed, const Style& style, int hit_ms);
    void play_blows(Actor& caster, const std::string& code, int hit_ms);
    void play_npc_skill(Actor& caster, std::int32_t skill, int hit_ms);
    std::string npc_clip(const Actor& caster, std::int32_t skill) const;
    // Unless something else has come in between.
    void play_later(Actor& caster, double seconds, const std::string& clip, float speed);

    World& world_;
    Entities& entities_;
    Combat& combat_;
};

// The clips that an animation code of a physical skill stands for, without their stance.
std::vector<std::string> clips_of_code(const std::string& code);

}  // namespace kv
