#pragma once

#include "faces/pages.h"
#include "kit/module.h"

namespace kv {

// A window has taken the place of what an NPC has said.
inline void close_npc_page(const Node& from) {
    if (auto* page = module<Module>(from, PagesFace::NPC_DIALOG)) page->close();
}

}  // namespace kv
