/*
 * Keeps the player's shortcuts, together with what is needed to show them: cooldowns, macros,
 * looks and skills switched on. Changes by the player take effect here at once and go to the
 * server through the sender; its answers come back through the `take_` methods. Since an answer
 * may arrive after the slot has changed again, each `put` is remembered until it is confirmed.
 * Nearly all news ends in `changed`, on which listeners can draw anew.
 */
#include "skills/shortcuts.h"

#include <algorithm>
#include <span>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "faces/item.h"
#include "kit/bag.h"
#include "kit/items.h"
#include "net/effect_messages.h"
#include "net/lag.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "skills/macro_icon.h"
#include "skills/shortcut_messages.h"

namespace kv {

// `sender_` is built from `clock_` and `net_`, so the class must declare these two before it.
Shortcuts::Shortcuts(const Node& from)
    : cooldowns(from.tree().clock(), from.service<Lag>()),
      macros(make<MacroList>(from.service<Net>())),
      clock_(from.tree().clock()),
      net_(from.service<Net>()),
      looks_(from.service<GameData>(), from.service<I18n>()),
      sender_(clock_, net_) {}

void Shortcuts::ready() {
    net_.on(*this, &Shortcuts::take_list);
    net_.on(*this, &Shortcuts::take_registered);
    net_.on(*this, &Shortcuts::take_effects);
    net_.on(*this, &Shortcuts::take_cast);
    net_.on(*this, &Shortcuts::take_skill_cooldowns);
    net_.on(*this, &Shortcuts::take_item_cooldown);
    macros.changed.connect(*this, [this] { changed.emit(); });
    macros.removed.connect(*this, &Shortcuts::forget_macro);
    service<Bag>().changed.connect(*this, [this] {
        refill();
        changed.emit();
    });
    set_updating(true);
}

void Shortcuts::update(double /*dt*/) {
    sender_.go_on();
    ask_for_cooldowns();
    // A cooldown runs out without any news, so this is where listeners learn of it.
    if (cooldowns.drop_ended()) changed.emit();
}

// --- slots ---

const Shortcut* Shortcuts::at(int slot) const {
    const bool exists = slot >= 0 && slot < SLOTS && slots_[slot];
    return exists ? &*slots_[slot] : nullptr;
}

int Shortcuts::find(std::int32_t type, std::int32_t id) const {
    const auto found = std::ranges::find_if(
        slots_, [&](const auto& slot) { return slot && slot->type == type && slot->id == id; });
    return found == slots_.end() ? -1 : static_cast<int>(found - slots_.begin());
}

// Searches from the last slot backwards, first off the pages shown. If only these have room, it
// gives their highest free slot; -1 means that all are taken.
int Shortcuts::free_slot(const std::array<int, 2>& shown) const {
    int last = -1;
    for (int slot = SLOTS - 1; slot >= 0; --slot) {
        if (slots_[slot]) continue;
        if (std::ranges::find(shown, slot / CELLS) == shown.end()) return slot;
        last = std::max(last, slot);
    }
    return last;
}

bool Shortcuts::has_page(int page) const {
    return std::ranges::any_of(std::span(slots_).subspan(page * CELLS, CELLS),
                               [](const auto& slot) { return slot.has_value(); });
}

// Older puts to the slot are outdated before the new one is noted, or it would be marked along
// with them.
void Shortcuts::put(int slot, Shortcut shortcut) {
    outdate(slot);
    unconfirmed_.push_back({slot, clock_.ms()});
    sender_.send(write(ShortcutRegister{shortcut.type, slot, shortcut.id}));
    slots_[slot] = shortcut;
    changed.emit();
}

// Outdating matters here too: a late answer to an earlier put would bring the shortcut back.
void Shortcuts::remove(int slot) {
    outdate(slot);
    sender_.send(write(ShortcutDelete{slot}));
    slots_[slot].reset();
    changed.emit();
}

void Shortcuts::outdate(int slot) {
    for (Unconfirmed& put : unconfirmed_) put.outdated |= put.slot == slot;
}

bool Shortcuts::move(int from, int to) {
    // Copied first, since the next line overwrites it. `from` must hold a shortcut; the result
    // tells whether the two changed places.
    const std::optional<Shortcut> other = slots_[to];
    put(to, *slots_[from]);
    if (other)
        put(from, *other);
    else
        remove(from);
    return other.has_value();
}

void Shortcuts::forget_macro(std::int32_t id) {
    for (int slot = 0; slot < SLOTS; ++slot)
        if (slots_[slot] && slots_[slot]->type == Shortcut::MACRO && slots_[slot]->id == id)
            remove(slot);
}

// What was used up comes back with the next of its kind, which is another object. What does not
// stack, like a sword or an animal, was only put away: the next one is not the same.
void Shortcuts::refill() {
    // A count above 1 proves that a kind stacks. A second single object of the same kind suggests
    // that it does not, but never overrules such proof.
    std::set<std::int32_t> seen;
    for (const auto& [obj, item] : inventory(*this))
        if (item.count > 1)
            stacks_[item.id] = true;
        else if (item.body || !seen.insert(item.id).second)
            stacks_.try_emplace(item.id, false);
    for (int slot = 0; slot < SLOTS; ++slot) {
        if (!slots_[slot] || slots_[slot]->type != Shortcut::ITEM) continue;
        std::int32_t& kind = kinds_[slots_[slot]->id];
        const std::int32_t owned = kind_of(slots_[slot]->id);
        // The kind is noted while the object is there, because it can't be looked up once the
        // object is gone.
        if (owned) kind = owned;
        const auto stacks = stacks_.find(kind);
        // Kinds not yet known either way are refilled as well.
        if (owned || (stacks != stacks_.end() && !stacks->second)) continue;
        for (const auto& [obj, item] : inventory(*this))
            if (item.id == kind) {
                put(slot, {Shortcut::ITEM, obj});
                refilled.emit(slot);
                break;
            }
    }
}

// --- what the server tells ---

void Shortcuts::take_list(const ShortcutList& list) {
    slots_ = {};
    // The list replaces everything, so no earlier put has to be matched any more.
    unconfirmed_.clear();
    for (const ShortcutSlot& slot : list.slots) {
        take_slot(slot);
        // The server has not heard of this deletion yet and still lists the slot; the player has
        // already emptied it.
        if (sender_.has_yet_to(write(ShortcutDelete{slot.slot}))) slots_[slot.slot].reset();
    }
    log::print("ShortCutInit: {} ярлыков", list.slots.size());
    told.emit();
    changed.emit();
}

void Shortcuts::take_registered(const ShortcutRegistered& news) {
    constexpr int PATIENCE_MS = 10'000;
    if (!news.slot) return;
    // An answer that never came must not swallow a later one for the same slot.
    std::erase_if(unconfirmed_, [now = clock_.ms()](const Unconfirmed& put) {
        return now - put.since_ms > PATIENCE_MS;
    });
    // Finds the oldest put to the slot. With A and then B put into slot 3, the first answer meets
    // A, which is outdated, and is dropped; the second meets B and is taken.
    const auto put = std::ranges::find(unconfirmed_, news.slot->slot, &Unconfirmed::slot);
    if (put != unconfirmed_.end()) {
        const bool outdated = put->outdated;
        unconfirmed_.erase(put);
        if (outdated) return;
    }
    take_slot(*news.slot);
    told.emit();
    changed.emit();
}

void Shortcuts::take_slot(const ShortcutSlot& news) {
    // Done before the slot is checked, so the cooldown counts even if the slot lies outside the
    // bar.
    if (news.shortcut.type == Shortcut::ITEM) cooldowns.take_shortcut(news);
    if (news.slot < 0 || news.slot >= SLOTS) return;
    slots_[news.slot] = news.shortcut;
}

void Shortcuts::take_effects(const AbnormalStatusUpdate& news) {
    constexpr std::int32_t ENDLESS = -1;
    // The news is taken as the full list of effects; a skill no longer in it is off.
    toggles_.clear();
    for (const EffectInfo& effect : news.effects)
        if (effect.seconds == ENDLESS) toggles_.insert(effect.skill);
    changed.emit();
}

void Shortcuts::take_cast(const MagicSkillUse& cast) {
    // Casts of others arrive here too and must not start the player's cooldowns.
    if (cast.caster != net_.player_obj_id()) return;
    cooldowns.take_cast(cast);
    changed.emit();
}

void Shortcuts::take_skill_cooldowns(const SkillCooldowns& news) {
    cooldowns.take_skills(news);
    changed.emit();
}

void Shortcuts::take_item_cooldown(const ItemCooldown& news) {
    cooldowns.take_item(news);
    changed.emit();
}

// --- how things stand ---

std::int32_t Shortcuts::kind_of(std::int32_t item) const {
    const ItemRecord* record = inventory(*this).find(item);
    return record ? record->id : 0;
}

ShortcutLook Shortcuts::look_of_macro(std::int32_t id) const {
    const Macro* macro = macros.find(id);
    return {macro ? macro->name : service<I18n>().t("Макрос"),
            macro_picture(*this, macro ? macro->icon : 0)};
}

ShortcutLook Shortcuts::look(const Shortcut& shortcut) {
    if (shortcut.type == Shortcut::MACRO) return look_of_macro(shortcut.id);
    if (shortcut.type != Shortcut::ITEM) return looks_.of(shortcut, 0);
    std::int32_t& kind = kinds_[shortcut.id];
    const std::int32_t owned = kind_of(shortcut.id);
    if (owned) kind = owned;
    ShortcutLook look = looks_.of(shortcut, kind);
    // Set on the copy, because owning the thing can change while the kept look stays the same.
    look.used_up = !owned;
    return look;
}

std::optional<Cooldowns::Left> Shortcuts::cooldown(const Shortcut& shortcut) const {
    if (shortcut.type == Shortcut::SKILL) return cooldowns.of_skill(shortcut.id);
    if (shortcut.type != Shortcut::ITEM) return {};
    return cooldowns.of_item(shortcut.id, kind_of(shortcut.id));
}

void Shortcuts::ask_for_cooldowns() {
    constexpr int PAUSE_MS = 1000;
    // While no question can be sent, `needs_list` stays set, so it is put as soon as that is
    // possible, with at least a second between two.
    if (!cooldowns.needs_list || clock_.ms() < next_question_ms_ || !net_.game()) return;
    cooldowns.needs_list = false;
    next_question_ms_ = clock_.ms() + PAUSE_MS;
    net_.send(PingRequest{});
}

}  // namespace kv
