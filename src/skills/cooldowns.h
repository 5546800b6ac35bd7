#pragma once

#include <cstdint>
#include <map>
#include <optional>

namespace kv {

class Clock;
struct Lag;
struct ItemCooldown;
struct MagicSkillUse;
struct ShortcutSlot;
struct SkillCooldowns;

// How long the player's skills and items still have to rest.
class Cooldowns {
public:
    Cooldowns(const Clock& clock, const Lag& lag) : clock_(clock), lag_(lag) {}

    struct Left {
        float seconds, share;      // share of the whole time
        bool may_be_over = false;  // by what the server has told, which cuts fractions
    };
    std::optional<Left> of_skill(std::int32_t skill) const;
    // An item rests with its kind and with its group: the longest time counts.
    std::optional<Left> of_item(std::int32_t obj, std::int32_t id) const;

    void take_skills(const SkillCooldowns& news);
    void take_cast(const MagicSkillUse& cast);  // by the player
    void take_item(const ItemCooldown& news);
    void take_shortcut(const ShortcutSlot& news);  // to an item

    // A skill that was cast rests for so long that only the server's list is to be believed.
    bool needs_list = false;

    bool drop_ended();  // whether any had

private:
    struct Time {
        std::int64_t end_ms = 0, total_ms = 0;
        std::int64_t cast_ms = 0;   // when a cast came that began it; 0: something else has told it
        std::int64_t extra_ms = 0;  // at the end, beyond what the server has told
    };
    using Times = std::map<std::int32_t, Time>;

    Time time(std::int64_t left_ms, std::int64_t total_ms) const;
    std::optional<Left> left(const Time& time) const;

    std::int64_t arrival_ms() const;  // of what the server tells now

    const Clock& clock_;
    const Lag& lag_;
    Times skills_, objects_, kinds_, groups_;
    std::map<std::int32_t, std::int32_t> group_of_;  // by object
};

}  // namespace kv
