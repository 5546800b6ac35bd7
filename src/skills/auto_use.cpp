/*
 * Drives potions, shots and buffs from one timer, ten times a second, and lets them be switched by
 * supply or by shortcut. Their messages and changes are passed on through this object's own
 * signals. Death and being engaged hold back potions and buffs, while the waits for answers about
 * shots go on. Potions and buffs are switched here at once, but a shot is on only when the server
 * has said so.
 */
#include "skills/auto_use.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/hang_watch.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "faces/fishing.h"
#include "kit/bag.h"
#include "kit/items.h"
#include "kit/module.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "skills/shortcuts.h"
#include "world/own_character.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

// Kind of the item that the shortcut is for; 0: none that the player has.
std::int32_t item_of(const Node& from, const Shortcut& shortcut) {
    const ItemRecord* item =
        shortcut.type == Shortcut::ITEM ? inventory(from).find(shortcut.id) : nullptr;
    return item ? item->id : 0;
}

}  // namespace

// potions_ keeps a reference to choice_, so choice_ has to be declared before it: members are
// initialised in the order of declaration, whatever this list says. The shortcuts are referred to
// as well and must outlive this object.
AutoUse::AutoUse(const Shortcuts& shortcuts)
    : choice_(make<SupplyChoice>()),
      potions_(make<AutoPotions>(choice_, shortcuts.cooldowns)),
      shots_(make<AutoShots>()),
      buffs_(make<AutoBuffs>(shortcuts)) {}

void AutoUse::ready() {
    constexpr double STEP = 0.1;
    const auto tell = [this](const Phrase& text) { told.emit(text); };
    const auto change = [this] { changed.emit(); };
    shots_.told.connect(*this, tell);
    buffs_.told.connect(*this, tell);
    shots_.changed.connect(*this, change);
    buffs_.changed.connect(*this, change);

    auto& net = service<Net>();
    net.on(*this, &AutoUse::take_death);
    net.on(*this, &AutoUse::take_revival);
    every(STEP, [this] { go_on(); });
    // Which item stands for a supply depends on what is owned, so a change of the bag is a change
    // here, too.
    service<Bag>().changed.connect(*this, change);
}

void AutoUse::take_death(const Die& death) {
    if (death.obj_id != service<Net>().player_obj_id()) return;
    died_ = true;
    // go_on does not reach the buffs while the player is dead. Deadlines left standing would run
    // out meanwhile and count as misses after the revival.
    buffs_.forget_casts();
}

void AutoUse::take_revival(const Revived& revival) {
    if (revival.obj_id == service<Net>().player_obj_id()) died_ = false;
}

void AutoUse::go_on() {
    service<HangWatch>().at(HangWatch::PHASE_AUTOUSE);
    if (!service<Net>().in_world()) return;
    shots_.go_on();
    if (is_dead()) return;
    // Repeated on every step while engaged, so that no cast under way is judged afterwards.
    if (is_engaged()) return buffs_.forget_casts();
    potions_.go_on();
    buffs_.go_on();
}

bool AutoUse::is_dead() const {
    const UserInfo& me = service<OwnCharacter>().info;
    // Either the server's message or empty health is enough. A max_hp of 0 is not taken for death,
    // whatever hp says.
    return died_ || (me.max_hp > 0 && me.hp <= 0);
}

bool AutoUse::is_engaged() const {
    const auto* fishing = module<FishingFace>(*this);
    const auto* world = tree().find_service<World>();
    return service<OwnCharacter>().info.private_store || (fishing && fishing->is_fishing()) ||
           (world && world->walker.looks_on());
}

// --- supplies ---

bool AutoUse::is_on(const Supply& supply) const {
    return potions_.is_on(supply) ||
           std::ranges::any_of(supply.items, [this](auto item) { return shots_.is_on(item); });
}

std::int32_t AutoUse::item(const Supply& supply) const {
    // What is really on comes first, then what would be used, then what is wanted but not owned.
    // The top of the table comes last, so there is something to show even with an empty bag.
    for (const std::int32_t item : supply.items)
        if (shots_.is_on(item)) return item;
    for (const std::int32_t item : {choice_.item(supply), choice_.wanted(supply)})
        if (item > 0) return item;
    return supply.items[0];
}

