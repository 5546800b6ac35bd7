#pragma once

#include "skills/auto_buffs.h"
#include "skills/auto_potions.h"
#include "skills/auto_shots.h"

namespace kv {

struct Die;
struct Revived;
struct Shortcut;

// What the player leaves to the program: to drink in time, to load shots and to renew buffs.
class AutoUse : public Node {
public:
    explicit AutoUse(const Shortcuts& shortcuts);

    bool any_on() const { return potions_.any_on() || shots_.any_on() || buffs_.any_on(); }
    Signal<> changed;
    Signal<const Phrase&> told;  // to the player

    // --- by kind of supply ---

    std::int32_t item(const Supply& supply) const;  // that stands for it, owned or not
    bool is_on(const Supply& supply) const;
    void toggle(const Supply& supply);
    void choose(const Supply& supply, std::int32_t item);  // 0: the best one

    // --- by shortcut: of an item that is such a supply, or of a buff ---

    bool can_use(const Shortcut& shortcut) const;
    bool is_on(const Shortcut& shortcut) const;
    void toggle(const Shortcut& shortcut);

    void ready() override;

private:
    void take_death(const Die& death);
    void take_revival(const Revived& revival);
    void go_on();
    bool is_dead() const;
    bool is_engaged() const;  // in what forbids to use anything
    void set_potions(const Supply& supply, bool on);
    void toggle_buff(std::int32_t skill);

    SupplyChoice& choice_;
    AutoPotions& potions_;
    AutoShots& shots_;
    AutoBuffs& buffs_;
    bool died_ = false;
};

}  // namespace kv
