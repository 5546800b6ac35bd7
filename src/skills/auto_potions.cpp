/*
 * Drinks potions for the kinds that are switched on, one at a time for each kind. On every go_on a
 * habit first settles its last drink by comparing the bag with what it was before, and may drink
 * again only when that is done, its pause is over and the gauge is below the percent in the
 * settings.
 */
#include "skills/auto_potions.h"

#include <algorithm>

#include "engine/base/tree.h"
#include "kit/bag.h"
#include "kit/items.h"
#include "kit/settings_ui.h"
#include "net/input_modifiers.h"
#include "net/net.h"
#include "skills/cooldowns.h"
#include "world/own_character.h"

namespace kv {
namespace {

constexpr auto CHOSEN = "au_potions";  // setting of a character

}  // namespace

void AutoPotions::ready() {
    owner_ = service<Net>().me.name;
    const Value& chosen = service<SettingsUi>().char_value(owner_, CHOSEN);
    // Potions that are off get an entry, too, because set_on writes the whole setting from this
    // map.
    for (const Supply& supply : SUPPLIES)
        if (supply.is_potion()) habits_[&supply].on = chosen[supply.id].as_bool();
}

bool AutoPotions::is_on(const Supply& supply) const {
    const auto habit = habits_.find(&supply);
    return habit != habits_.end() && habit->second.on;
}

bool AutoPotions::any_on() const {
    return std::ranges::any_of(habits_, [](const auto& entry) { return entry.second.on; });
}

void AutoPotions::set_on(const Supply& supply, bool on) {
    Habit& changed = habits_[&supply];
    // The unanswered drink is kept, so switching off and on does not drink a second one meanwhile.
    // Failures and the wait start anew.
    changed = {.on = on, .last = changed.last};
    Value::Map all;
    for (const auto& [other, habit] : habits_) all.set(other->id, habit.on);
    service<SettingsUi>().set_char_value(owner_, CHOSEN, std::move(all));
}

int AutoPotions::limit(const Supply& supply) const {
    return static_cast<int>(service<SettingsUi>().value(limit_key(supply)).as_int());
}

int AutoPotions::failures(const Supply& supply) const {
    const auto habit = habits_.find(&supply);
    return habit == habits_.end() ? 0 : habit->second.failures;
}

// --- drinking ---

void AutoPotions::go_on() {
    for (auto& [supply, habit] : habits_) {
        settle(habit);
        const bool ready = habit.on && !habit.last && tree().clock().ms() >= habit.next_ms;
        if (ready && is_needed(*supply)) drink(*supply, habit);
    }
}

// A server that leaves the bag as it was is asked again later and later. A stack that others have
// joined says nothing of that.
void AutoPotions::settle(Habit& habit) const {
    constexpr int ANSWER_MS = 1500, SECOND = 1000, LONGEST_MS = 15 * SECOND, MOST_DOUBLED = 4;
    if (!habit.last) return;
    const std::int64_t now = tree().clock().ms();
    const ItemRecord* item = inventory(*this).find(habit.last->obj);
    if (!item || item->count != habit.last->count) {
        habit.failures = 0;
        habit.last.reset();
    } else if (tree().clock().awake_ms() - habit.last->since_ms > ANSWER_MS) {
        ++habit.failures;
        // The waits are 2, 4 and 8 seconds, then 15 instead of 16. Limiting the shift keeps the
        // number in range however many failures there are.
        habit.next_ms =
            now + std::min(LONGEST_MS, SECOND << std::min(habit.failures, MOST_DOUBLED));
        habit.last.reset();
    }
}

bool AutoPotions::is_needed(const Supply& supply) const {
    const UserInfo& me = service<OwnCharacter>().info;
    const std::int64_t now = me.*supply.gauge.now, full = me.*supply.gauge.full;
    // With a limit of 70 and a full gauge of 1000, 699 is too little and 700 is not. A gauge whose
    // full value is 0 asks for nothing.
    return full > 0 && now * 100 < full * limit(supply);
}

void AutoPotions::drink(const Supply& supply, Habit& habit) {
    const std::int32_t kind = choice_.item(supply);
    if (!kind) return;
    for (const auto& [obj, item] : inventory(*this)) {
        if (item.id != kind || item.count <= 0) continue;
        // A running cooldown ends the search instead of trying another stack of the kind.
        if (const auto rest = cooldowns_.of_item(obj, kind); rest && !rest->may_be_over) return;
        const std::int64_t now = tree().clock().ms();
        // Noted before the use, since settle needs the count from before the potion went.
        habit.last = {obj, item.count, tree().clock().awake_ms()};
        habit.next_ms = now + supply.pause_ms;
        drunk.emit(supply, item);
        auto& modifiers = service<InputModifiers>();
        // The flag is shared, so it is up for this one call only; left up, it would cover the
        // player's own acts, too.
        modifiers.acts_by_itself = true;
        service<Bag>().use(obj);
        modifiers.acts_by_itself = false;
        return;
    }
}

}  // namespace kv
