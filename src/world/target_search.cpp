#include "world/target_search.h"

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
    if (filter == "party") return in_party && !actor.npc;
    if (in_party || entities.own_pets.contains(actor.obj)) return false;
    if (actor.npc) return actor.info.attackable && filter != "pc";
    return filter != "mob";
}

std::int32_t nearest_target(const World& world) {
    constexpr float REACH = 12;
    if (!world.avatar()) return 0;
    const Entities& entities = world.entities;
    const std::string filter = world.service<SettingsUi>().value("tgt_filter").as_text();
    const bool event = entities.vis.event_team() != 0;
    const Vec3 here = entities.own.at();
    std::int32_t best = 0;
    float nearest = REACH;
    for (const auto& [obj, actor] : entities.objects()) {
        if (actor->dead || !actor->body || !actor->body->visible()) continue;
        const bool wanted =
            event ? !actor->npc && entities.vis.event_side_of(obj) == VisualStates::Side::enemy
                  : is_wanted(world, *actor, filter);
        const float distance = glm::distance(here, actor->at());
        if (!wanted || distance >= nearest || !entities.targeting.can_see(*actor)) continue;
        best = obj;
        nearest = distance;
    }
    return best;
}

}  // namespace kv
