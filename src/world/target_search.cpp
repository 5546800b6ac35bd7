/*
 * Finds whom the player could target next: one pass over the known objects picks those close by
 * that fit the setting or the event, and they are sorted by distance. The test for sight comes
 * last, on this short list. Without an avatar nobody is found, so the list is empty and the
 * nearest is 0.
 */
#include "world/target_search.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/tree.h"
#include "figures/visual_states.h"
#include "kit/settings_ui.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {

bool is_wanted(const World& world, const Actor& actor, std::string_view filter) {
    const Entities& entities = world.entities;
    const bool in_party = entities.party.contains(actor.obj);
    // Decides alone for this filter; for the others, party members and own pets drop out below. An
    // empty filter then leaves attackable NPCs and all other players.
    if (filter == "party") return in_party && !actor.npc;
    if (in_party || entities.own_pets.contains(actor.obj)) return false;
    if (actor.npc) return actor.info.attackable && filter != "pc";
    return filter != "mob";
}

namespace {

// Not all of them are in sight, which takes longer to find out.
std::vector<const Actor*> find_near(const World& world) {
    constexpr float REACH = 12;
    std::vector<const Actor*> found;
    if (!world.avatar()) return found;
    const Entities& entities = world.entities;
    const std::string filter = world.service<SettingsUi>().value("tgt_filter").as_text();
    const bool event = entities.vis.event_team() != 0;
    const auto distance = [&](const Actor* actor) {
        return glm::distance(entities.own.at(), actor->at());
    };
    for (const auto& [obj, actor] : entities.objects()) {
        if (actor->dead || !actor->body || !actor->body->visible()) continue;
        // In an event the filter has no say: only players of the enemy side count.
        const bool wanted =
            event ? !actor->npc && entities.vis.event_side_of(obj) == VisualStates::Side::enemy
                  : is_wanted(world, *actor, filter);
        if (wanted && distance(actor.get()) < REACH) found.push_back(actor.get());
    }
    std::ranges::stable_sort(found, {}, distance);
    return found;
}

}  // namespace

std::vector<std::int32_t> targets_nearby(const World& world) {
    std::vector<std::int32_t> found;
    for (const Actor* actor : find_near(world))
        if (world.entities.targeting.can_see(*actor)) found.push_back(actor->obj);
    return found;
}

std::int32_t nearest_target(const World& world) {
    // Stops at the first one in sight, which spares the test for all farther ones.
    for (const Actor* actor : find_near(world))
        if (world.entities.targeting.can_see(*actor)) return actor->obj;
    return 0;
}

}  // namespace kv
