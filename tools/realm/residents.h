#pragma once

#include "realm/scene.h"

namespace kv::realm {

// Somebody whom the world's tables know, at home there. Features give him what he says and shows.
Person& resident(Scene& scene, int npc_id);

// Somebody of the village, or one of those who are never seen, but heard of every day. No player
// has such a name.
bool lives_here(World& world, std::string_view name);

// "<br><br>The arrow leads to Marla, Innkeeper." Empty for 0.
std::string where_to(int npc_id);
std::string title_of(int npc_id);

}  // namespace kv::realm
