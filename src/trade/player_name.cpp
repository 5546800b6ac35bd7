/*
 * Looks up a name by object number among the world's actors, or gives a translated general word if
 * none is found.
 */
#include "trade/player_name.h"

#include "core/i18n.h"
#include "engine/base/tree.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {

std::string player_name(const Node& from, std::int32_t obj) {
    if (auto* world = from.tree().find_service<World>())
        if (const Actor* actor = world->entities.actor(obj)) return actor->info.name;
    return from.service<I18n>().t("игрок");
}

}  // namespace kv