void AutoUse::toggle(const Supply& supply) {
    if (supply.is_potion()) return set_potions(supply, !is_on(supply));
    if (is_on(supply)) {
        // Several shots of one supply can be on together, so each of them is asked off.
        for (const std::int32_t item : supply.items)
            if (shots_.is_on(item)) shots_.ask(item, false);
    } else if (const std::int32_t item = choice_.item(supply)) {
        shots_.ask(item, true);
    } else {
        told.emit(Phrase("Нет «%s» в инвентаре", service<I18n>().t(supply.name)));
    }
}

void AutoUse::set_potions(const Supply& supply, bool on) {
    potions_.set_on(supply, on);
    changed.emit();
    const std::string name = service<I18n>().t(supply.name);
    if (!on)
        told.emit(Phrase("Авто %s: выкл", name));
    else if (choice_.item(supply))
        told.emit(Phrase("Авто %s: вкл, ниже %d%%", name, potions_.limit(supply)));
    else
        told.emit(Phrase("Авто %s: нет банок в инвентаре", name));
}

void AutoUse::choose(const Supply& supply, std::int32_t item) {
    // Has to be read before want changes the choice, or there would be nothing to compare with.
    const std::int32_t before = this->item(supply);
    choice_.want(supply, item);
    const std::int32_t now = choice_.item(supply);
    // With 1465 on and an owned 1466 chosen, 1465 is asked off and then 1466 on. If the choice
    // leads to the same item, nothing is sent.
    if (!supply.is_potion() && is_on(supply) && now != before) {
        shots_.ask(before, false);
        if (now) shots_.ask(now, true);
    }
    const auto& i18n = service<I18n>();
    const std::string chosen = item ? item_name(*this, item) : i18n.t("лучший доступный");
    told.emit(as_is(i18n.t(supply.name) + ": " + chosen));
    changed.emit();
}

// --- shortcuts ---

bool AutoUse::can_use(const Shortcut& shortcut) const {
    // item_of gives 0 for skills and for items not owned, and no supply lists 0.
    return supply_of(item_of(*this, shortcut)) ||
           (shortcut.type == Shortcut::SKILL && buffs_.can_repeat(shortcut.id));
}

bool AutoUse::is_on(const Shortcut& shortcut) const {
    if (shortcut.type == Shortcut::SKILL) return buffs_.repeats(shortcut.id);
    const std::int32_t item = item_of(*this, shortcut);
    const Supply* supply = supply_of(item);
    if (!supply) return false;
    // A potion shortcut is on only if its very item would be drunk; others of the same kind show
    // as off.
    return supply->is_potion() ? potions_.is_on(*supply) && choice_.item(*supply) == item
                               : shots_.is_on(item);
}

void AutoUse::toggle(const Shortcut& shortcut) {
    if (!can_use(shortcut)) return;
    if (shortcut.type == Shortcut::SKILL) return toggle_buff(shortcut.id);
    const std::int32_t item = item_of(*this, shortcut);
    // can_use has found a supply for this item, and skills have left above, so the pointer is not
    // null.
    const Supply& supply = *supply_of(item);
    const bool on = !is_on(shortcut);
    if (supply.is_potion()) {
        // If 1539 is being drunk and the shortcut of 1540 is toggled, on is true: 1540 becomes the
        // wanted one and the kind stays on.
        if (on) choice_.want(supply, item);
        return set_potions(supply, on);
    }
    // The message below comes before the server's answer. If a request to switch on gets none,
    // AutoShots tells the player later.
    shots_.ask(item, on);
    told.emit(Phrase(on ? "Автоиспользование %s: вкл" : "Автоиспользование %s: выкл",
                     item_name(*this, item)));
}

void AutoUse::toggle_buff(std::int32_t skill) {
    const bool on = !buffs_.repeats(skill);
    buffs_.set_on(skill, on);
    told.emit(Phrase(on ? "Автоповтор «%s»: вкл" : "Автоповтор «%s»: выкл",
                     service<GameData>().skill_name(skill)));
}

}  // namespace kv
