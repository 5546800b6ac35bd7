#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace kv {

struct SkillEntry {
    std::int32_t id{}, level{};  // above 100: an enchanted one
    bool passive{};
    bool disabled{};  // for the moment
};

struct SkillsFace {
    static constexpr std::string_view MODULE = "31_skills";

    virtual const std::vector<SkillEntry>& skills() const = 0;  // that the player has, by their ids

    int skill_level(std::int32_t id) const {  // 0: he lacks it
        for (const SkillEntry& skill : skills())
            if (skill.id == id) return skill.level;
        return 0;
    }
    std::vector<SkillEntry> active_skills() const {  // that he can use now
        std::vector<SkillEntry> active;
        for (const SkillEntry& skill : skills())
            if (!skill.passive && !skill.disabled) active.push_back(skill);
        return active;
    }

protected:
    ~SkillsFace() = default;
};

}  // namespace kv
