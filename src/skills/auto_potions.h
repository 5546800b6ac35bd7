#pragma once

#include <map>
#include <optional>

#include "skills/auto_supplies.h"

namespace kv {

class Cooldowns;
struct ItemRecord;

// Drinks a potion whenever the player has too little of what it gives. One at a time: the next one
// waits until the bag shows that the last is gone.
class AutoPotions : public Node {
public:
    AutoPotions(const SupplyChoice& choice, const Cooldowns& cooldowns)
        : choice_(choice), cooldowns_(cooldowns) {}

    bool is_on(const Supply& supply) const;
    bool any_on() const;
    void set_on(const Supply& supply, bool on);

    // Percent below which one is drunk: a setting.
    static std::string limit_key(const Supply& supply) { return std::string("au_") + supply.id; }
    int limit(const Supply& supply) const;
    int failures(const Supply& supply) const;  // since one has worked
    Signal<const Supply&, const ItemRecord&> drunk;

    void go_on();
    void ready() override;

private:
    struct Drink {
        std::int32_t obj, count;  // as it was before
        std::int64_t since_ms;
    };
    struct Habit {
        bool on = false;
        std::optional<Drink> last;
        int failures = 0;
        std::int64_t next_ms = 0;
    };
    void settle(Habit& habit) const;
    bool is_needed(const Supply& supply) const;
    void drink(const Supply& supply, Habit& habit);

    const SupplyChoice& choice_;
    const Cooldowns& cooldowns_;
    std::string owner_;  // of the settings
    std::map<const Supply*, Habit> habits_;
};

}  // namespace kv
