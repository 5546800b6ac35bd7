#include <set>

#include "realm/bag.h"
#include "realm/world.h"
#include "skills/auto_messages.h"

namespace kv::realm {
namespace {

constexpr std::int32_t FOR_WEAPON = 1463, FOR_SPELLS = 2510;

using Loaded = std::set<std::int32_t>;

void load(Actor& player, std::int32_t shot, bool on) {
    auto& loaded = player.extra<Loaded>();
    on ? void(loaded.insert(shot)) : void(loaded.erase(shot));
    player.say(AutoShotState{shot, on});
}

// With a shot it hits twice as hard.
void spend(World&, Actor& actor) {
    const std::int32_t shot = actor.spell ? FOR_SPELLS : FOR_WEAPON;
    if (!actor.line || !actor.extra<Loaded>().contains(shot) || !use_up(actor, shot)) return;
    actor.force = 2;
    if (owned(actor, shot) == 0) load(actor, shot, false);
}

}  // namespace

void add_shots(Scene& scene) {
    scene.on_exit([](World&, Actor& player) { player.extra<Loaded>().clear(); });
    scene.on<AutoShotRequest>([](World&, Actor& player, const AutoShotRequest& wish) {
        const bool known = wish.item == FOR_WEAPON || wish.item == FOR_SPELLS;
        if (known) load(player, wish.item, wish.on && owned(player, wish.item) > 0);
    });
    scene.on_blow(spend);
}

}  // namespace kv::realm
