#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/base/node.h"
#include "engine/ui/phrase.h"

namespace kv {

class Shortcuts;
struct AttackHits;
struct MagicSkillUse;
struct SkillCastCancelled;

extern const std::span<const std::int16_t> REPEATABLE_BUFFS;  // skills, by their numbers

// Casts the buffs that the player has chosen anew when they have run out.
class AutoBuffs : public Node {
public:
    explicit AutoBuffs(const Shortcuts& shortcuts) : shortcuts_(shortcuts) {}

    bool can_repeat(std::int32_t skill) const;
    bool repeats(std::int32_t skill) const;
    bool any_on() const { return !buffs_.empty(); }
    void set_on(std::int32_t skill, bool on);

    Signal<> changed;
    Signal<const Phrase&> told;  // to the player
    Signal<std::int32_t> cast;   // a skill

    void go_on();
    void forget_casts();  // nothing comes of those under way, which is no fault of theirs
    void ready() override;

private:
    struct Buff {
        std::int32_t skill;
        std::int64_t next_ms = 0;              // of a cast
        std::optional<std::int64_t> asked_ms;  // until the server casts it
        int misses = 0;                        // times that it has not, or was broken off
        std::optional<std::int64_t> hit_ms;    // then it began to work
        std::optional<std::int64_t> held_ms;   // since then a fight has come first
    };
    bool is_busy() const;                          // what the player does comes first
    const char* reason_to_stop(Buff& buff) const;  // said to the player; null: there is none
    bool is_due(Buff& buff) const;
    bool works(std::int32_t skill) const;
    bool is_for_another(std::int32_t skill) const;  // it would go to whom the player has chosen
    void take_cast(const MagicSkillUse& cast);
    void take_cancel(const SkillCastCancelled& cancel);
    void take_attack(const AttackHits& attack);
    void save();

    const Shortcuts& shortcuts_;
    std::string owner_;  // of the settings
    std::vector<Buff> buffs_;
    std::int64_t cast_end_ms_ = 0;  // of whatever the player casts
    std::optional<std::int64_t> attacked_ms_;
};

}  // namespace kv
