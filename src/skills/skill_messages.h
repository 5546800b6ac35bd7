#pragma once

#include "net/fields.h"

// What the player can do, and what teachers offer him: to learn a skill, or to enchant one that he
// has. He asks for the price of one, and then for the skill.
namespace kv {

struct SkillListRequest {
    static constexpr Op op{0x3F};
    void fields(auto&) {}
};

struct SkillNeed {  // beside the price
    std::int32_t item{}, count{};
    void fields(auto& io) { io.skip(4)(item, count).skip(4); }
};

constexpr int MOST_SKILLS = 512, MOST_NEEDS = 32;

// --- to learn ---

struct LearnableSkills {
    static constexpr Op op{0x8A};
    enum Kind : std::int32_t { COMMON, FISHING, CLAN, NOBLE, HERO, CLAN_LEADER, SUBSCRIPTION };
    struct Skill {
        std::int32_t id{}, level{}, max_level{};
        std::int32_t cost{};  // points of skill, or the clan's reputation
        void fields(auto& io) { io(id, level, max_level, cost).skip(4); }
    };
    std::int32_t kind{};
    std::vector<Skill> skills;
    void fields(auto& io) { io(kind).list(skills, Width::d, MOST_SKILLS); }
};
struct LearnableSkill {
    static constexpr Op op{0x8B};
    std::int32_t id{}, level{}, cost{};
    std::vector<SkillNeed> needs;
    void fields(auto& io) { io(id, level, cost).skip(4).list(needs, Width::d, MOST_NEEDS); }
};
struct LearnableSkillRequest {
    static constexpr Op op{0x6B};
    std::int32_t id{}, level{}, kind{};
    void fields(auto& io) { io(id, level, kind); }
};
struct LearnRequest {
    static constexpr Op op{0x6C};
    std::int32_t id{}, level{}, kind{};
    void fields(auto& io) { io(id, level, kind); }
};

// --- to enchant ---

struct EnchantableSkills {
    static constexpr Op op{0xFE, 0x17};
    struct Skill {
        std::int32_t id{}, level{}, cost{};
        std::int64_t exp{};
        void fields(auto& io) { io(id, level, cost, exp); }
    };
    std::vector<Skill> skills;
    void fields(auto& io) { io.list(skills, Width::d, MOST_SKILLS); }
};
struct EnchantableSkill {
    static constexpr Op op{0xFE, 0x18};
    std::int32_t id{}, level{}, cost{};
    std::int64_t exp{};
    std::int32_t chance{};  // percent
    std::vector<SkillNeed> needs;
    void fields(auto& io) { io(id, level, cost, exp, chance).list(needs, Width::d, MOST_NEEDS); }
};
struct EnchantableSkillRequest {
    static constexpr Op op{0xD0, 0x06};
    std::int32_t id{}, level{};
    void fields(auto& io) { io(id, level); }
};
struct SkillEnchantRequest {
    static constexpr Op op{0xD0, 0x07};
    std::int32_t id{}, level{};
    void fields(auto& io) { io(id, level); }
};

}  // namespace kv
