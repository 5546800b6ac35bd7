#pragma once

#include "kit/module.h"

namespace kv {

// A window has taken the place of what an NPC has said.
inline void close_npc_page(const Node& from) {
    if (auto* page = module<Module>(from, "50_npc_dialog")) page->close();
}

}  // namespace kv
