/*
 * Lets a player keep shots loaded that are used up by themselves and double the force of a blow or
 * spell. Requests and the use of an item both end in load(), which changes the set in Loaded and
 * tells the client. spend() is called on blows, picks a loaded kind that suits and consumes it.
 * The set is the player's, and his pets draw on it too.
 */
#include <algorithm>
#include <set>

#include "kit/bag_messages.h"
#include "realm/bag.h"
#include "realm/world.h"
#include "skills/auto_messages.h"

namespace kv::realm {
namespace {

// Whose blows or spells they make stronger.
struct Charge {
    std::int32_t first, last;  // kinds of items
    bool of_pets, of_spells;
};
constexpr Charge CHARGES[]{{1463, 1467, false, false}, {1835, 1835, false, false},
                           {2509, 2514, false, true},  {3947, 3952, false, true},
                           {6645, 6645, true, false},  {6646, 6647, true, true}};

const Charge* charge_of(std::int32_t item) {
    const auto* charge = std::ranges::find_if(
        CHARGES, [item](const Charge& it) { return it.first <= item && item <= it.last; });
    return charge == std::end(CHARGES) ? nullptr : charge;
}

struct Loaded {
    // Holds only kinds that charge_of() knows, which is why spend() may use its result without a
    // test.
    std::set<std::int32_t> shots;
};

void load(Actor& player, std::int32_t shot, bool on) {
    auto& loaded = player.extra<Loaded>().shots;
    on ? void(loaded.insert(shot)) : void(loaded.erase(shot));
    player.say(AutoShotState{shot, on});
}

// With a shot it hits twice as hard.
void spend(World& world, Actor& actor) {
    // Whoever has no line draws on his owner's shots, and without an owner he spends none.
    Actor* owner = actor.line ? &actor : world.find(actor.owner);
    if (!owner) return;
    const auto& loaded = owner->extra<Loaded>().shots;
    const auto shot = std::ranges::find_if(loaded, [&](std::int32_t item) {
        const Charge& charge = *charge_of(item);
        // Owner and actor differ when a pet strikes, and spell tells a cast from a blow. If
        // several kinds fit, the lowest number wins, as the set is sorted.
        return charge.of_pets == (owner != &actor) && charge.of_spells == actor.spell.has_value();
    });
    if (shot == loaded.end()) return;
    const std::int32_t item = *shot;
    // The force is doubled only if a shot was really used up; with the last one the kind is
    // switched off.
    if (use_up(*owner, item)) actor.force = 2;
    if (owned(*owner, item) == 0) load(*owner, item, false);
}

}  // namespace

void add_shots(Scene& scene) {
    scene.on_exit([](World&, Actor& player) { player.extra<Loaded>() = {}; });
    scene.on<AutoShotRequest>([](World&, Actor& player, const AutoShotRequest& wish) {
        // Switching on a shot that he doesn't have is answered as off, so the client learns that
        // it didn't work.
        if (charge_of(wish.item)) load(player, wish.item, wish.on && owned(player, wish.item) > 0);
    });
    scene.on<UseItem>([](World&, Actor& player, const UseItem& wish) {
        const ItemRecord* item = belonging(player, wish.obj);
        if (item && charge_of(item->id))
            load(player, item->id, !player.extra<Loaded>().shots.contains(item->id));
    });
    scene.on_blow(spend);
}

}  // namespace kv::realm
