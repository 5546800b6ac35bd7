/*
 * Holds the table of what may be used up and picks the item for each of its entries. The pick goes
 * from the player's wish, if he owns it, to the owned items in table order, and for weapon shots
 * to those of the weapon's grade. Entries are known by their address, so callers must pass a
 * Supply from SUPPLIES itself and not a copy.
 */
#include "skills/auto_supplies.h"

#include <algorithm>

#include "core/game_data.h"
#include "kit/items.h"
#include "kit/settings_ui.h"
#include "kit/ui_style.h"
#include "net/actor_info.h"
#include "net/net.h"

namespace kv {
namespace {

constexpr auto CHOSEN = "au_pick";  // setting of a character

}  // namespace

// The order of items decides which is taken first, and AutoButton takes its icon from the entry at
// index 3. The ids are keys in the saved settings, so a changed id loses what was saved under it.
// An entry with a pause_ms is treated as a potion and needs a gauge.
const std::array<Supply, 7> SUPPLIES{{
    {.id = "cp",
     .title = "Банки CP",
     .name = "CP",
     .colour = UiStyle::CP,
     .items = {5592, 5591},
     .gauge = {&UserInfo::cp, &UserInfo::max_cp},
     .pause_ms = 550},
    {.id = "hp",
     .title = "Банки HP",
     .name = "HP",
     .colour = UiStyle::HP.lightened(0.3f),
     .items = {1539, 1540, 1061, 727, 725, 1060, 1073, 65},
     .gauge = {&UserInfo::hp, &UserInfo::max_hp},
     .pause_ms = 1000},
    {.id = "mp",
     .title = "Банки MP",
     .name = "MP",
     .colour = UiStyle::MP.lightened(0.35f),
     .items = {728, 726},
     .gauge = {&UserInfo::mp, &UserInfo::max_mp},
     .pause_ms = 1000},
    {.id = "ss",
     .title = "Заряды оружия",
     .name = "SS",
     .colour = GOLD,
     .items = {1467, 1466, 1465, 1464, 1463, 1835},
     .is_for_weapon = true},
    {.id = "sps",
     .title = "Заряды магии",
     .name = "SpS",
     .colour = GOLD,
     .items = {3952, 3951, 3950, 3949, 3948, 3947, 2514, 2513, 2512, 2511, 2510, 2509},
     .is_for_weapon = true},
    {.id = "pss",
     .title = "Заряды оружия питомца",
     .name = "Пит SS",
     .colour = GOLD,
     .items = {6645}},
    {.id = "psps",
     .title = "Заряды магии питомца",
     .name = "Пит SpS",
     .colour = GOLD,
     .items = {6647, 6646}},
}};

const Supply* supply_of(std::int32_t item) {
    for (const Supply& supply : SUPPLIES)
        if (std::ranges::find(supply.items, item) != supply.items.end()) return &supply;
    return nullptr;
}

void SupplyChoice::ready() {
    owner_ = service<Net>().me.name;
    const Value& chosen = service<SettingsUi>().char_value(owner_, CHOSEN);
    for (const Supply& supply : SUPPLIES)
        wanted_[&supply] = static_cast<std::int32_t>(chosen[supply.id].as_int());
}

// at throws for a key that is not there, so this must not be called before ready has filled the
// map.
std::int32_t SupplyChoice::wanted(const Supply& supply) const { return wanted_.at(&supply); }

void SupplyChoice::want(const Supply& supply, std::int32_t item) {
    wanted_[&supply] = item;
    Value::Map all;
    for (const auto& [other, chosen] : wanted_) all.set(other->id, chosen);
    service<SettingsUi>().set_char_value(owner_, CHOSEN, std::move(all));
}

std::int32_t SupplyChoice::item(const Supply& supply) const {
    const Items& bag = inventory(*this);
    const auto owned = [&](std::int32_t item) { return count_owned(bag, item) > 0; };
    // A wanted item that has run out is passed over, not forgotten: it is taken again once he owns
    // some.
    if (owned(wanted(supply))) return wanted(supply);
    std::vector<std::int32_t> items;
    // Copying keeps the order of the table, so items[0] is the best one owned.
    std::ranges::copy_if(supply.items, std::back_inserter(items), owned);
    if (items.empty()) return 0;
    if (!supply.is_for_weapon) return items[0];
    const auto fitting = std::ranges::find(items, weapon_grade(), [this](std::int32_t item) {
        return service<GameData>().item(item).grade;
    });
    // Without a match in grade the best owned one is still given, so 0 keeps its one meaning of
    // none owned.
    return fitting == items.end() ? items[0] : *fitting;
}

std::string SupplyChoice::weapon_grade() const {
    constexpr std::uint32_t RIGHT_HAND = 0x80, BOTH_HANDS = 0x4000;
    // body is a set of bits, and either of the two is enough. The first worn item that has one
    // decides.
    for (const auto& [obj, item] : inventory(*this))
        if (item.equipped && (item.body & (RIGHT_HAND | BOTH_HANDS)))
            return service<GameData>().item(item.id).grade;
    return {};
}

}  // namespace kv
