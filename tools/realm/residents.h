#pragma once

#include "realm/scene.h"

namespace kv::realm {

// Somebody whom the world's tables know, at home there. Features give him what he says and shows.
Person& resident(Scene& scene, int npc_id);

}  // namespace kv::realm
