/*
 * Works out how the player's character would look in offered items, without changing what he
 * wears. An item's body value, or failing that its slot in the game data, leads through WEARS to
 * the paperdoll places that it fills and clears. can_try_on() and player_dressed_in() apply the
 * same two tests: an item counts only if the model can wear it and WEARS has a row for it.
 */
#include "world/tried_on.h"

#include <algorithm>

#include "core/game_data.h"
#include "engine/base/tree.h"
#include "figures/appearance.h"
#include "net/actor_info.h"
#include "world/actor.h"
#include "world/own_character.h"

namespace kv {
namespace {

// Places of `UserInfo::paperdoll` that an item takes, and the one that it covers.
struct Wear {
    // Compared as a whole, not bit by bit: 0x80000 has a row of its own that fills both 15 and 16.
    std::uint32_t body;
    int place, second = -1, covered = -1;
};
constexpr Wear WEARS[]{{0x1, 0},
                       {0x40, 6},
                       {0x80, 7, -1, 14},
                       {0x100, 8, -1, 14},
                       {0x200, 9},
                       {0x400, 10},
                       {0x800, 11},
                       {0x1000, 12},
                       {0x2000, 13},
                       {0x4000, 7, 14, 8},
                       {0x8000, 10, -1, 11},
                       {0x10000, 15},
                       {0x20000, 10, -1, 11},
                       {0x40000, 16},
                       {0x80000, 15, 16}};

// What the tables say of things for the hair.
constexpr std::pair<int, std::uint32_t> HAIR_SLOTS[]{{18, 0x10000}, {17, 0x40000}, {19, 0x80000}};

const Wear* wear_of(const Node& from, const OfferedItem& item) {
    const Wear* found = std::ranges::find(WEARS, worn_at(from, item), &Wear::body);
    return found == std::end(WEARS) ? nullptr : found;
}

std::string model(const Node& from) {
    const UserInfo& me = from.service<OwnCharacter>().info;
    return from.service<Appearance>().player_model(me.race, me.sex, me.base_class);
}

}  // namespace

std::uint32_t worn_at(const Node& from, const OfferedItem& item) {
    if (item.body != 0) return item.body;
    // Asked only when the item brings no body value. Slot 17 becomes 0x40000, which WEARS puts at
    // place 16; a slot outside HAIR_SLOTS gives 0, which has no row.
    const int slot = from.service<GameData>().item(item.id).slot;
    for (const auto& [hair_slot, hair] : HAIR_SLOTS)
        if (slot == hair_slot) return hair;
    return 0;
}

bool can_try_on(const Node& from, Offer items) {
    const auto& look = from.service<Appearance>();
    return std::ranges::any_of(items, [&, body = model(from)](const OfferedItem& item) {
        return look.can_wear(body, item.id) && wear_of(from, item);
    });
}

PlayerLook player_dressed_in(const Node& from, Offer items) {
    const auto& look = from.service<Appearance>();
    const UserInfo& me = from.service<OwnCharacter>().info;
    auto worn = me.paperdoll;
    const std::string body = model(from);
    for (const OfferedItem& item : items) {
        const Wear* wear = look.can_wear(body, item.id) ? wear_of(from, item) : nullptr;
        if (!wear) continue;
        // Later items win: one with 0x4000 fills 7 and 14 and clears 8, and one with 0x80 after it
        // takes 7 and clears 14.
        worn[wear->place] = item.id;
        if (wear->second >= 0) worn[wear->second] = item.id;
        if (wear->covered >= 0) worn[wear->covered] = 0;
    }
    return {.model = body,
            .items = paperdoll_slots(worn),
            .hair_style = me.hair_style,
            .hair_color = me.hair_color,
            .face = me.face};
}

// A negative kind becomes 0, while the mount type is passed on as it is.
Ride ride_of(const UserInfo& own) { return {std::max(npc_kind(own.mount_id), 0), own.mount_type}; }

}  // namespace kv
